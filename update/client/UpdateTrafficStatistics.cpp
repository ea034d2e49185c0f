#include "update/client/UpdateTrafficStatistics.h"

#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/Dates.h"
#include "core/text/ParseXml.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "platform/files/FileContent.h"
#include "platform/objects/ComError.h"
#include "platform/objects/Variant.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/MessageBox.h"
#include "strings/EngineText.h"
#include "strings/UpdateJournalText.h"
#include "update/packages/PackageParsedName.h"
#include "update/packages/files/FileHelpers.h"
#include "update/packages/text/Numbers.h"

#include <cmath>
#include <map>
#include <sstream>
#include <tinyxml.h>

namespace {

constexpr std::size_t kLongestPath = 4096;

/// The history of one package in one version.
class PackageTrafficAccumulator {
public:
    void AddDownload(std::uint32_t bytes, const std::wstring& version) {
        m_pendingBytes += bytes;
        if (!version.empty())
            m_issueDate = version;
    }

    /// Texts that are empty stay as they were.
    void AddInstallation(UpdateTrafficRow row, const std::wstring& issueDate, const std::wstring& issue) {
        if (!issueDate.empty())
            m_issueDate = issueDate;
        if (!issue.empty())
            m_issue = issue;
        row.issue = MonthYearText(!m_issueDate.empty(), m_issueDate, m_issue);
        row.bytes = std::exchange(m_pendingBytes, 0);
        m_rows.push_back(std::move(row));
    }

    const std::vector<UpdateTrafficRow>& GetRows() const { return m_rows; }

private:
    std::vector<UpdateTrafficRow> m_rows;
    std::uint32_t m_pendingBytes = 0;
    std::wstring m_issueDate; ///< Or the version, until an installation has told it.
    std::wstring m_issue;
};

using Accumulators = std::map<std::string, PackageTrafficAccumulator>;

std::string TextOf(const TiXmlElement& record, const char* name) {
    const TiXmlElement* element = record.FirstChildElement(name);
    const char* text = element ? element->GetText() : nullptr;
    return text ? text : "";
}

bool HasTexts(const TiXmlElement& record, std::initializer_list<const char*> names) {
    return std::ranges::none_of(names, [&](const char* name) { return TextOf(record, name).empty(); });
}

DATE ParseTime(const std::wstring& text) try { return Variant(text).As(VT_DATE).date; } catch (const _com_error&) {
    return 0;
}

void AddDownload(const TiXmlElement& record, Accumulators& packages) {
    if (!HasTexts(record, {"pkg_name", "file_name", "bytes_begin", "bytes_end", "time"}))
        return;

    const UpdateServerLib::V3::PackageParsedName package(TextOf(record, "pkg_name"));
    const std::uint32_t begin = UpdateServerLib::ParseFileSize(TextOf(record, "bytes_begin"));
    const std::uint32_t end = UpdateServerLib::ParseFileSize(TextOf(record, "bytes_end"));
    packages[package.GetFullName()].AddDownload(end - begin, AnsiToWide(package.version.number));
}

void AddInstallation(const TiXmlElement& record, Accumulators& packages) {
    if (!HasTexts(record, {"pkg_name", "is_update", "pkg_title", "time"}))
        return;

    const UpdateTrafficRow row{.date = ParseTime(DecodeUtf8Text(TextOf(record, "time"))),
                               .isUpdate = TextOf(record, "is_update") != "false",
                               .title = DecodeUtf8Text(TextOf(record, "pkg_title"))};
    const std::string issue = record.FirstChildElement("issue_date") ? "" : TextOf(record, "issue");
    packages[TextOf(record, "pkg_name")].AddInstallation(row, DecodeUtf8Text(TextOf(record, "issue_date")),
                                                         DecodeUtf8Text(issue));
}

void AddRecord(const std::string& line, Accumulators& packages) try {
    TiXmlDocument document;
    if (!TryParseXml(document, line))
        return;
    if (const TiXmlElement* download = document.FirstChildElement("record_download"))
        AddDownload(*download, packages);
    else if (const TiXmlElement* installation = document.FirstChildElement("record_installed"))
        AddInstallation(*installation, packages);
} catch (const std::exception&) {
    // One damaged record doesn't cost the user the others.
}

std::string ReadJournal(const std::wstring& path) try { return ReadWholeFile(path); } catch (const std::exception&) {
    return {};
}

std::wstring QuoteCsvField(std::wstring text) {
    const bool isEnclosed = text.find(L';') != text.npos;
    ReplaceAll(text, L"\"", L"\"\"");
    return isEnclosed ? L'"' + text + L'"' : text;
}

std::wstring DayText(DATE date) try {
    return Variant(VARIANT{.vt = VT_DATE, .date = std::trunc(date)}).AsText();
} catch (const _com_error&) {
    return L"Invalid DateTime";
}

std::wstring LineOf(const UpdateTrafficRow& row) {
    std::wstring line =
        QuoteCsvField(LoadStringResource(row.isUpdate ? UpdateJournalText::kUpdate : UpdateJournalText::kDownload));
    for (const std::wstring& field : {row.title, L'\'' + row.issue + L'\'', DayText(row.date), FileSizeText(row.bytes)})
        line += L';' + QuoteCsvField(field);
    return line + L"\r\n";
}

/// Empty when the user cancels.
std::wstring AskForPath() {
    std::wstring filter = LoadStringResource(UpdateJournalText::kFileFilter);
    std::ranges::replace(filter, L'|', L'\0');
    std::wstring path = L"velm_update_traffic.csv";
    path.resize(kLongestPath);
    OPENFILENAMEW dialog{.hwndOwner = nullptr,
                         .lpstrFilter = filter.c_str(),
                         .lpstrFile = path.data(),
                         .nMaxFile = kLongestPath,
                         .Flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                         .lpstrDefExt = L"csv"};
    return GetSaveFileNameW(&dialog) ? path.c_str() : L"";
}

} // namespace

UpdateTrafficStatistics::UpdateTrafficStatistics(const std::wstring& journalPath) {
    Accumulators packages;
    std::istringstream journal(ReadJournal(journalPath));
    for (std::string line; std::getline(journal, line);)
        AddRecord(line, packages);

    for (const auto& [fullName, package] : packages)
        m_rows.insert(m_rows.end(), package.GetRows().begin(), package.GetRows().end());
    std::ranges::stable_sort(m_rows, std::greater(), &UpdateTrafficRow::date);
}

void UpdateTrafficStatistics::WriteUpdateTrafficCsv() const try {
    const std::wstring path = AskForPath();
    if (path.empty())
        return;

    std::wstring text;
    for (const UpdateTrafficRow& row : m_rows)
        text += LineOf(row);
    if (!Platform::ReplaceFileContent(path, WideToAnsi(text)))
        throw std::runtime_error("can't write data");
} catch (const std::exception&) {
    MessageBoxW(nullptr, LoadStringResource(UpdateJournalText::kNotSaved).c_str(),
                LoadStringResource(EngineText::kProgramName).c_str(), MB_ICONERROR);
}
