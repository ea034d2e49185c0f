#pragma once

#include <string>

// A file that is replaced as a whole through "NAME.new", with its former content left in "NAME.current". Nobody ever
// finds a part of it, and whoever comes next finishes a replacement that a crash has broken off. The caller sees to it
// that there is one writer at a time. Nothing throws.

namespace UpdateUtil {

/// A failure leaves its reason as the thread's last error.
bool SafeWriteFile(const std::wstring& path, const std::string& content);

/// After a failure the content is as it was.
bool SafeReadFile(const std::wstring& path, std::string& content);

} // namespace UpdateUtil
