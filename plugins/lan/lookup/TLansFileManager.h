#pragma once

#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// Finds the network file of the open city, and holds what is in it.
class TLansFileManager {
public:
    TLansFileManager(std::wstring cityName, DATE issueDate) : m_cityName(std::move(cityName)), m_issueDate(issueDate) {}

    // Each loads the first usable file of the city in a folder, and gives its name: empty when there is none. A file
    // that can't be read or is damaged is passed over.

    /// Among the files whose buildings are those of the open issue.
    std::wstring FindVersionFile(const std::wstring& folder);
    /// Among those of any issue.
    std::wstring FindNamedFile(const std::wstring& folder);
    /// Among the XML documents (convert/XML.md). The record is then what they are converted to.
    std::wstring FindOldFile(const std::wstring& folder);

    /// False for a file that is unusable or another city's; the record is then empty.
    bool Load(const std::wstring& fileName);
    /// Throws _com_error when the file can't be written.
    void Save(const std::wstring& fileName);

    /// Whether the record's buildings are those of the open issue.
    bool IsOfOpenIssue() const { return IsOfOpenIssue(m_file.Header); }

    /// Of the file loaded or saved last.
    const std::wstring& FileName() const { return m_name; }
    TLansFileRec& FileRec() { return m_file; }

private:
    bool IsOfOpenIssue(const TFileHeaderRec& header) const;
    std::wstring FindFile(const std::wstring& folder, bool ofOpenIssue);
    bool Convert(const std::wstring& fileName);

    const std::wstring m_cityName;
    const DATE m_issueDate;
    TLansFileRec m_file;
    std::wstring m_name;
};

} // namespace LumoLan
