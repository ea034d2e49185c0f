#pragma once

#include "map/engine/device/TGraphObject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"

#include <array>
#include <optional>
#include <span>

namespace jqMap {

class LabelLayout;
class RaisedBuildings;

/// How the objects of one feature layer look. It draws, names and hits those that it is given.
class FeatureStyle {
public:
    /// The layer tells where it is shown, and owns the style.
    explicit FeatureStyle(const JQBaseObjLayerImpl& layer) : m_layer(layer) {}

    void Load(const XmlNode& node);

    const JQBaseObjLayerImpl& GetLayer() const { return m_layer; }
    bool HasSymbolKind(int kind) const;
    int GetSymbolCode(int kind) const { return HasSymbolKind(kind) ? *m_symbolCodes[kind] : 0; }
    const SymbolScale& GetSymbolScale() const { return m_symbolScale; }
    bool IsSelectionOnly() const { return m_selectionOnly; }
    const std::string& GetLabelField() const { return m_labelField; }
    int GetLabelRank() const { return m_labelRank; }
    bool IsLabelVisibleAtScale(int scale) const;
    /// Whether objects show that are not selected.
    bool DrawsAt(int scale) const;
    /// Whether points are drawn on the roofs of the buildings.
    bool ArePointsRaised(IJQDevice& device) const;

    void DrawParts(IJQDevice& device, std::span<const jqcmp::JQRecord> records, SymbolKind kind, bool highlight,
                   int lineMode) const;
    void AddSymbols(IJQDevice& device, std::span<const jqcmp::JQRecord> records, LabelLayout& labels) const;
    void AddLabels(std::span<const jqcmp::JQRecord> records, jqcmp::JQDBTable& table, bool raised,
                   const RaisedBuildings* buildings, LabelLayout& labels) const;
    bool IsHit(const GeoObject& object, IJQDevice& device, tagGeoPoint point, double tolerance) const;

private:
    /// Of a point's symbol, from the point, in tenths of a millimetre.
    int GetPointSymbolReach() const;
    /// An object of points where it is seen, if that is on a roof.
    std::optional<GeoObject> Raised(const GeoObject& object, IJQDevice& device) const;

    const JQBaseObjLayerImpl& m_layer;
    std::array<std::optional<int>, kSymbolKindCount> m_symbolCodes;
    SymbolScale m_symbolScale;
    bool m_selectionOnly = false;
    std::string m_labelField;
    ScaleRange m_labelScales;
    int m_labelRank = 0;
};

/// How far any symbol may reach beyond its shape, in map units.
double GetSymbolMargin(IJQDevice& device);

} // namespace jqMap
