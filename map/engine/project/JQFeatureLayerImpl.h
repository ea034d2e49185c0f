#pragma once

#include "map/engine/project/FeatureStyle.h"

namespace jqMap {

class Pseudo3DRenderer;

/// Draws the shapes of a table with symbols of the graphic library. Each object names the layer that styles it, this
/// one or one nested in it. The styles are drawn in order, so that a main road runs over a lane.
class JQFeatureLayerImpl : public JQBaseObjLayerImpl {
public:
    explicit JQFeatureLayerImpl(IJQMapProject& project);
    ~JQFeatureLayerImpl() override;

    void Load(const XmlNode& node, IJQObjectFactory& factory) override;

    bool IsLabelVisibleAtScale(int scale) const override { return m_style.IsLabelVisibleAtScale(scale); }
    bool Is3D() const override { return m_3D; }
    void Set3D(bool on, bool withSubLayers) override;
    bool Is3DPossible(IJQDevice& device) const override;
    bool HasSymbolKind(int kind) const override { return m_style.HasSymbolKind(kind); }
    int GetSymbolCode(int kind) const override { return m_style.GetSymbolCode(kind); }

    /// This layer's own, then those of the layers nested in it, in drawing order.
    const std::vector<const FeatureStyle*>& GetStyles() const { return m_styles; }

    /// Areas, the casings of all lines, the lines, the points; then the selected objects again.
    void Draw(IJQDevice& device, DrawTarget target) override;
    void CollectLabels(IJQDevice& device, LabelLayout& labels) override;
    void DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) override;
    bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance, IIdentifyCallback& callback) override;
    bool Covers(const GeoObject& object, IJQDevice& device, const tagGeoPoint& point) override;

private:
    /// The records of one style.
    struct Group {
        const FeatureStyle* style;
        std::vector<jqcmp::JQRecord> records;
    };
    using StyleFilter = std::function<bool(const FeatureStyle&)>;

    void LoadAttributes(const XmlNode& node) override;
    std::size_t StyleIndexOf(int layerCode) const;
    std::vector<Group> FindGroups(const GeoRect& rect, const StyleFilter& wanted) const;
    /// Whether nothing is seen of an object that isn't drawn itself, since the layer of its marker is off.
    bool IsSwitchedOff(const GeoObject& object) const;

    void DrawRaised(IJQDevice& device, const std::vector<Group>& groups);
    void DrawSelected(IJQDevice& device);
    void DrawInColour(const GeoObject& object, IJQDevice& device, std::optional<COLORREF> highlight) const;
    /// None unless the layer's areas are raised.
    std::optional<RaisedBuildings> FindRaisedBuildings(const GeoRect& area, IJQDevice& device) const;

    FeatureStyle m_style{*this};
    std::vector<const FeatureStyle*> m_styles{&m_style};
    bool m_3D = false;
    int m_max3DScale = 0;
    std::unique_ptr<Pseudo3DRenderer> m_renderer;
};

} // namespace jqMap
