#include "update/packages/DownloadRecords.h"

#include "core/file/UniqueHandle.h"
#include "core/text/Conversion.h"
#include "platform/files/FileContent.h"
#include "platform/files/Files.h"
#include "platform/objects/TimeText.h"
#include "update/packages/PackageLists.h"
#include "update/packages/text/XmlElement.h"

#include <mutex>

using UpdateServerLib::XmlElement;

namespace {

/// A killed writer may have left a part of a line, which must not cost the next one.
bool EndsWithinLine(const std::wstring& path) {
    const std::string bytes = Platform::ReadFileContent(path).value_or("");
    return !bytes.empty() && !bytes.ends_with('\n');
}

void AppendLine(const std::wstring& path, std::string line) {
    if (EndsWithinLine(path))
        line.insert(0, "\n");
    const Tesvil::unique_handle file(CreateFileW(path.c_str(), FILE_APPEND_DATA, FILE_SHARE_READ, nullptr, OPEN_ALWAYS,
                                                 FILE_ATTRIBUTE_NORMAL, nullptr));
    if (file.get() == INVALID_HANDLE_VALUE)
        throw std::runtime_error("invalid handle");

    DWORD written = 0;
    if (!WriteFile(file.get(), line.data(), line.size(), &written, nullptr) || written != line.size())
        throw std::runtime_error("can't write data");
}

void AppendRecord(const std::wstring& path, const std::string& tag, const std::string& fields) {
    static std::mutex mutex;
    const std::scoped_lock lock(mutex);

    SYSTEMTIME now;
    GetLocalTime(&now);
    AppendLine(path, '<' + tag + '>' + fields + XmlElement("time", Platform::DateTimeText(now)) + "</" + tag + ">\n");
}

} // namespace

void WriteDownloadRecord(const std::wstring& path, const std::string& fullName, const std::string& fileName,
                         std::uint32_t bytesBegin, std::uint32_t bytesEnd) {
    std::string fields = XmlElement("pkg_name", AnsiToWide(fullName));
    fields += XmlElement("file_name", AnsiToWide(fileName));
    fields += XmlElement("bytes_begin", std::to_wstring(bytesBegin));
    fields += XmlElement("bytes_end", std::to_wstring(bytesEnd));
    AppendRecord(path, "record_download", fields);
}

void WriteInstalledRecord(const std::wstring& path, bool isUpdate, const std::string& fullName,
                          const UpdateServerLib::V3::PackageInfo& package) {
    std::string fields = XmlElement("is_update", isUpdate ? L"true" : L"false");
    fields += XmlElement("pkg_name", AnsiToWide(fullName));
    fields += XmlElement("pkg_title", package.title);
    fields += HasIssueDate(package) ? XmlElement("issue_date", package.issueDate) : XmlElement("issue", package.issue);
    AppendRecord(path, "record_installed", fields);
}
