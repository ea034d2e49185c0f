#pragma once

#include "map/ui/marks/MapInfoLayerDataStorage.h"
#include "platform/Types.h"

#include <unordered_map>

namespace MapInfoLayerDetails {

/// The places around a point: its centre, and then clockwise.
enum class Slot : std::uint8_t { Centre, BelowRight, Below, BelowLeft, Left, AboveLeft, Above, AboveRight, Right };

constexpr int kSlotCount = 9;
/// The size of an ordinary icon, which is centred on its point. One of any other size stands on it.
constexpr SIZE kPlainIconSize{16, 16};
/// Where an icon of that size stands at its point, which is given in pixels of the screen like the result.
RECT PlaceOfIcon(POINT point, SIZE size);

/// Stands for a block's serial number in the icon that hides the marks without a slot.
constexpr int kMoreIconSerial = -1;

struct IconPlacement {
    const PointInfo* point = nullptr;
    BlockNumbers block;
    int priority = 0;
    const jqMap::JQRaster* raster = nullptr;
    Slot slot = Slot::Centre;
    /// Of the icon at the point's centre, in pixels of the screen.
    SIZE centreSize{};
};

/// The smallest picture that is large enough for the scale, or else the last. The list is not empty.
const RasterPtr& ChooseRasterForScale(const RasterList& list, int scale);

/// Gives the marks of one drawing their pictures and slots. The points must not change while it lives.
class IconLayout {
public:
    /// The icons of the blocks that are drawn, by serial number; null for a block that has none.
    using ShownBlocks = std::map<int, RasterPtr>;

    IconLayout(ShownBlocks blocks, RasterPtr moreIcon, int scale);

    void AddPoint(const PointInfo& point);
    /// In the order of drawing: last come the first group's, and in a group those of the highest priority.
    std::vector<IconPlacement> TakePlacements();

    /// The serial numbers of the blocks that the point's "more" icon hides.
    std::vector<int> CollectBlocksAt(const PointInfo& point);

private:
    /// Null for a mark that is not drawn.
    const jqMap::JQRaster* ChooseRaster(const PointEntry& entry);

    const ShownBlocks m_blocks;
    const RasterPtr m_moreIcon;
    const int m_scale;
    std::unordered_map<const RasterList*, const jqMap::JQRaster*> m_chosenFromLists;
    std::vector<IconPlacement> m_placements;
};

} // namespace MapInfoLayerDetails
