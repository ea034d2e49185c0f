#pragma once

#include "platform/files/TempFolder.h"

#include <optional>

namespace UpdateUtil {

/// Beside others' temporary files, but on a disk that has room for packages and outlasts a restart.
constexpr wchar_t kHandOverFolder[] = L"/var/tmp/";

/// The files of a package, for the installation service or an administrator's process to open with the user's rights.
/// Where a home is closed to them, they get copies in a new folder, which go with the object; what the log gets is then
/// added to the user's. Throws std::system_error when there is no room for copies.
class FilesForRoot {
public:
    /// The log may be empty, and needn't exist.
    FilesForRoot(const std::wstring& package, const std::wstring& sign, const std::wstring& log = {});
    ~FilesForRoot();
    FilesForRoot(const FilesForRoot&) = delete;
    FilesForRoot& operator=(const FilesForRoot&) = delete;

private:
    std::wstring InFolder(const std::wstring& file) const;
    std::wstring HandOver(const std::wstring& file) const;

    const std::wstring m_usersLog;
    const std::optional<Platform::TempFolder> m_folder; ///< Of copies, where they are needed.

public:
    const std::wstring package;
    const std::wstring sign;
    const std::wstring log;
};

} // namespace UpdateUtil
