#include "plugins/lan/lookup/TLansFileManager.h"

#include "platform/files/FileContent.h"
#include "platform/files/FileInformation.h"
#include "platform/files/TempFolder.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "plugins/lan/convert/TConv.h"
#include "plugins/lan/files/NetworkFiles.h"

#include <cmath>

namespace LumoLan {
namespace {

/// Hidden files don't count.
std::vector<std::wstring> ListFiles(const std::wstring& folder, const wchar_t* pattern) {
    std::vector<std::wstring> files;
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW((folder + L'/' + pattern).c_str(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return files;
    do {
        if (!(found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) && !found.cFileName.starts_with(L'.'))
            files.push_back(folder + L'/' + found.cFileName);
    } while (FindNextFileW(search, &found));
    FindClose(search);
    return files;
}

/// What follows in the first element that names a city, in any of the encodings that a document may have. What comes
/// after it isn't read: other cities' documents can be long.
std::string FirstCityOf(const std::wstring& fileName, std::size_t size) {
    constexpr std::size_t kFirstPart = 1 << 16;
    for (std::size_t most = kFirstPart;; most *= 16) {
        const std::string bytes = Platform::ReadFileContent(fileName, most).value_or("");
        for (const auto encode : {Platform::ToUtf8, Platform::ToUtf16Bytes}) {
            const std::string element = encode(L"<MapName>");
            const std::size_t start = bytes.find(element);
            if (start < bytes.size() && bytes.find(encode(L"VeskLans")) < start &&
                (start + element.size() + size <= bytes.size() || bytes.size() < most))
                return bytes.substr(start + element.size(), size);
        }
        if (bytes.size() < most)
            return {};
    }
}

bool NamesCityFirst(const std::wstring& fileName, const std::wstring& city) {
    const std::string found = FirstCityOf(fileName, Platform::ToUtf16Bytes(city).size());
    return std::ranges::any_of(
        std::array{Platform::ToUtf8(city), Platform::ToUtf16Bytes(city), Platform::ToCp1251(city)},
        [&](const std::string& name) { return found.starts_with(name); });
}

} // namespace

bool TLansFileManager::IsOfOpenIssue(const TFileHeaderRec& header) const {
    return std::trunc(header.BaseDate) == std::trunc(m_issueDate);
}

std::wstring TLansFileManager::FindFile(const std::wstring& folder, bool ofOpenIssue) {
    const auto fits = [&](const std::wstring& file) {
        try {
            const TFileHeaderRec header = TLansFile::ReadHeader(file);
            return Platform::EqualInAnyCase(header.CityName, m_cityName) && (!ofOpenIssue || IsOfOpenIssue(header));
        } catch (const std::exception&) {
            return false;
        }
    };
    for (const std::wstring& file : ListFiles(folder, L"*.jqlf"))
        if (fits(file) && Load(file))
            return file;
    return {};
}

std::wstring TLansFileManager::FindVersionFile(const std::wstring& folder) {
    return FindFile(folder, true);
}

std::wstring TLansFileManager::FindNamedFile(const std::wstring& folder) {
    return FindFile(folder, false);
}

std::wstring TLansFileManager::FindOldFile(const std::wstring& folder) {
    for (const std::wstring& file : ListFiles(folder, L"*.jql"))
        if (NamesCityFirst(file, m_cityName) && Convert(file))
            return file;
    return {};
}

bool TLansFileManager::Convert(const std::wstring& fileName) try {
    const Platform::TempFolder folder;
    return !folder.Path().empty() && TConv::Convert(fileName, folder.Path()) && !FindNamedFile(folder.Path()).empty();
} catch (const std::exception&) {
    return false;
}

bool TLansFileManager::Load(const std::wstring& fileName) try {
    TLansFile::Read(fileName, m_cityName, m_file);
    TLansFile::ReadAddresses(fileName, m_file);
    m_name = fileName;
    return true;
} catch (const std::exception&) {
    return false;
}

void TLansFileManager::Save(const std::wstring& fileName) {
    TLansFile::Write(fileName, m_file);
    m_name = fileName;
}

} // namespace LumoLan
