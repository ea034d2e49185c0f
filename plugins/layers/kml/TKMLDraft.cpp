#include "plugins/layers/kml/TKMLDraft.h"

#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/kml/SeveralShapes.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <map>

namespace LumoLayer {
namespace {

constexpr std::wstring_view kPlace = L"vesk-features";
constexpr std::string_view kPlaceText = "<Folder id=\"vesk-features\"/>";

/// The container with an empty folder in the place of its features.
std::string TextAroundFeatures(TKMLContainer& container) {
    auto features = std::exchange(container.features, {});
    container.AddFolder().Id = kPlace;
    XmlWriter xml;
    container.WriteNode(xml, container.GetTagName());
    container.features = std::move(features);
    return xml.Text();
}

/// Stands in a container for features whose texts have been made.
class MadeTexts final : public TKMLElement<L"vesk-texts", TKMLFeature> {
public:
    std::size_t start = 0;
    std::size_t size = 0;
    std::size_t count = 0;
};

void Write(LongContent& file, std::string_view text) {
    ForEachFilePiece(text, [&](std::string_view bytes) { file.Append(bytes); });
}

void WriteObjects(LongContent& file, auto next, const auto& end) {
    constexpr std::size_t kMuch = 1 << 16;
    XmlWriter xml;
    for (; next != end; ++next) {
        (*next)->WriteNode(xml, (*next)->GetTagName());
        if (xml.Text().size() > kMuch) {
            Write(file, xml.Text());
            xml.Clear();
        }
    }
    Write(file, xml.Text());
}

std::size_t CountObjects(const auto& objects) {
    std::size_t count = 0;
    for (const auto& object : objects) {
        const auto* const made = dynamic_cast<const MadeTexts*>(object.get());
        const auto* const container = dynamic_cast<const TKMLContainer*>(object.get());
        count += made ? made->count : 1 + (container ? CountObjects(container->features) : 0);
    }
    return count;
}

std::size_t CountPoints(TKMLGeometry* shape) {
    std::size_t count = 0;
    if (const auto* several = dynamic_cast<const TKMLMultiGeometry*>(shape))
        for (const auto& part : several->geometries)
            count += CountPoints(part.get());
    auto* const line = dynamic_cast<TKMLPoint*>(shape);
    const TKMLCoordinates* const coordinates = line ? line->CurrentCoordinates() : nullptr;
    return coordinates ? coordinates->tuples.size() : count;
}

/// Whether its text is more than a moment's work.
bool TakesLong(const TKMLFeature& feature) {
    constexpr std::size_t kMany = 10'000;
    const auto* const placemark = dynamic_cast<const TKMLPlaceMark*>(&feature);
    return placemark && CountPoints(placemark->geometry.get()) > kMany;
}

class FileWriter {
public:
    FileWriter(const LongContent& texts, std::function<bool(std::size_t done)> goesOn)
        : m_texts(texts), m_goesOn(std::move(goesOn)) {}

    /// False once it shall not go on.
    bool Append(const auto& objects) {
        const auto isPlain = [](const auto& object) {
            return !dynamic_cast<TKMLContainer*>(object.get()) && !dynamic_cast<MadeTexts*>(object.get());
        };
        for (auto next = objects.begin(); next != objects.end();) {
            const auto end = std::find_if_not(next, objects.end(), isPlain);
            WriteObjects(file, next, end);
            m_done += end - next;
            next = end;
            if (!m_goesOn(m_done) || (next != objects.end() && !AppendHolder(**next++)))
                return false;
        }
        return true;
    }

    LongContent file = XmlFileContent("");

private:
    /// Of several features.
    bool AppendHolder(TKMLObject& object) {
        if (const auto* const made = dynamic_cast<const MadeTexts*>(&object)) {
            WriteMade(*made);
            m_done += made->count;
            return true;
        }
        auto& container = dynamic_cast<TKMLContainer&>(object);
        const std::string around = TextAroundFeatures(container);
        const std::size_t place = around.rfind(kPlaceText);
        Write(file, std::string_view(around).substr(0, place));
        if (!Append(container.features))
            return false;
        Write(file, std::string_view(around).substr(place + kPlaceText.size()));
        ++m_done;
        return true;
    }

    void WriteMade(const MadeTexts& made) {
        std::string text;
        const auto write = [&](std::string_view block) {
            text += block;
            std::size_t end = text.size(); // the last character may go on in the next block
            while (end > 0 && (text[--end] & 0xC0) == 0x80)
                continue;
            Write(file, std::string_view(text).substr(0, end));
            text.erase(0, end);
            return true;
        };
        if (!m_texts.ForEachBlock(made.start, made.start + made.size, write))
            throw std::runtime_error("the disk gives back less than it took");
        Write(file, text);
    }

    const LongContent& m_texts;
    const std::function<bool(std::size_t done)> m_goesOn;
    std::size_t m_done = 0;
};

} // namespace

void TKMLTexts::TakeNext(TKMLContainer& container, const DoAside& doAside) {
    auto& features = container.features;
    if (auto* const inner = dynamic_cast<TKMLContainer*>(features.back().get()); inner && !inner->features.empty())
        Take(*inner, inner->features.size() - 1, doAside);
    if (features.size() < 2)
        return;
    const std::size_t before = features.size() - 2;
    if (JoinShapes(*features[before], *features.back()))
        features.pop_back();
    else
        Take(container, before, doAside);
}

void TKMLTexts::Take(TKMLContainer& container, std::size_t index, const DoAside& doAside) {
    auto& features = container.features;
    TKMLFeature& feature = *features[index];
    if (dynamic_cast<const TKMLContainer*>(&feature) || dynamic_cast<const MadeTexts*>(&feature))
        return;
    m_xml.Clear();
    const auto write = [&] { feature.WriteNode(m_xml, feature.GetTagName()); };
    if (doAside && TakesLong(feature))
        doAside(write);
    else
        write();
    auto* made = index > 0 ? dynamic_cast<MadeTexts*>(features[index - 1].get()) : nullptr;
    if (made && made->start + made->size == m_content.Size()) {
        features.erase(features.begin() + index);
    } else {
        features[index] = std::make_unique<MadeTexts>();
        made = static_cast<MadeTexts*>(features[index].get());
        made->start = m_content.Size();
    }
    m_content.Append(m_xml.Text());
    made->size += m_xml.Text().size();
    ++made->count;
}

SaveResult TKMLDraft::StorePictures(const std::wstring& folder,
                                    const std::function<std::wstring(const std::wstring& name)>& refer) const {
    SaveResult failure;
    std::map<std::pair<std::wstring, const std::string*>, std::wstring> links; // most objects share their pictures
    for (const PictureLink& picture : pictures) {
        const auto [link, isNew] = links.try_emplace({picture.name, picture.file.get()});
        if (isNew) {
            std::wstring name = picture.name;
            const SaveResult result = StorePicture(folder, name, *picture.file);
            failure = failure ? failure : result;
            link->second = refer(name);
        }
        *picture.href = link->second;
    }
    return failure;
}

LongContent TKMLDraft::FileContent(const std::function<bool(std::size_t, std::size_t)>& onProgress) const {
    const std::size_t all = CountObjects(root->objects);
    FileWriter writer(texts.Content(), [&](std::size_t done) { return !onProgress || onProgress(done, all); });
    Write(writer.file, "<kml xmlns=\"http://www.opengis.net/kml/2.2\">");
    if (!writer.Append(root->objects))
        return {};
    Write(writer.file, "</kml>");
    return std::move(writer.file);
}

} // namespace LumoLayer
