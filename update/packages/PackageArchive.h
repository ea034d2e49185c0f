#pragma once

#include "update/packages/files/PlainFiles.h"

#include <set>
#include <string>
#include <vector>

namespace UpdateServerLib {

/// An installer package (update/PACKAGES.md). The constructor reads all its entries and throws Tesvil::exception unless
/// each is a plain file or folder with a harmless path. The mark's signature is not checked.
class PackageArchive {
public:
    struct File {
        /// Below the program folder, in UTF-8; "/" separates the names.
        std::string path;
        std::uint64_t offset;
        std::uint64_t size;
        bool isExecutable;
    };

    explicit PackageArchive(const std::filesystem::path& path);

    const std::string& GetMark() const { return m_mark; }
    const std::vector<File>& GetFiles() const { return m_files; }
    /// Each before those that it holds, and without the program folder itself.
    const std::set<std::string>& GetFolders() const { return m_folders; }

    /// Writes the file's bytes as a new file.
    void Unpack(const File& file, const std::filesystem::path& target) const;

private:
    struct Entry;

    bool ReadEntry(std::uint64_t offset, Entry& entry) const;
    void AddEntry(const Entry& entry);
    std::string ReadMark(const Entry& entry) const;

    Platform::Descriptor m_archive;
    std::uint64_t m_size;
    std::string m_mark;
    std::vector<File> m_files;
    std::set<std::string> m_folders;
    std::set<std::string> m_paths;
};

} // namespace UpdateServerLib
