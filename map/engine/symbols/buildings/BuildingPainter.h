#pragma once

#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/symbols/buildings/Occlusion.h"

#include <optional>
#include <vector>

namespace jqMap {

class IJQDevice;
class IJQDeviceBufferedTransformation;

struct BuildingColours {
    COLORREF fill = 0;
    COLORREF outline = 0;
    bool operator==(const BuildingColours&) const = default;
};

/// Draws single buildings as blocks: darker walls, then the roof. The context gets its objects back at the end.
class BuildingPainter {
public:
    /// The device needs a context and a transform; the project may be null.
    BuildingPainter(IJQDevice& device, const IJQMapProject* project);

    void DrawEntry(std::span<const GeoComplex> parts, const BuildingColours& colours);

private:
    struct WallEntry {
        tagGeoPoint lift; ///< pixels
        int bottomRow;
        int leftColumn;
        std::size_t firstVertex; ///< in the transform's buffer; the second one follows it
    };

    void SetColours(const BuildingColours& colours);
    void DrawPartsInOrder(std::span<const GeoComplex> parts);
    std::vector<Block>::iterator NextToDraw();
    void DrawObject(std::span<const GeoComplex> parts);
    void AppendRoof(const GeoComplex& ring);
    void DrawWalls();

    IJQDeviceBufferedTransformation& m_transform;
    const IJQMapProject* const m_project;
    const HDC m_dc;
    std::optional<BuildingColours> m_colours;
    GdiObject m_pen;
    GdiObject m_wallBrush;
    GdiObject m_roofBrush;
    const DcStateGuard m_savedState;
    std::vector<WallEntry> m_walls;
    std::vector<Block> m_remaining;
};

} // namespace jqMap
