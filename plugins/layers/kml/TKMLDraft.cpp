#include "plugins/layers/kml/TKMLDraft.h"

#include "plugins/layers/kml/Pictures.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <map>

namespace LumoLayer {
namespace {

constexpr std::wstring_view kPlace = L"vesk-features";
constexpr std::string_view kPlaceText = "<Folder id=\"vesk-features\"/>";

/// The text of what the function appends.
std::string TextOf(const std::function<void(TXMLObject& parent)>& append) {
    constexpr std::string_view kStart = "<root>", kEnd = "</root>";
    const std::string text = MakeXml(append);
    return text.starts_with(kStart) ? text.substr(kStart.size(), text.size() - kStart.size() - kEnd.size()) : "";
}

/// The container with an empty folder in the place of its features.
std::string TextAroundFeatures(TKMLContainer& container) {
    auto features = std::exchange(container.features, {});
    container.AddFolder().Id = kPlace;
    std::string text = TextOf([&](TXMLObject& parent) { container.WriteNode(parent, container.GetTagName()); });
    container.features = std::move(features);
    return text;
}

/// Elements take many times the memory of their text, so there are never those of the whole file.
void AppendObjects(std::string& text, const auto& objects) {
    constexpr std::ptrdiff_t kMost = 1000;
    const auto isContainer = [](const auto& object) { return dynamic_cast<TKMLContainer*>(object.get()) != nullptr; };
    for (auto next = objects.begin(); next != objects.end();) {
        if (isContainer(*next)) {
            auto& container = dynamic_cast<TKMLContainer&>(**next++);
            const std::string around = TextAroundFeatures(container);
            const std::size_t place = around.rfind(kPlaceText);
            text.append(around, 0, place);
            AppendObjects(text, container.features);
            text.append(around, place + kPlaceText.size());
            continue;
        }
        const auto end = std::find_if(next, next + std::min(kMost, objects.end() - next), isContainer);
        text += TextOf([&](TXMLObject& parent) {
            for (; next != end; ++next)
                (*next)->WriteNode(parent, (*next)->GetTagName());
        });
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
            const PicturePlace place = FindPlace(folder, picture.name, *picture.file);
            const SaveResult result = place.isTaken ? std::nullopt : SaveUserFile(folder + place.name, *picture.file);
            failure = failure ? failure : result;
            link->second = refer(place.name);
        }
        *picture.href = link->second;
    }
    return failure;
}

std::string TKMLDraft::FileContent() const {
    std::string text = "<kml xmlns=\"http://www.opengis.net/kml/2.2\">";
    AppendObjects(text, root->objects);
    return XmlFileContent(text += "</kml>");
}

} // namespace LumoLayer
