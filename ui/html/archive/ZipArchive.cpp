#include "ui/html/archive/ZipArchive.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/Replace.h"
#include "platform/programs/Resources.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

#include <algorithm>
#include <cstdint>

#include <cryptopp/zinflate.h>

namespace HtmlUi {
namespace {

constexpr WORD kArchiveResource = 997;
constexpr std::size_t kLargestFile = 64 << 20;
/// DEFLATE grows its input about a thousand times at most.
constexpr std::size_t kInflateStep = 4096;

struct Record {
    std::string_view signature;
    std::size_t size;
};

constexpr Record kLocalHeader{"PK\3\4", 30};
constexpr Record kDataDescriptor{"PK\7\10", 16};
constexpr Record kDirectoryHeader{"PK\1\2", 46};
constexpr Record kDirectoryEnd{"PK\5\6", 22};

struct Field {
    std::size_t offset;
    std::size_t size;
};

constexpr Field kMethod{8, 2};
constexpr Field kCompressedSize{18, 4};
constexpr Field kNameLength{26, 2};
constexpr Field kExtraLength{28, 2};
constexpr Field kDirectoryNameLength{28, 2};
constexpr Field kDirectoryExtraLength{30, 2};
constexpr Field kDirectoryCommentLength{32, 2};
constexpr Field kEndCommentLength{20, 2};

bool StartsWith(std::string_view bytes, const Record& record) {
    return bytes.size() >= record.size && bytes.starts_with(record.signature);
}

std::size_t Read(std::string_view record, Field field) {
    std::size_t value = 0;
    for (std::size_t index = field.size; index-- > 0;)
        value = value << 8 | static_cast<std::uint8_t>(record[field.offset + index]);
    return value;
}

/// As many of the next bytes as there are.
std::string_view Take(std::string_view& rest, std::size_t count) {
    const std::string_view taken = rest.substr(0, count);
    rest.remove_prefix(taken.size());
    return taken;
}

void SkipDirectory(std::string_view& rest) {
    while (StartsWith(rest, kDirectoryHeader)) {
        Take(rest, kDirectoryHeader.size + Read(rest, kDirectoryNameLength) + Read(rest, kDirectoryExtraLength) +
                       Read(rest, kDirectoryCommentLength));
    }
    if (StartsWith(rest, kDirectoryEnd))
        Take(rest, kDirectoryEnd.size + Read(rest, kEndCommentLength));
}

std::string Inflate(std::string_view data) {
    std::string result;
    CryptoPP::Inflator inflator(new CryptoPP::StringSink(result));
    while (!data.empty()) {
        const std::string_view step = Take(data, kInflateStep);
        inflator.Put(reinterpret_cast<const CryptoPP::byte*>(step.data()), step.size());
        if (result.size() > kLargestFile)
            throw Tesvil::exception("archived file is too large");
    }
    inflator.MessageEnd();
    return result;
}

ZipArchive LoadResourceArchive() {
    const auto bytes = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(kArchiveResource), L"ZIP");
    if (bytes.empty())
        throw Tesvil::exception("Ошибка при загрузке ресурса");
    return {bytes.data(), bytes.size()};
}

} // namespace

std::wstring NormalizePath(std::wstring_view path) {
    std::wstring normal(path);
    std::ranges::replace(normal, L'/', L'\\');
    ReplaceAll(normal, L"\\\\", L"\\");
    return normal;
}

ZipArchive::ZipArchive(std::string bytes) : m_ownBytes(std::move(bytes)) {
    Parse(m_ownBytes);
}

ZipArchive::ZipArchive(const void* data, std::size_t size) {
    Parse({static_cast<const char*>(data), size});
}

void ZipArchive::Parse(std::string_view bytes) {
    while (StartsWith(bytes, kLocalHeader)) {
        ParseEntry(bytes);
        SkipDirectory(bytes);
    }
}

void ZipArchive::ParseEntry(std::string_view& rest) {
    const std::string_view header = Take(rest, kLocalHeader.size);
    const std::size_t nameLength = Read(header, kNameLength);
    const std::string_view name = Take(rest, nameLength);
    if (name.size() < nameLength)
        return;
    Take(rest, Read(header, kExtraLength));

    const std::wstring path = NormalizePath(AnsiToWide(name));
    m_entries[path] = {.data = Take(rest, Read(header, kCompressedSize)),
                       .compressed = Read(header, kMethod) != 0,
                       .isDirectory = path.empty() || path.ends_with(L'\\')};
    if (StartsWith(rest, kDataDescriptor))
        Take(rest, kDataDescriptor.size);
}

std::string ZipArchive::Get(std::wstring_view path) const {
    const auto found = m_entries.find(NormalizePath(path));
    if (found == m_entries.end() || found->second.isDirectory)
        return {};
    const Entry& entry = found->second;
    return entry.compressed ? Inflate(entry.data) : std::string(entry.data);
}

std::vector<std::wstring> ZipArchive::Paths() const {
    std::vector<std::wstring> paths;
    for (const auto& [path, entry] : m_entries) {
        if (!entry.isDirectory)
            paths.push_back(path);
    }
    return paths;
}

std::shared_ptr<ZipArchivePathAdapter> ZipArchive::GetAdapter(const std::wstring& folder, IUiArchiveOwner* baseView) {
    ZipArchive* const city = baseView ? &baseView->GetUiArchive() : nullptr;
    auto& adapter = (city ? city : this)->m_adapters[folder];
    if (!adapter)
        adapter = std::make_shared<ZipArchivePathAdapter>(folder, *this, city);
    return adapter;
}

ZipArchive& GetResourceArchive() {
    static ZipArchive archive = LoadResourceArchive();
    return archive;
}

std::unique_ptr<ZipArchive> LoadBaseViewArchive(const std::function<std::string()>& readPart) {
    try {
        return std::make_unique<ZipArchive>(readPart());
    } catch (const std::exception&) {
        return std::make_unique<ZipArchive>(std::string());
    }
}

} // namespace HtmlUi
