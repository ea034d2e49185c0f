#include "plugins/layers/frame/LayerFiles.h"

#include "platform/system/CodePages.h"
#include "platform/system/FileContent.h"
#include "platform/system/Files.h"
#include "platform/system/LetterCase.h"
#include "platform/system/Paths.h"
#include "platform/system/ShellFolders.h"
#include "plugins/layers/document/CityNames.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace LumoLayer {
namespace {

/// In the names of one city's files.
constexpr std::wstring_view kCityMark = L"samar";

std::wstring IfExists(std::wstring path) {
    return PathFileExistsW(path.c_str()) ? path : L"";
}

std::wstring FindMarkedFile(const std::wstring& folder) {
    for (const std::wstring& path : FilesWithExtension(folder, L".kml"))
        if (Platform::ContainsInAnyCase(std::wstring_view(path).substr(folder.size()), kCityMark))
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

FoundLayerFile FindLayerFile(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName) {
    if (const auto own = IfExists(folder + baseName + L".kml"); !own.empty())
        return {own};
    if (Platform::ContainsInAnyCase(baseName, kCityMark))
        if (const auto marked = FindMarkedFile(folder); !marked.empty())
            return {marked, true};
    if (const auto old = IfExists(folder + cityName + L".kml"); !old.empty())
        return {old};
    const std::wstring other = OtherNameOfCity(cityName);
    const std::wstring found = other.empty() ? L"" : IfExists(folder + other + L".kml");
    return {found, !found.empty()};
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

bool IsMadeForCity(const std::wstring& path, const std::wstring& cityName) {
    constexpr std::string_view kUtf16Mark = "\xFF\xFE";
    const std::string bytes = Platform::ReadFileContent(path).value_or("");
    const std::wstring text =
        bytes.starts_with(kUtf16Mark) ? Platform::FromUtf16Bytes(bytes) : Platform::FromUtf8(bytes);
    const auto names = [&](const std::wstring& city) {
        return !city.empty() && text.find(L"<mapName>" + city + L"</mapName>") != std::wstring::npos;
    };
    return names(cityName) || names(OtherNameOfCity(cityName));
}

} // namespace LumoLayer
