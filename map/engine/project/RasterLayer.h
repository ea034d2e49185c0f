#pragma once

#include "map/engine/project/MarkerLayer.h"

#include <optional>

namespace jqMap {

/// Draws a picture from the project's icon table at each point of its objects.
class RasterLayer : public MarkerLayer {
public:
    using MarkerLayer::MarkerLayer;

    bool DrawsInMarkerPass() const override { return true; }
    void Draw(IJQDevice& device, DrawTarget target) override;
    /// Keeps names off its pictures.
    void CollectLabels(IJQDevice& device, LabelLayout& labels) override;
    void DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) override;
    /// An object is hit on the picture at its first point only.
    bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance, IIdentifyCallback& callback) override;

    bool Covers(const GeoObject& object, IJQDevice& device, const tagGeoPoint& point) override;

    /// Centred on the device point; nothing when the table has no such picture for the scale.
    void DrawMarkerAt(IJQDevice& device, int x, int y, std::string_view imageName, int scale, bool selected);

    bool HasLegendIcon() const { return m_legendIconPath.has_value(); }
    /// Raises std::runtime_error when there is none.
    const std::string& GetLegendIconPath() const;

private:
    void LoadAttributes(const XmlNode& node) override;
    const RasterLayer* FindShownLayerOf(const GeoObject& object, int scale);
    bool IsMarkerAt(const GeoObject& object, IJQDevice& device, const std::string& imageName, tagGeoPoint point) const;

    std::optional<std::string> m_legendIconPath;
};

} // namespace jqMap
