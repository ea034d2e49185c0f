#pragma once

#include "map/view/balloons/BalloonAnglePlacedStrategy.h"
#include "map/view/balloons/IBalloonPlacedEngine.h"

namespace jqMap {

class OccupancyGrid;

/// A box that stands somewhere near an anchor in the window, and moves with that anchor.
class PlacedObject {
public:
    /// Offsets up to these rings are kept when the map is zoomed or resized, and when it is panned.
    static constexpr int kLevelKeptInZoom = 2, kLevelKeptInPan = 3;

    PlacedObject(BalloonKey key, SIZE size) : m_key(key), m_size(size) {}

    BalloonKey GetKey() const { return m_key; }
    bool IsHidden() const { return m_hidden; }
    void SetHidden(bool hidden) { m_hidden = hidden; }

    POINT GetAnchor() const { return m_anchor; }
    void SetScreenAnchor(POINT anchor) { m_anchor = anchor; }
    POINT GetOffset() const { return m_position.offset; }
    POINT GetCentre() const { return {m_anchor.x + GetOffset().x, m_anchor.y + GetOffset().y}; }
    /// Puts it there, free or not; it stays through pans and zooms for as long as the place is free.
    void SetOffset(POINT offset) { Keep({offset, kLevelKeptInZoom}); }
    /// The box covers some of the rectangle.
    bool Covers(const RECT& rect) const;
    /// The box with its anchor touches the rectangle. One that has no place yet may still get one there.
    bool IsOnScreen(const RECT& screen) const;

    /// Takes the kept place if it is free, or else the first free one that the strategy offers, and marks it in the
    /// grid. Without any it overlaps others: at the kept place, or else below and to the right of the anchor.
    void Place(OccupancyGrid& grid, IPlacedStrategy& strategy, IJQDevice& device);
    /// The next Place searches anew if the ring is a higher one.
    void KeepUpToLevel(int level) { m_keepOffset = m_keepOffset && m_position.level <= level; }
    /// As it was when it was made.
    void ForgetPosition();

    /// Kept places go first, the farthest rings first among them; then the order of the keys.
    static bool PlacementOrderLess(const PlacedObject& a, const PlacedObject& b);
    /// The nearer to its anchor, the later.
    static bool DrawOrderLess(const PlacedObject& a, const PlacedObject& b);

private:
    RECT GetRectAt(POINT offset) const;
    std::optional<BalloonPosition> FindFreePosition(const OccupancyGrid& grid, IPlacedStrategy& strategy,
                                                    IJQDevice& device) const;
    BalloonPosition DefaultPosition(IJQDevice& device) const;
    void Keep(BalloonPosition position);

    BalloonKey m_key;
    SIZE m_size;
    POINT m_anchor{};
    BalloonPosition m_position; ///< level 0: none yet
    bool m_keepOffset = false;
    bool m_hidden = false;
};

/// Of an odd size, the extra pixel lies to the right and below.
RECT RectAround(POINT centre, SIZE size);
/// Grown until the point lies inside it or on an edge.
RECT Including(const RECT& rect, POINT point);

} // namespace jqMap
