#include "plugins/layers/kml/ContentReader.h"

namespace LumoLayer {
namespace {

/// While it lasts, some values of an object are others.
class Disguise {
public:
    Disguise() = default;
    Disguise(const Disguise&) = delete;
    Disguise& operator=(const Disguise&) = delete;
    ~Disguise() {
        for (auto& [value, text] : m_former)
            *value = std::move(text);
    }
    void Replace(std::wstring& value, std::wstring_view text = {}) {
        m_former.emplace_back(&value, std::exchange(value, text));
    }

private:
    std::vector<std::pair<std::wstring*, std::wstring>> m_former;
};

std::size_t HashOf(TKMLObject& object) {
    XmlWriter xml;
    object.WriteNode(xml, object.GetTagName());
    return std::hash<std::string>()(xml.Text());
}

} // namespace

std::wstring SourceOf(const TKMLFeature& feature) {
    const auto* container = dynamic_cast<const TKMLContainer*>(&feature);
    const bool isGroup = container && container->refresh && container->refresh->Link;
    return isGroup ? container->refresh->Link->href : L"";
}

void SwapPlaces(TKMLFeature& one, TKMLFeature& other) {
    std::swap(one.address, other.address);
    auto *mark = dynamic_cast<TKMLPlaceMark*>(&one), *otherMark = dynamic_cast<TKMLPlaceMark*>(&other);
    if (mark && otherMark)
        std::swap(mark->geometry, otherMark->geometry);
}

ContentReader::ContentReader(const TKMLDocument& document) {
    for (const auto& style : document.styles) {
        const std::wstring url = L'#' + style->Id;
        Disguise disguise;
        disguise.Replace(style->Id);
        const auto hashOf = [](const auto& part) { return part ? std::to_wstring(HashOf(*part)) + L' ' : L" "; };
        auto* const look = dynamic_cast<TKMLStyle*>(style.get());
        if (look && look->ListStyle)
            disguise.Replace(look->ListStyle->special); // only says what folder it is
        m_styles.emplace(url,
                         look ? Look{hashOf(look->IconStyle), hashOf(look->LineStyle), hashOf(look->PolyStyle),
                                     hashOf(look->LabelStyle) + hashOf(look->BalloonStyle) + hashOf(look->ListStyle)}
                              : Look{.rest = hashOf(style)});
    }
}

std::wstring ContentReader::LookOf(const TKMLFeature& feature) const {
    const auto style = m_styles.find(feature.styleUrl);
    if (style == m_styles.end())
        return L"";
    const auto& [icon, line, area, rest] = style->second;
    const std::wstring& kind = feature.Id; // a TUIKind, or the picture of a note
    if (kind == L"2" || kind == L"5")
        return icon + rest;
    return kind == L"3" ? line + rest : kind == L"4" ? line + area + rest : icon + line + area + rest;
}

const SharedText& ContentReader::LongText::Shortened(const SharedText& next) {
    constexpr std::size_t kLong = 1000;
    if (next.Get().size() < kLong)
        return next;
    if (!next.IsCopyOf(text)) {
        text = next;
        hash = std::to_wstring(std::hash<std::wstring>()(next));
    }
    return hash;
}

std::size_t ContentReader::ContentOf(TKMLFeature& feature) const {
    Disguise disguise;
    for (std::wstring* value : {&feature.uid, &feature.visibility, &feature.open})
        disguise.Replace(*value);
    if (feature.address)
        disguise.Replace(feature.address->id);
    disguise.Replace(feature.styleUrl, LookOf(feature));
    auto* const container = dynamic_cast<TKMLContainer*>(&feature);
    if (!container) {
        const SharedText name = feature.name, description = feature.description;
        feature.name = m_name.Shortened(name);
        feature.description = m_description.Shortened(description);
        const std::size_t content = HashOf(feature);
        feature.name = name;
        feature.description = description;
        return content;
    }
    disguise.Replace(container->layerTag);
    if (!SourceOf(feature).empty() && container->refresh->Link->refreshMode == L"onChange")
        disguise.Replace(container->refresh->Link->refreshMode); // whether the view has managed to read it
    auto features = std::exchange(container->features, {});
    const std::size_t content = HashOf(feature);
    container->features = std::move(features);
    return content;
}

std::array<std::size_t, 4> ContentReader::PartsOf(TKMLFeature& feature) const {
    const std::hash<std::wstring> hash;
    const SharedText name = std::exchange(feature.name, {}), description = std::exchange(feature.description, {});
    TKMLPlaceMark place;
    SwapPlaces(place, feature);
    const std::size_t where = ContentOf(place), rest = ContentOf(feature);
    SwapPlaces(place, feature);
    feature.name = name;
    feature.description = description;
    return {hash(m_name.Shortened(name)), hash(m_description.Shortened(description)), where, rest};
}

} // namespace LumoLayer
