#pragma once

#include "platform/Types.h"
#include "plugins/shared/saving/LongContent.h"

#include <optional>

/// Which file could not be written, and the error's number.
struct SaveFailure {
    std::wstring path;
    DWORD error = 0;
};

/// Nothing when all is on the disk.
using SaveResult = std::optional<SaveFailure>;

/// Puts the content in the file's place in one step, and makes its folder. After a failure the file is as it was.
SaveResult SaveUserFile(const std::wstring& path, const LongContent& content);

/// The same where a file lies that can't be read: it stays, under a free name that ends with ".bad".
SaveResult SaveBesideDamaged(const std::wstring& path, const LongContent& content);
