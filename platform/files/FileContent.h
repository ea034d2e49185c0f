#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

/// The file from its start, at most that many bytes of it. Nothing when it can't be read.
std::optional<std::string> ReadFileContent(const std::wstring& path, std::size_t most = std::string::npos);

/// Whether ReplaceFileContent may write there: there is no such file yet, or this user may write it.
bool MayReplaceFile(const std::wstring& path);

/// Puts the bytes in the file's place in one step, so that even a crash leaves the old content or the new one. Makes
/// the file, but no folder. A failure leaves everything as it was.
BOOL ReplaceFileContent(const std::wstring& path, std::string_view bytes);

} // namespace Platform
