#pragma once

#include "map/engine/device/GraphLib.h"
#include "map/engine/project/ProjectXml.h"

#include <vector>

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

bool IsLayer(const jqMap::XmlNode& node);
/// Whether a layer shows in the usual state of the map.
bool IsDrawn(const jqMap::XmlNode& layer);
/// Whether the code is that of an area symbol that hides what lies below.
bool IsFilled(const jqMap::GraphLib& symbols, int code);

/// The colours on which a map's names and lines lie.
class Ground {
public:
    Ground(const jqMap::jqcmp::JQDatabase& map, const jqMap::GraphLib& symbols, const jqMap::XmlNode& project);

    /// Names in an area lie on its colour, all others on the ground or on a road.
    bool HidesText(COLORREF text, const jqMap::XmlNode& style) const;
    /// Lines without a casing, in the very colour of the ground.
    bool HidesLines(const jqMap::XmlNode& style) const;

private:
    COLORREF FillOf(int area) const;
    void FindColour();
    COLORREF ColourAt(jqMap::tagGeoPoint point) const;

    const jqMap::jqcmp::JQDatabase& m_map;
    const jqMap::GraphLib& m_symbols;
    const jqMap::XmlNode& m_project;
    COLORREF m_background;
    COLORREF m_colour; ///< on which most streets lie
    std::vector<COLORREF> m_roads;
};

} // namespace Probe
