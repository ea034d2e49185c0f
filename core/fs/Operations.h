#pragma once

#include "core/fs/FilesystemError.h"

/// False only when the system says that there is no such file or folder; one that may not be looked at exists.
bool FileExists(const std::wstring& path);

// These throw filesystem_error.
namespace Tesvil::fs {

/// A missing path is an error.
bool is_directory(const path& subject);

/// True when it was created, false when it was there already.
bool create_directory(const path& subject);
/// With the missing parents, which may stay behind after a failure. False for an empty path.
bool create_directories(const path& subject);

path current_path();

/// Completed against the current directory; an empty path stays empty.
path system_complete(const path& subject);

} // namespace Tesvil::fs
