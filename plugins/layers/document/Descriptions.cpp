#include "plugins/layers/document/Descriptions.h"

#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

constexpr std::wstring_view kSource = L"src=\"";
constexpr std::wstring_view kFiles = L"files\\";

std::wstring ReplaceSources(const std::wstring& html, const std::function<std::wstring(std::wstring)>& replace) {
    std::wstring result;
    std::size_t done = 0;
    for (std::size_t found; (found = html.find(kSource, done)) != html.npos;) {
        const std::size_t start = found + kSource.size(), end = html.find(L'"', start);
        if (end == html.npos)
            break;
        result.append(html, done, start - done).append(replace(html.substr(start, end - start)));
        done = end;
    }
    return result.append(html, done);
}

} // namespace

std::wstring PackDescription(const std::wstring& html, TKMLParser& parser) {
    return ReplaceSources(html, [&](std::wstring source) {
        const bool isLocal = TKMLFileManager::GetLocationKind(source) == TKMLFileManager::LocationKind::Local;
        return isLocal ? parser.KMZHelper().AddDescriptionPicture(source) : source;
    });
}

std::wstring UnpackDescription(const std::wstring& html, TKMLParser& parser) {
    const std::wstring folder = parser.FileManager().baseFolder + parser.FileManager().resourceFolder;
    return ReplaceSources(html, [&](std::wstring source) {
        if (source.starts_with(kFiles))
            return folder + source.substr(kFiles.size());
        const bool isBareName = !source.empty() && source == ExtractBareFileName(source);
        return isBareName ? folder + parser.CopiesName() + L'_' + source : source;
    });
}

} // namespace LumoLayer
