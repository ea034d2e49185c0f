#include "chm/ChmFile.h"

#include "chm/format/MemorySystem.h"
#include "chm/format/SystemEntry.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"

#include <map>
#include <stdexcept>

namespace {

/// To reach an entry, all that is compressed before it may have to be unpacked.
constexpr off_t kLargestContent = 512 << 20;

[[noreturn]] void ThrowDamaged(int libraryError) {
    throw std::runtime_error("damaged help file, error " + std::to_string(libraryError));
}

std::size_t WordAt(std::string_view bytes, std::size_t offset) {
    return static_cast<std::uint8_t>(bytes[offset]) | static_cast<std::uint8_t>(bytes[offset + 1]) << 8;
}

/// Empty when there is no such record.
std::string_view FindSystemText(std::string_view system, std::uint16_t code) {
    constexpr std::size_t kRecordHead = 4;
    for (std::size_t at = sizeof SystemEntry::kVersion; at + kRecordHead <= system.size();) {
        const std::string_view record = system.substr(at + kRecordHead, WordAt(system, at + 2));
        if (WordAt(system, at) == code)
            return record.substr(0, record.find('\0'));
        at += kRecordHead + record.size();
    }
    return {};
}

} // namespace

/// The file as the library has opened it.
class ChmFile::Directory {
public:
    explicit Directory(std::string_view image) : m_system(image) {
        if (!m_library)
            throw std::bad_alloc();
        m_header = {m_library->open(m_library.get(), "image"), {m_library.get()}};
        if (!m_header)
            ThrowDamaged(m_library->last_error(m_library.get()));

        for (mschmd_file* entry = m_header->files; entry; entry = entry->next)
            m_entries.emplace(ToLowerRu(DecodeHelpText(entry->filename)), entry);
    }

    mschmd_file* Find(std::wstring_view path) const {
        const auto found = m_entries.find(ToLowerRu(path));
        return found == m_entries.end() ? nullptr : found->second;
    }

    std::string Extract(mschmd_file& entry) {
        if (entry.length < 0 || entry.length > off_t{kLargestEntry} || entry.offset < 0 ||
            entry.offset > kLargestContent)
            throw std::runtime_error("help file entry is too large");

        m_system.output.clear();
        MemorySystem::RenewAllowance();
        if (const int error = m_library->extract(m_library.get(), &entry, "output"))
            ThrowDamaged(error);
        return std::move(m_system.output);
    }

private:
    struct CloseHeader {
        mschm_decompressor* library;
        void operator()(mschmd_header* header) const { library->close(library, header); }
    };

    MemorySystem m_system;
    std::unique_ptr<mschm_decompressor, void (*)(mschm_decompressor*)> m_library{
        mspack_create_chm_decompressor(&m_system), mspack_destroy_chm_decompressor};
    std::unique_ptr<mschmd_header, CloseHeader> m_header{nullptr, CloseHeader{}};
    std::map<std::wstring, mschmd_file*> m_entries;
};

ChmFile::ChmFile(std::shared_ptr<const std::string> image)
    : m_image(std::move(image)), m_directory(std::make_unique<Directory>(*m_image)) {}

ChmFile::~ChmFile() = default;

std::optional<std::string> ChmFile::Read(std::wstring_view path) {
    mschmd_file* entry = m_directory->Find(path);
    if (!entry)
        return std::nullopt;
    return m_directory->Extract(*entry);
}

std::wstring ChmFile::GetDefaultPage() {
    const std::string system = Read(SystemEntry::kPath).value_or("");
    const std::string_view page = FindSystemText(system, SystemEntry::kDefaultPage);
    return page.empty() ? L"index.html" : DecodeHelpText(page);
}

std::wstring DecodeHelpText(std::string_view bytes) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (bytes.starts_with(kByteOrderMark))
        return AnsiToWide(bytes.substr(kByteOrderMark.size()));

    const std::wstring text = AnsiToWide(bytes);
    return WideToAnsi(text) == bytes ? text : Cp1251ToWide(bytes);
}
