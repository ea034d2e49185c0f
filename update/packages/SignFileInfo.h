#pragma once

#include "update/packages/files/Checkpoint.h"

#include <cstdint>
#include <string>

namespace UpdateServerLib {

struct FileHashInfo {
    std::uint32_t size = 0;
    std::string hashType;
    std::string hashValue;
    bool operator==(const FileHashInfo&) const = default;
};

/// The file's size and SHA-256. Throws when it cannot be read.
FileHashInfo HashFile(const std::wstring& path, const Checkpoint& checkpoint = {});

/// What a ".sign" file states about one installer package.
class SignFileInfo {
public:
    /// Throws when the file is missing, badly signed or malformed.
    static SignFileInfo Load(const std::wstring& path, const std::string& key);

    const FileHashInfo& GetContent() const { return m_content; }
    const std::wstring& GetPath() const { return m_path; }

    /// Whether that file has the stated size and digest. Only the checkpoint throws.
    bool VerifyDataFile(const std::wstring& path, const Checkpoint& checkpoint = {}) const;

private:
    SignFileInfo(FileHashInfo content, std::wstring path) : m_content(std::move(content)), m_path(std::move(path)) {}

    FileHashInfo m_content;
    std::wstring m_path;
};

} // namespace UpdateServerLib
