#pragma once

#include "update/packages/files/TarHeader.h"
#include "update/packages/testing/SignedFiles.h"
#include "update/packages/writer/PackageTexts.h"

#include <cstdio>
#include <cstring>
#include <fstream>
#include <vector>

namespace Testing {

/// One of an installer package.
struct Entry {
    std::string name;
    std::string bytes;
    char type = UpdateServerLib::TarHeader::kFile;
    unsigned mode = 0644;
};

inline Entry Folder(const std::string& name) {
    return {name, "", UpdateServerLib::TarHeader::kFolder, 0755};
}

inline std::string Tar(const std::vector<Entry>& entries) {
    std::string tar;
    for (const Entry& entry : entries) {
        UpdateServerLib::TarHeader header{.type = entry.type, .magic = "ustar", .version = {'0', '0'}};
        entry.name.copy(header.name, sizeof header.name);
        std::snprintf(header.mode, sizeof header.mode, "%07o", entry.mode);
        std::snprintf(header.size, sizeof header.size, "%011zo", entry.bytes.size());
        std::strcpy(header.linkName, "/etc/passwd");
        std::snprintf(header.checksum, sizeof header.checksum, "%07o", TarChecksum(header));
        tar.append(reinterpret_cast<const char*>(&header), sizeof header);
        tar += entry.bytes + std::string(-entry.bytes.size() % sizeof header, '\0');
    }
    return tar + std::string(2 * sizeof(UpdateServerLib::TarHeader), '\0');
}

inline std::string Mark(const std::string& fullName) {
    return Signer().Sign(MakeDescription({.fullName = fullName, .fileName = L"x", .categories = {{L"City", L""}}},
                                         UpdateServerLib::DescriptionForm::Mark));
}

/// A package whose mark is in order, with such entries behind it.
inline std::string Package(const std::string& fullName, std::vector<Entry> entries) {
    entries.insert(entries.begin(), {{"package.mark", Mark(fullName)}, Folder("files/")});
    return Tar(entries);
}

/// Writes the package's sign file beside it, as only the publisher can, and gives the package.
inline std::filesystem::path WithSignFile(const std::filesystem::path& package) {
    const std::string text = UpdateServerLib::MakeSignFileText(UpdateServerLib::HashFile(Wide(package)));
    std::ofstream(std::filesystem::path(package).replace_extension(".sign")) << Signer().Sign(text);
    return package;
}

} // namespace Testing
