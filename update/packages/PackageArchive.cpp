#include "update/packages/PackageArchive.h"

#include "core/Exceptions.h"
#include "update/packages/files/TarHeader.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace UpdateServerLib {
namespace {

constexpr std::string_view kMarkName = "package.mark", kFilesFolder = "files/";
constexpr std::uint64_t kLargestMark = 1 << 20;
constexpr unsigned kExecutableBits = 0111, kPermissionBits = 0777;

[[noreturn]] void Refuse(const std::string& reason) {
    throw Tesvil::exception("bad package: " + reason);
}

std::string TextOf(std::span<const char> field) {
    return {field.begin(), std::ranges::find(field, '\0')};
}

std::uint64_t NumberOf(std::span<const char> field) {
    std::uint64_t number = 0;
    for (const char digit : TextOf(field)) {
        if (digit < '0' || digit > '7')
            Refuse("a malformed number");
        number = number * 8 + (digit - '0');
    }
    return number;
}

bool IsHarmless(std::string_view path) {
    const bool hasOddCharacter =
        std::ranges::any_of(path, [](unsigned char c) { return c < ' ' || c == 0x7F || c == '\\'; });
    if (path.empty() || hasOddCharacter)
        return false;
    for (;;) {
        const std::string_view name = path.substr(0, path.find('/'));
        if (name.empty() || name == "." || name == "..")
            return false;
        if (name.size() == path.size())
            return true;
        path.remove_prefix(name.size() + 1);
    }
}

} // namespace

struct PackageArchive::Entry {
    std::string name;
    char type;
    unsigned mode;
    std::uint64_t offset; ///< Of its bytes.
    std::uint64_t size;

    std::uint64_t End() const { return offset + (size + kTarBlockSize - 1) / kTarBlockSize * kTarBlockSize; }
};

PackageArchive::PackageArchive(const std::filesystem::path& path)
    : m_archive(OpenPlainFile(path)), m_size(SizeOf(m_archive)) {
    Entry entry{};
    if (!ReadEntry(0, entry) || entry.name != kMarkName || entry.type != TarHeader::kFile)
        Refuse("it does not begin with the mark");
    m_mark = ReadMark(entry);
    while (ReadEntry(entry.End(), entry))
        AddEntry(entry);
}

void PackageArchive::Unpack(const File& file, const std::filesystem::path& target) const {
    CopyPart(m_archive, file.offset, file.size, target, file.isExecutable ? kExecutableMode : kPlainMode);
}

/// False at the archive's end.
bool PackageArchive::ReadEntry(std::uint64_t offset, Entry& entry) const {
    TarHeader header;
    if (pread(m_archive.Get(), &header, sizeof header, static_cast<off_t>(offset)) != sizeof header)
        Refuse("it is cut short");
    static constexpr TarHeader kEnd{};
    if (std::memcmp(&header, &kEnd, sizeof header) == 0)
        return false;

    if (NumberOf(header.checksum) != TarChecksum(header))
        Refuse("a damaged header");
    const std::string prefix = TextOf(header.prefix);
    entry = {.name = (prefix.empty() ? "" : prefix + '/') + TextOf(header.name),
             .type = header.type,
             .mode = static_cast<unsigned>(NumberOf(header.mode)),
             .offset = offset + kTarBlockSize,
             .size = NumberOf(header.size)};
    if (entry.size > m_size || entry.End() > m_size)
        Refuse("it is cut short");
    return true;
}

std::string PackageArchive::ReadMark(const Entry& entry) const {
    if (entry.size > kLargestMark)
        Refuse("the mark is too large");
    std::string mark(entry.size, '\0');
    if (pread(m_archive.Get(), mark.data(), mark.size(), static_cast<off_t>(entry.offset)) !=
        static_cast<ssize_t>(mark.size()))
        Refuse("it is cut short");
    return mark;
}

void PackageArchive::AddEntry(const Entry& entry) {
    const bool isFolder = entry.type == TarHeader::kFolder;
    if (!isFolder && entry.type != TarHeader::kFile)
        Refuse("neither a plain file nor a folder: " + entry.name);
    if ((entry.mode & ~kPermissionBits) != 0)
        Refuse("special rights: " + entry.name);
    if (isFolder && entry.size != 0)
        Refuse("a folder with bytes: " + entry.name);
    if (isFolder && entry.name == kFilesFolder && m_paths.empty())
        return;

    std::string path = entry.name;
    if (isFolder && path.ends_with('/'))
        path.pop_back();
    if (!path.starts_with(kFilesFolder) || !IsHarmless(path))
        Refuse("a path outside the program folder: " + entry.name);
    path.erase(0, kFilesFolder.size());

    const std::size_t slash = path.rfind('/');
    if (slash != path.npos && !m_folders.contains(path.substr(0, slash)))
        Refuse("no folder for " + entry.name);
    if (!m_paths.insert(path).second)
        Refuse("twice the same path: " + entry.name);
    if (isFolder)
        m_folders.insert(path);
    else
        m_files.push_back({path, entry.offset, entry.size, (entry.mode & kExecutableBits) != 0});
}

} // namespace UpdateServerLib
