#include "plugins/layers/kml/TKMLStyle.h"

#include "plugins/layers/kml/TKMLMapping.h"

namespace LumoLayer {

void TKMLLink::Map(TKMLMapping& xml) {
    xml.Attributes({{L"foreign", foreign}});
    xml.Texts({{L"href", href},
               {L"refreshMode", refreshMode},
               {L"refreshInterval", refreshInterval},
               {L"viewRefreshMode", viewRefreshMode},
               {L"viewRefreshTime", viewRefreshTime},
               {L"viewBoundScale", viewBoundScale},
               {L"viewFormat", viewFormat},
               {L"httpQuery", httpQuery}});
}

void TKMLVec2::Map(TKMLMapping& xml, std::wstring_view name) {
    xml.Group(name, [this](TKMLMapping& group) {
        group.Attributes({{L"x", x}, {L"y", y}, {L"xunits", xunits}, {L"yunits", yunits}});
    });
}

void TKMLColorStyle::Map(TKMLMapping& xml) {
    xml.Texts({{L"color", color}, {L"colorMode", colorMode}});
}

void TKMLLabelStyle::Map(TKMLMapping& xml) {
    TKMLColorStyle::Map(xml);
    xml.Texts({{L"scale", scale}, {L"face", face}, {L"visible", visible}, {L"style", style}});
}

void TKMLLineStyle::Map(TKMLMapping& xml) {
    TKMLColorStyle::Map(xml);
    xml.Text(L"width", width);
}

void TKMLPolyStyle::Map(TKMLMapping& xml) {
    TKMLColorStyle::Map(xml);
    xml.Texts({{L"fill", fill}, {L"outline", outline}});
}

void TKMLIconStyle::Map(TKMLMapping& xml) {
    TKMLColorStyle::Map(xml);
    xml.Texts({{L"scale", scale}, {L"heading", heading}});
    xml.Object(Icon);
    hotSpot.Map(xml, L"hotSpot");
}

void TKMLBalloonStyle::Map(TKMLMapping& xml) {
    xml.Texts({{L"bgColor", bgColor}, {L"textColor", textColor}, {L"text", text}, {L"displayMode", displayMode}});
}

void TKMLListStyle::Map(TKMLMapping& xml) {
    xml.Texts({{L"bgColor", bgColor}, {L"listItemType", listItemType}});
    xml.Group(L"ItemIcon", [this](TKMLMapping& icon) { icon.Text(L"state", itemIconState); });
    xml.Texts({{L"href", href}, {L"defIndex", defIndex}, {L"special", special}});
}

void TKMLStyle::Map(TKMLMapping& xml) {
    xml.Object(IconStyle);
    xml.Object(LabelStyle);
    xml.Object(LineStyle);
    xml.Object(PolyStyle);
    xml.Object(BalloonStyle);
    xml.Object(ListStyle);
}

void TKMLCascadingStyle::Map(TKMLMapping& xml) {
    if (xml.IsLoading() && Id.empty()) // KML itself doesn't have the element
        xml.Attributes({{L"kml:id", Id}});
    xml.Object(Style);
}

const TKMLStyleMapPair* TKMLStyleMap::Normal() const {
    return pairs.empty() ? nullptr : &pairs.front();
}

void TKMLStyleMap::Map(TKMLMapping& xml) {
    const auto map = [](TKMLMapping& element, TKMLStyleMapPair& pair) {
        element.Texts({{L"key", pair.key}, {L"styleUrl", pair.styleUrl}});
        element.Object(pair.Style);
    };
    if (!xml.IsLoading()) {
        for (TKMLStyleMapPair& pair : pairs)
            xml.Group(L"Pair", [&](TKMLMapping& element) { map(element, pair); });
        return;
    }
    pairs.clear();
    xml.ForEachChild([&](TXMLObject* child) {
        TKMLStyleMapPair& pair = pairs.emplace_back();
        if (!child)
            return;
        TKMLMapping element(*this, *child);
        map(element, pair);
    });
    if (const auto normal = std::ranges::find(pairs, L"normal", &TKMLStyleMapPair::key); normal != pairs.end())
        std::iter_swap(pairs.begin(), normal); // each object with the style asks for it
}

} // namespace LumoLayer
