#include "tools/packagemaker/InstallerPackage.h"

#include "core/Exceptions.h"
#include "update/packages/files/TarHeader.h"
#include "update/packages/writer/Streams.h"

#include <set>
#include <span>

namespace PackageMaker {
namespace {

namespace fs = std::filesystem;

using UpdateServerLib::kTarBlockSize, UpdateServerLib::TarHeader;

constexpr unsigned kPlainMode = 0644, kExecutableMode = 0755;

/// Fills the field up to its final zero byte.
void SetNumber(std::span<char> field, std::uint64_t number) {
    for (std::size_t i = field.size() - 1; i-- > 0; number /= 8)
        field[i] = '0' + number % 8;
    field.back() = '\0';
}

/// A long name is split at a "/".
void SetName(TarHeader& header, const std::string& name) {
    if (name.size() <= sizeof header.name) {
        name.copy(header.name, name.size());
        return;
    }

    const std::size_t slash = name.find('/', name.size() - sizeof header.name - 1);
    if (slash > sizeof header.prefix || slash + 1 == name.size())
        throw Tesvil::exception("the name is too long: " + name);
    name.copy(header.prefix, slash);
    name.copy(header.name, sizeof header.name, slash + 1);
}

void WriteHeader(std::ostream& tar, const std::string& name, char type, unsigned mode, std::uint64_t size) {
    TarHeader header{.type = type, .magic = "ustar", .version = {'0', '0'}};
    SetName(header, name);
    SetNumber(header.mode, mode);
    SetNumber(header.owner, 0);
    SetNumber(header.group, 0);
    SetNumber(header.size, size);
    SetNumber(header.time, 0);

    SetNumber(header.checksum, TarChecksum(header));
    tar.write(reinterpret_cast<const char*>(&header), kTarBlockSize);
}

void FillBlock(std::ostream& tar, std::uint64_t size) {
    tar << std::string(-size % kTarBlockSize, '\0');
}

void AddFile(std::ostream& tar, const std::string& name, const fs::directory_entry& file) {
    const bool isExecutable = (file.status().permissions() & fs::perms::owner_exec) != fs::perms::none;
    const std::uint64_t size = file.file_size();
    WriteHeader(tar, name, TarHeader::kFile, isExecutable ? kExecutableMode : kPlainMode, size);

    std::uint64_t copied = 0;
    UpdateServerLib::ReadInPieces(file, [&](std::string_view piece) {
        tar << piece;
        copied += piece.size();
    });
    if (copied != size)
        throw Tesvil::exception("the file has changed meanwhile: " + file.path().string());
    FillBlock(tar, size);
}

void AddFolder(std::ostream& tar, const std::string& name, const fs::path& folder) {
    WriteHeader(tar, name + '/', TarHeader::kFolder, kExecutableMode, 0);

    for (const fs::directory_entry& entry : std::set<fs::directory_entry>(fs::directory_iterator(folder), {})) {
        const std::string entryName = name + '/' + entry.path().filename().string();
        const fs::file_type type = entry.symlink_status().type();
        // The platform would take it for a separator.
        if (entryName.find('\\') != entryName.npos)
            throw Tesvil::exception("a backslash in the name: " + entry.path().string());

        if (type == fs::file_type::directory)
            AddFolder(tar, entryName, entry);
        else if (type == fs::file_type::regular)
            AddFile(tar, entryName, entry);
        else
            throw Tesvil::exception("neither a plain file nor a folder: " + entry.path().string());
    }
}

} // namespace

void WriteInstallerPackage(const fs::path& path, std::string_view mark, const fs::path& folder) {
    std::ofstream tar = UpdateServerLib::CreateOutput(path);
    WriteHeader(tar, "package.mark", TarHeader::kFile, kPlainMode, mark.size());
    tar << mark;
    FillBlock(tar, mark.size());

    AddFolder(tar, "files", folder);
    tar << std::string(2 * kTarBlockSize, '\0');
    tar.close();
    if (fs::file_size(path) > INT32_MAX)
        throw Tesvil::exception("the package would have 2 GiB or more");
}

} // namespace PackageMaker
