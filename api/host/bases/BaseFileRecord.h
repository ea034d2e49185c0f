#pragma once

#include "platform/files/FileInformation.h"

#include <string>

/// What the system knows, at one moment, of the file that a text may name. A relative path counts from the program's
/// folder.
class BaseFileRecord {
public:
    explicit BaseFileRecord(std::wstring path);

    /// False for a folder, and for a file that cannot be examined.
    bool Exists() const { return !m_fullPath.empty(); }

    /// Absolute and without ".."; empty unless the file exists.
    const std::wstring& GetFullPath() const { return m_fullPath; }
    const BY_HANDLE_FILE_INFORMATION& GetFileInformation() const { return m_information; }

    /// Compares the text that was given, in any letter case: it may be a city's name.
    bool IsPath(std::wstring_view text) const;
    /// Compares exactly.
    bool IsFullPath(std::wstring_view text) const { return Exists() && m_fullPath == text; }

private:
    std::wstring m_path;
    std::wstring m_fullPath;
    BY_HANDLE_FILE_INFORMATION m_information{};
};
