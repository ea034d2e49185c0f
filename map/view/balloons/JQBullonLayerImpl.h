#pragma once

#include "map/engine/project/MarkerLayer.h"
#include "map/view/balloons/IBalloonPlacedEngine.h"

namespace jqMap {

class IObjectHeightProvider {
public:
    virtual ~IObjectHeightProvider() = default;

    /// Of what stands at the point; 0 for the ground.
    virtual int GetHeight(tagGeoPoint point) = 0;
};

/// A layer of logos. It draws nothing itself, but tells a view's balloon engine which of its objects are in sight.
/// Without that engine, or without a readable logo table under its code, it is empty.
class JQBullonLayerImpl final : public MarkerLayer {
public:
    JQBullonLayerImpl(IJQMapProject& project, std::weak_ptr<IBalloonPlacedEngine> engine)
        : MarkerLayer(project), m_engine(std::move(engine)) {}

    /// For the logos without a height of their own, while the buildings are raised.
    void SetHeightProvider(std::shared_ptr<IObjectHeightProvider> provider) { m_heightProvider = std::move(provider); }
    /// The shown objects in and around what the device shows.
    std::vector<BalloonSourceRecord> CollectRecords(IJQDevice& device);

    /// Showing a nested layer switches on those above it, though not their other layers.
    void SetVisible(bool visible, bool withSubLayers) override;
    bool HasSymbolKind(int kind) const override { return kind == kPartLogo; }
    bool DrawsAfterLabels() const override { return true; }
    void Draw(IJQDevice& device, DrawTarget target) override;
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }

private:
    std::optional<GeoRect> GetSearchRect(IJQDevice& device);
    tagGeoPoint RaisedAnchorOf(const GeoComplex& part) const;

    std::weak_ptr<IBalloonPlacedEngine> m_engine;
    std::shared_ptr<IObjectHeightProvider> m_heightProvider;
    bool m_leftOut = false; ///< its logo table has failed
};

} // namespace jqMap
