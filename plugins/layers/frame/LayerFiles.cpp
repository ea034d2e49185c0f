#include "plugins/layers/frame/LayerFiles.h"

#include "platform/files/FileContent.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/kml/TKMZHelper.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace LumoLayer {
namespace {

/// In the names of one city's files.
constexpr std::wstring_view kCityMark = L"samar";

std::wstring TextOf(const std::string& bytes) {
    constexpr std::string_view kUtf16Mark = "\xFF\xFE";
    return bytes.starts_with(kUtf16Mark) ? Platform::FromUtf16Bytes(bytes) : Platform::FromUtf8(bytes);
}

std::wstring FindMarkedFile(const std::wstring& folder, const std::wstring& cityName) {
    for (const std::wstring& path : FilesWithExtension(folder, L".kml"))
        if (Platform::ContainsInAnyCase(std::wstring_view(path).substr(folder.size()), kCityMark) &&
            IsNameOfCity(CityOfFile(path), cityName))
            return path;
    return {};
}

} // namespace

std::wstring UserFolderOf(std::wstring_view name) {
    const fs::path data = Platform::UserDataFolder();
    if (data.empty())
        throw std::runtime_error("this user has no place for layers");
    return Platform::FromUtf8((data / "Vesk" / "").native()).append(name) + L'/';
}

std::wstring FileNamedLike(const std::wstring& name, const std::wstring& folder) {
    return folder + Platform::FileNameOf(name, L".kml");
}

UserFile::Places LayerPlaces(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName) {
    UserFile::Places places{NamesForCity(folder, baseName, cityName, L".kml"),
                            NamesForCity(folder + L"unsaved/", baseName, cityName, L".kml")};
    const std::wstring older = FileNamedLike(cityName, folder);
    if (older != places.names.front())
        places.older.push_back(older);
    return places;
}

std::wstring FindRelatedLayers(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName) {
    if (Platform::ContainsInAnyCase(baseName, kCityMark))
        if (const auto marked = FindMarkedFile(folder, cityName); !marked.empty())
            return marked;
    for (const std::wstring& name : {cityName, OtherNameOfCity(cityName)}) {
        const std::wstring path = FileNamedLike(name, folder);
        if (!name.empty() && PathFileExistsW(path.c_str()) && IsNameOfCity(CityOfFile(path), cityName))
            return path;
    }
    return {};
}

std::vector<std::wstring> FilesWithExtension(const std::wstring& folder, std::wstring_view extension) {
    std::vector<std::wstring> paths;
    std::error_code failure; // no folder, no files
    for (fs::directory_iterator entry(Platform::NativePath(folder), failure), end; !failure && entry != end;
         entry.increment(failure)) {
        const std::wstring name = Platform::FromUtf8(entry->path().filename().native());
        const auto dot = name.rfind(L'.');
        if (dot != std::wstring::npos && Platform::EqualInAnyCase(std::wstring_view(name).substr(dot), extension))
            paths.push_back(folder + name);
    }
    std::ranges::sort(paths);
    return paths;
}

std::wstring CityOfFile(const std::wstring& path) {
    constexpr std::size_t kStartOfFile = 10'000;
    constexpr std::wstring_view kStart = L"<mapName>", kEnd = L"</mapName>";
    const std::wstring text =
        TextOf(TKMZHelper::IsArchive(path) ? TKMZHelper::ReadDocument(path, kStartOfFile)
                                           : Platform::ReadFileContent(path, kStartOfFile).value_or(""));
    const std::size_t start = text.find(kStart), end = text.find(kEnd, start);
    if (end == text.npos)
        return {};
    const auto element = ParseXml(Platform::ToUtf8(text.substr(start, end + kEnd.size() - start)));
    return element ? element->AsString() : L"";
}

bool IsMadeForCity(const std::wstring& path, const std::wstring& cityName) {
    const std::wstring text = TextOf(Platform::ReadFileContent(path).value_or(""));
    const auto names = [&](const std::wstring& city) {
        return !city.empty() && text.find(L"<mapName>" + city + L"</mapName>") != std::wstring::npos;
    };
    return names(cityName) || names(OtherNameOfCity(cityName));
}

} // namespace LumoLayer
