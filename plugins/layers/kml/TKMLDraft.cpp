#include "plugins/layers/kml/TKMLDraft.h"

#include "platform/system/FileContent.h"
#include "plugins/shared/xml/TXMLDocument.h"

#include <map>

namespace LumoLayer {
namespace {

struct Place {
    std::wstring name;
    bool isTaken = false; ///< by this picture
};

Place FindPlace(const std::wstring& folder, const std::wstring& name, const std::string& picture) {
    std::wstring ownName = name;
    for (int copy = 2;; ++copy) {
        const auto stored = Platform::ReadFileContent(folder + ownName);
        if (!stored || *stored == picture)
            return {ownName, stored.has_value()};
        ownName = std::to_wstring(copy) + L'_' + name;
    }
}

} // namespace

SaveResult TKMLDraft::StorePictures(const std::wstring& folder,
                                    const std::function<std::wstring(const std::wstring& name)>& refer) const {
    SaveResult failure;
    std::map<std::pair<std::wstring, const std::string*>, std::wstring> links; // most objects share their pictures
    for (const PictureLink& picture : pictures) {
        const auto [link, isNew] = links.try_emplace({picture.name, picture.file.get()});
        if (isNew) {
            const Place place = FindPlace(folder, picture.name, *picture.file);
            const SaveResult result = place.isTaken ? std::nullopt : SaveUserFile(folder + place.name, *picture.file);
            failure = failure ? failure : result;
            link->second = refer(place.name);
        }
        *picture.href = link->second;
    }
    return failure;
}

std::string TKMLDraft::FileContent() const {
    TXMLDocument document;
    TXMLObject& element = *document.NewDocument(std::wstring(TKMLRoot::kTagName));
    element.AppendAttribute(L"xmlns", L"http://www.opengis.net/kml/2.2");
    root->SaveToXML(element);
    return document.FileContent();
}

} // namespace LumoLayer
