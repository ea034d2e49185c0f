#pragma once

#include "map/engine/device/IJQDevice.h"
#include "map/engine/device/TGraphObject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"

#include <array>
#include <optional>

namespace jqMap {

class Pseudo3DRenderer;
class RaisedBuildings;

/// Draws the shapes of a table with symbols of the graphic library. The layer and those nested in it are its styles:
/// each object names one, and they are drawn in order, so that a main road runs over a lane.
class JQFeatureLayerImpl : public JQBaseObjLayerImpl {
public:
    explicit JQFeatureLayerImpl(IJQMapProject& project);
    ~JQFeatureLayerImpl() override;

    void Load(const XmlNode& node, IJQObjectFactory& factory) override;

    bool IsLabelVisibleAtScale(int scale) const override;
    bool Is3D() const override { return m_3D; }
    void Set3D(bool on, bool withSubLayers) override;
    bool Is3DPossible(IJQDevice& device) const override;
    bool HasSymbolKind(int kind) const override;
    int GetSymbolCode(int kind) const override;

    /// This layer, then those nested in it, in drawing order.
    const std::vector<const JQFeatureLayerImpl*>& GetStyles() const { return m_styles; }
    const SymbolScale& GetSymbolScale() const { return m_symbolScale; }
    bool IsSelectionOnly() const { return m_selectionOnly; }
    const std::string& GetLabelField() const { return m_labelField; }
    int GetLabelRank() const { return m_labelRank; }

    /// Areas, the casings of all lines, the lines, the points; then the selected objects again.
    void Draw(IJQDevice& device, DrawTarget target) override;
    void CollectLabels(IJQDevice& device, LabelLayout& labels) override;
    void DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) override;
    bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance, IIdentifyCallback& callback) override;

private:
    /// The records of one style.
    struct Group {
        const JQFeatureLayerImpl* style;
        std::vector<jqcmp::JQRecord> records;
    };
    using StyleFilter = std::function<bool(const JQFeatureLayerImpl&)>;

    void LoadAttributes(const XmlNode& node) override;
    std::size_t StyleIndexOf(int layerCode) const;
    std::vector<Group> FindGroups(const GeoRect& rect, const StyleFilter& wanted) const;
    bool IsRaised(IJQDevice& device) const { return m_3D && Is3DPossible(device); }
    /// How far the point symbol reaches from its point, in tenths of a millimetre.
    int GetPointSymbolReach() const;

    void DrawRaised(IJQDevice& device, const std::vector<Group>& groups);
    /// Whether this style draws objects that are not selected.
    bool DrawsAt(int scale) const;
    void DrawSelected(IJQDevice& device);
    void DrawInColour(const GeoObject& object, IJQDevice& device, std::optional<COLORREF> highlight) const;
    void DrawParts(IJQDevice& device, std::span<const jqcmp::JQRecord> records, SymbolKind kind, bool highlight,
                   int lineMode) const;
    /// None unless the layer's areas are raised.
    std::optional<RaisedBuildings> FindRaisedBuildings(const GeoRect& area, IJQDevice& device) const;
    void AddLabels(std::span<const jqcmp::JQRecord> records, bool raised, const RaisedBuildings* buildings,
                   LabelLayout& labels) const;
    bool IsHit(const GeoObject& object, IJQDevice& device, tagGeoPoint point, double tolerance) const;

    std::vector<const JQFeatureLayerImpl*> m_styles;
    std::array<std::optional<int>, kSymbolKindCount> m_symbolCodes;
    SymbolScale m_symbolScale;
    bool m_selectionOnly = false;
    std::string m_labelField;
    ScaleRange m_labelScales;
    int m_labelRank = 0;
    bool m_3D = false;
    int m_max3DScale = 0;
    std::unique_ptr<Pseudo3DRenderer> m_renderer;
};

} // namespace jqMap
