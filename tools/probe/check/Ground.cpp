#include "tools/probe/check/Ground.h"

#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"
#include "map/engine/project/ProjectSchema.h"

#include <algorithm>
#include <cstdlib>
#include <map>

namespace Probe {
namespace {

using namespace jqMap;

constexpr const char* kLayerElements[] = {ProjectSchema::kLayer, ProjectSchema::kRasterLayer,
                                          ProjectSchema::kLogoLayer};
int SymbolOf(const XmlNode& layer, SymbolKind kind) {
    return GetIntAttribute(layer, ProjectSchema::kSymbolCodes[kind], -1);
}

/// The greatest difference of red, green or blue.
int Contrast(COLORREF a, COLORREF b) {
    return std::max({std::abs(GetRValue(a) - GetRValue(b)), std::abs(GetGValue(a) - GetGValue(b)),
                     std::abs(GetBValue(a) - GetBValue(b))});
}

} // namespace

bool IsLayer(const XmlNode& node) {
    return std::ranges::any_of(kLayerElements, [&](const char* name) { return SameMapName(node.name, name); });
}

bool IsDrawn(const XmlNode& layer) {
    return IsLayer(layer) && GetBoolAttribute(layer, ProjectSchema::kVisible, true) &&
           !GetBoolAttribute(layer, ProjectSchema::kSelectionOnly, false);
}

bool IsFilled(const GraphLib& symbols, int code) {
    const AreaFill& fill = symbols.Find(kAreaSymbol, code).GetAreaSymbol().GetFill();
    return code >= 0 && fill.brush.lbStyle == BS_SOLID;
}

Ground::Ground(const jqcmp::JQDatabase& map, const GraphLib& symbols, const XmlNode& project)
    : m_map(map), m_symbols(symbols), m_project(project) {
    const auto rgb = std::strtoul(GetTextAttribute(project, ProjectSchema::kBackground).c_str(), nullptr, 16);
    m_colour = m_background = RGB(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
    for (const XmlNode& layer : project.children)
        if (const int code = SymbolOf(layer, kLineSymbol); code >= 0 && IsDrawn(layer))
            m_roads.push_back(symbols.Find(kLineSymbol, code).GetLineSymbol().GetPen().lopnColor);
    FindColour();
}

bool Ground::HidesText(COLORREF text, const XmlNode& style) const {
    constexpr int kUnseen = 16, kSeen = 64;
    const int area = SymbolOf(style, kAreaSymbol);
    if (IsFilled(m_symbols, area))
        return Contrast(text, FillOf(area)) < kUnseen;
    return Contrast(text, m_colour) < kUnseen &&
           std::ranges::none_of(m_roads, [&](COLORREF road) { return Contrast(text, road) >= kSeen; });
}

bool Ground::HidesLines(const XmlNode& style) const {
    constexpr int kSame = 6;
    const int code = SymbolOf(style, kLineSymbol);
    if (code < 0 || !IsDrawn(style) || m_symbols.Find(kLineSymbol, code).GetCode() != code)
        return false;
    const EdgedLineSymbol& line = m_symbols.Find(kLineSymbol, code).GetLineSymbol();
    return line.GetPen().lopnStyle == PS_SOLID && !line.HasEdge() &&
           Contrast(line.GetPen().lopnColor, m_colour) < kSame;
}

COLORREF Ground::FillOf(int area) const {
    return m_symbols.Find(kAreaSymbol, area).GetAreaSymbol().GetFill().brush.lbColor;
}

void Ground::FindColour() {
    constexpr std::uint32_t kSamples = 100;
    jqcmp::JQDBTable* streets = m_map.FindTable("UMLRULIC");
    std::map<COLORREF, int> counts;
    for (std::uint32_t object = 1; streets && object <= std::min(kSamples, streets->GetRecordCount()); ++object)
        if (const GeoObject* street = streets->GetShape(object);
            street && !street->IsEmpty() && !street->GetPart(0).IsEmpty())
            ++counts[ColourAt(street->GetPart(0).GetPoints().front())];
    for (const auto& [colour, count] : counts)
        if (count > counts[m_colour])
            m_colour = colour;
}

COLORREF Ground::ColourAt(tagGeoPoint point) const {
    COLORREF colour = m_background;
    for (const XmlNode& layer : m_project.children) {
        jqcmp::JQDBTable* table = m_map.FindTable(GetTextAttribute(layer, ProjectSchema::kCode));
        if (!table || !IsDrawn(layer) || !IsFilled(m_symbols, SymbolOf(layer, kAreaSymbol)))
            continue;
        std::vector<jqcmp::JQRecord> records;
        table->CollectInRect({point, point}, records);
        if (std::ranges::any_of(records, [&](const auto& record) { return record.shape->IsPointInArea(point); }))
            colour = FillOf(SymbolOf(layer, kAreaSymbol));
    }
    return colour;
}

} // namespace Probe
