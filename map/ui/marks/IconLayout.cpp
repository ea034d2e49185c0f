#include "map/ui/marks/IconLayout.h"

#include "map/engine/device/JQRaster.h"

#include <span>

using jqMap::JQRaster;

namespace MapInfoLayerDetails {
namespace {

using enum Slot;

/// For each number of icons, from one on, the slots that they take in their order.
constexpr Slot kSlots[kSlotCount][kSlotCount] = {
    {Centre},
    {Centre, Above},
    {Centre, Above, Below},
    {Centre, Above, BelowRight, BelowLeft},
    {Centre, AboveRight, BelowRight, BelowLeft, AboveLeft},
    {Centre, AboveRight, BelowRight, BelowLeft, AboveLeft, Above},
    {Centre, AboveRight, BelowRight, BelowLeft, AboveLeft, Above, Below},
    {Centre, AboveRight, BelowRight, BelowLeft, AboveLeft, Above, Below, Left},
    {Centre, AboveRight, BelowRight, BelowLeft, AboveLeft, Above, Below, Left, Right},
};

/// After every block's, so that the icon lies under all marks.
constexpr BlockNumbers kMoreIconNumbers{.group = std::numeric_limits<int>::max(), .serial = kMoreIconSerial};

int AreaOf(const RasterPtr& raster) {
    return raster->GetWidth() * raster->GetHeight();
}

/// 16 at 1:22500, and about 3.5 pixels more each time the map comes twice as near.
int WantedSide(int scale) {
    return static_cast<int>(10 * std::log(150 / std::sqrt(std::max(scale, 1))) + 16);
}

bool LiesOver(const IconPlacement& a, const IconPlacement& b) {
    return std::tie(a.block.group, b.priority, a.block.serial) < std::tie(b.block.group, a.priority, b.block.serial);
}

} // namespace

RECT PlaceOfIcon(POINT point, SIZE size) {
    const LONG left = point.x - size.cx / 2, top = point.y - (size == kPlainIconSize ? size.cy / 2 : size.cy);
    return {left, top, left + size.cx, top + size.cy};
}

const RasterPtr& ChooseRasterForScale(const RasterList& list, int scale) {
    const int side = std::max(WantedSide(scale), 0);
    const RasterPtr* smallest = nullptr;
    for (const RasterPtr& raster : list)
        if (raster && AreaOf(raster) >= side * side && (!smallest || AreaOf(raster) < AreaOf(*smallest)))
            smallest = &raster;
    return smallest ? *smallest : list.back();
}

IconLayout::IconLayout(ShownBlocks blocks, RasterPtr moreIcon, int scale)
    : m_blocks(std::move(blocks)), m_moreIcon(std::move(moreIcon)), m_scale(scale) {}

const JQRaster* IconLayout::ChooseRaster(const PointEntry& entry) {
    const auto block = m_blocks.find(entry.block.serial);
    if (block == m_blocks.end())
        return nullptr;

    const JQRaster* raster = entry.raster.get();
    if (entry.rasterList && !entry.rasterList->empty()) {
        const auto [chosen, isNew] = m_chosenFromLists.try_emplace(entry.rasterList.get());
        if (isNew)
            chosen->second = ChooseRasterForScale(*entry.rasterList, m_scale).get();
        raster = chosen->second;
    }
    return raster ? raster : block->second.get();
}

void IconLayout::AddPoint(const PointInfo& point) {
    const std::size_t first = m_placements.size();
    for (const PointEntry& entry : point.entries) {
        const JQRaster* raster = ChooseRaster(entry);
        if (!raster)
            continue;
        if (m_placements.size() - first == kSlotCount) {
            m_placements.back() = {.point = &point, .block = kMoreIconNumbers, .raster = m_moreIcon.get()};
            break;
        }
        m_placements.push_back({.point = &point, .block = entry.block, .priority = entry.priority, .raster = raster});
    }

    const std::span icons = std::span(m_placements).subspan(first);
    for (std::size_t index = 0; index < icons.size(); ++index) {
        icons[index].slot = kSlots[icons.size() - 1][index];
        icons[index].centreSize = {icons.front().raster->GetWidth(), icons.front().raster->GetHeight()};
    }
}

std::vector<IconPlacement> IconLayout::TakePlacements() {
    std::ranges::stable_sort(m_placements, LiesOver);
    std::ranges::reverse(m_placements);
    return std::exchange(m_placements, {});
}

std::vector<int> IconLayout::CollectBlocksAt(const PointInfo& point) {
    std::vector<int> serials;
    int drawable = 0;
    for (const PointEntry& entry : point.entries)
        if (ChooseRaster(entry) && ++drawable >= kSlotCount)
            serials.push_back(entry.block.serial);
    return serials;
}

} // namespace MapInfoLayerDetails
