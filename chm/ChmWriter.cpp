#include "chm/ChmWriter.h"

#include "chm/format/SystemEntry.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"

#include <stdexcept>
#include <vector>

// The file: its header, a record of its size, the directory's header and chunks, then the entries' bytes in a row.
// Numbers have their low byte first, but for those of a directory entry.

namespace {

using namespace std::string_view_literals;

constexpr std::uint32_t kFileHeaderSize = 0x60;
constexpr std::uint32_t kSizeRecordSize = 0x18;
constexpr std::uint32_t kDirectoryHeaderSize = 0x54;
constexpr std::uint32_t kChunkSize = 0x1000;
constexpr std::uint32_t kChunkHeaderSize = 0x14;
constexpr std::uint32_t kNoChunk = 0xFFFFFFFF;
constexpr std::uint32_t kRussian = 0x419;
constexpr std::size_t kLongestName = 1024;

/// A chunk ends with the offsets of every (1 + 2^density)th entry.
constexpr std::uint32_t kDensity = 2;
constexpr std::size_t kEntriesToOffset = 1 + (1 << kDensity);

constexpr auto kFileGuids = "\x10\xFD\x01\x7C\xAA\x7B\xD0\x11\x9E\x0C\x00\xA0\xC9\x22\xE6\xEC"
                            "\x11\xFD\x01\x7C\xAA\x7B\xD0\x11\x9E\x0C\x00\xA0\xC9\x22\xE6\xEC"sv;
constexpr auto kDirectoryGuid = "\x6A\x92\x02\x5D\x2E\x21\xD0\x11\x9D\xF9\x00\xA0\xC9\x22\xE6\xEC"sv;

template <class Number>
std::string Numbers(std::initializer_list<std::uint64_t> numbers) {
    std::string bytes;
    for (const std::uint64_t number : numbers)
        for (std::size_t byte = 0; byte < sizeof(Number); ++byte)
            bytes += static_cast<char>(number >> 8 * byte);
    return bytes;
}

constexpr auto Words = Numbers<std::uint16_t>;
constexpr auto Dwords = Numbers<std::uint32_t>;
constexpr auto Qwords = Numbers<std::uint64_t>;

/// Seven bits to a byte, the highest first; each byte but the last has its top bit set.
std::string Varying(std::uint64_t number) {
    std::string bytes(1, static_cast<char>(number & 0x7F));
    while (number >>= 7)
        bytes.insert(bytes.begin(), static_cast<char>(number | 0x80));
    return bytes;
}

class Chunk {
public:
    bool HasRoomFor(const std::string& entry) const {
        constexpr std::size_t kCountAndOneOffset = 4;
        return kChunkHeaderSize + m_entries.size() + entry.size() + m_offsets.size() + kCountAndOneOffset <= kChunkSize;
    }

    void Add(const std::string& entry) {
        if (m_count != 0 && m_count % kEntriesToOffset == 0)
            m_offsets.insert(0, Words({m_entries.size()}));
        m_entries += entry;
        ++m_count;
    }

    std::string Write(std::uint64_t previous, std::uint64_t next) const {
        const std::string end = m_offsets + Words({m_count});
        std::string bytes =
            "PMGL" + Dwords({kChunkSize - kChunkHeaderSize - m_entries.size(), 0, previous, next}) + m_entries;
        bytes.resize(kChunkSize - end.size());
        return bytes + end;
    }

private:
    std::string m_entries;
    std::string m_offsets;
    std::size_t m_count = 0;
};

std::string WriteDirectory(const std::vector<Chunk>& chunks) {
    constexpr std::uint32_t kLevels = 1;
    const std::size_t last = chunks.size() - 1;
    std::string bytes = "ITSP" + Dwords({1, kDirectoryHeaderSize, 0x0A, kChunkSize, kDensity, kLevels});
    bytes += Dwords({kNoChunk, 0, last, kNoChunk, chunks.size(), kRussian});
    bytes += kDirectoryGuid;
    bytes += Dwords({kDirectoryHeaderSize, kNoChunk, kNoChunk, kNoChunk});

    for (std::size_t i = 0; i <= last; ++i)
        bytes += chunks[i].Write(i == 0 ? kNoChunk : i - 1, i == last ? kNoChunk : i + 1);
    return bytes;
}

std::string WriteFileHeader(std::size_t directorySize, std::size_t contentSize) {
    constexpr std::uint32_t kVersion = 3;
    constexpr std::uint32_t kDirectoryStart = kFileHeaderSize + kSizeRecordSize;
    const std::size_t contentStart = kDirectoryStart + directorySize;

    std::string bytes = "ITSF" + Dwords({kVersion, kFileHeaderSize, 1, 0, kRussian});
    bytes += kFileGuids;
    bytes += Qwords({kFileHeaderSize, kSizeRecordSize, kDirectoryStart, directorySize, contentStart});
    return bytes + Qwords({0x01FE, contentStart + contentSize, 0});
}

} // namespace

ChmWriter::ChmWriter(std::wstring_view defaultPage) {
    const std::string page = WideToAnsi(defaultPage) + '\0';
    Add(SystemEntry::kPath, Dwords({SystemEntry::kVersion}) + Words({SystemEntry::kDefaultPage, page.size()}) + page);
}

void ChmWriter::Add(std::wstring_view path, std::string bytes) {
    const std::wstring fromRoot = (path.starts_with(L'/') ? L"" : L"/") + std::wstring(path);
    const std::string name = WideToAnsi(fromRoot);
    if (name.size() > kLongestName || !m_entries.try_emplace(ToLowerRu(fromRoot), name, std::move(bytes)).second)
        throw std::invalid_argument("the path is taken or too long: " + name);
}

std::string ChmWriter::Write() const {
    constexpr std::uint64_t kUncompressedSection = 0;
    std::vector<Chunk> chunks(1);
    std::string content;
    for (const auto& [key, entry] : m_entries) {
        const std::string listed = Varying(entry.name.size()) + entry.name + Varying(kUncompressedSection) +
                                   Varying(content.size()) + Varying(entry.bytes.size());
        if (!chunks.back().HasRoomFor(listed))
            chunks.emplace_back();
        chunks.back().Add(listed);
        content += entry.bytes;
    }

    const std::string directory = WriteDirectory(chunks);
    return WriteFileHeader(directory.size(), content.size()) + directory + content;
}
