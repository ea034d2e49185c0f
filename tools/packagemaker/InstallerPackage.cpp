#include "tools/packagemaker/InstallerPackage.h"

#include "core/Exceptions.h"
#include "update/packages/writer/Streams.h"

#include <algorithm>
#include <numeric>
#include <set>
#include <span>

namespace PackageMaker {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kBlockSize = 512;
constexpr unsigned kPlainMode = 0644, kExecutableMode = 0755;

enum class EntryType : char { File = '0', Folder = '5' };

/// Numbers are octal texts.
struct Header {
    char name[100];
    char mode[8], owner[8], group[8], size[12], time[12], checksum[8];
    EntryType type;
    char linkName[100];
    char magic[6], version[2];
    char ownerName[32], groupName[32], deviceMajor[8], deviceMinor[8];
    char prefix[155];
    char padding[12];
};
static_assert(sizeof(Header) == kBlockSize);

/// Fills the field up to its final zero byte.
void SetNumber(std::span<char> field, std::uint64_t number) {
    for (std::size_t i = field.size() - 1; i-- > 0; number /= 8)
        field[i] = '0' + number % 8;
    field.back() = '\0';
}

/// A long name is split at a "/".
void SetName(Header& header, const std::string& name) {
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

void WriteHeader(std::ostream& tar, const std::string& name, EntryType type, unsigned mode, std::uint64_t size) {
    Header header{.type = type, .magic = "ustar", .version = {'0', '0'}};
    SetName(header, name);
    SetNumber(header.mode, mode);
    SetNumber(header.owner, 0);
    SetNumber(header.group, 0);
    SetNumber(header.size, size);
    SetNumber(header.time, 0);

    // The sum counts its own field as spaces.
    std::ranges::fill(header.checksum, ' ');
    const auto* bytes = reinterpret_cast<const unsigned char*>(&header);
    SetNumber(header.checksum, std::accumulate(bytes, bytes + kBlockSize, 0u));
    tar.write(reinterpret_cast<const char*>(&header), kBlockSize);
}

void FillBlock(std::ostream& tar, std::uint64_t size) {
    tar << std::string(-size % kBlockSize, '\0');
}

void AddFile(std::ostream& tar, const std::string& name, const fs::directory_entry& file) {
    const bool isExecutable = (file.status().permissions() & fs::perms::owner_exec) != fs::perms::none;
    const std::uint64_t size = file.file_size();
    WriteHeader(tar, name, EntryType::File, isExecutable ? kExecutableMode : kPlainMode, size);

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
    WriteHeader(tar, name + '/', EntryType::Folder, kExecutableMode, 0);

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
    WriteHeader(tar, "package.mark", EntryType::File, kPlainMode, mark.size());
    tar << mark;
    FillBlock(tar, mark.size());

    AddFolder(tar, "files", folder);
    tar << std::string(2 * kBlockSize, '\0');
    tar.close();
    if (fs::file_size(path) > INT32_MAX)
        throw Tesvil::exception("the package would have 2 GiB or more");
}

} // namespace PackageMaker
