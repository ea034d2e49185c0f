#include "plugins/layers/kml/TKMLDraft.h"

#include "platform/system/CodePages.h"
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

std::size_t CountObjects(const auto& objects) {
    std::size_t count = objects.size();
    for (const auto& object : objects)
        if (const auto* container = dynamic_cast<const TKMLContainer*>(object.get()))
            count += CountObjects(container->features);
    return count;
}

/// Writes objects as a file has them. Elements take many times the memory of their text, so there are never those of
/// the whole file.
class ObjectWriter {
public:
    ObjectWriter(std::size_t count, std::function<bool(std::size_t done)> goesOn)
        : m_count(count), m_goesOn(std::move(goesOn)) {}

    void Write(std::string_view text) { file += Platform::ToUtf16Bytes(Platform::FromUtf8(text)); }

    /// False once it shall not go on.
    bool Append(const auto& objects) {
        constexpr std::ptrdiff_t kMost = 250;
        for (auto next = objects.begin(); next != objects.end();) {
            if (auto* const container = dynamic_cast<TKMLContainer*>(next->get())) {
                const std::string around = TextAroundFeatures(*container);
                const std::size_t place = around.rfind(kPlaceText);
                Write(std::string_view(around).substr(0, place));
                if (!Append(container->features))
                    return false;
                Write(std::string_view(around).substr(place + kPlaceText.size()));
                ++m_done;
                ++next;
                continue;
            }
            const auto isContainer = [](const auto& object) { return dynamic_cast<TKMLContainer*>(object.get()); };
            const auto end = std::find_if(next, next + std::min(kMost, objects.end() - next), isContainer);
            m_done += end - next;
            Write(TextOf([&](TXMLObject& parent) {
                for (; next != end; ++next)
                    (*next)->WriteNode(parent, (*next)->GetTagName());
            }));
            ReserveRest();
            if (!m_goesOn(m_done))
                return false;
        }
        return true;
    }

    std::string file = XmlFileContent("");

private:
    /// A large text that grows by and by would be copied again and again, and take its memory twice.
    void ReserveRest() {
        constexpr std::size_t kLarge = 1 << 20;
        if (file.size() > kLarge && !std::exchange(m_isReserved, true))
            file.reserve(static_cast<std::size_t>(1.1 * file.size() / m_done * m_count));
    }

    const std::size_t m_count;
    const std::function<bool(std::size_t done)> m_goesOn;
    std::size_t m_done = 0;
    bool m_isReserved = false;
};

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

std::string TKMLDraft::FileContent(const std::function<bool(std::size_t, std::size_t)>& onProgress) const {
    const std::size_t all = CountObjects(root->objects);
    ObjectWriter writer(all, [&](std::size_t done) { return !onProgress || onProgress(done, all); });
    writer.Write("<kml xmlns=\"http://www.opengis.net/kml/2.2\">");
    if (!writer.Append(root->objects))
        return {};
    writer.Write("</kml>");
    return std::move(writer.file);
}

} // namespace LumoLayer
