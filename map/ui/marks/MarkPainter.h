#pragma once

#include "map/ui/marks/IconLayout.h"

#include <array>

namespace jqMap {
class IJQDevice;
}

namespace MapInfoLayerDetails {

/// The ticks that join the icons around a point to its centre, by Slot; null where there is none.
using Connectors = std::array<RasterPtr, kSlotCount>;

Connectors LoadConnectors();

/// Draws the icons of one drawing of the map. The rasters that it is given must outlive it.
class MarkPainter {
public:
    MarkPainter(jqMap::IJQDevice& device, const Connectors& connectors);
    ~MarkPainter();

    /// Draws the icon in its slot, with its connector, and returns its rectangle. Anchor and rectangle are in the
    /// device's pixels.
    RECT DrawMarker(const IconPlacement& icon, POINT anchor);
    /// That rectangle alone, which a device without pixels has too.
    RECT GetPlace(const IconPlacement& icon, POINT anchor) const;

private:
    class Picture;

    int ToDevice(int pixels) const { return static_cast<int>(pixels * m_zoom); }
    POINT GetCentre(POINT anchor, SIZE centreSize) const;
    void DrawConnector(Slot slot, POINT centre, SIZE centreSize);
    void Draw(const jqMap::JQRaster& raster, const RECT& rect);

    const HDC m_dc;
    /// The device's pixels to one of the screen.
    const double m_zoom;
    const Connectors& m_connectors;
    std::unordered_map<const jqMap::JQRaster*, std::unique_ptr<Picture>> m_pictures;
};

} // namespace MapInfoLayerDetails
