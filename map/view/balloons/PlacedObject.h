#pragma once

#include "map/view/balloons/BalloonAnglePlacedStrategy.h"
#include "map/view/balloons/IBalloonPlacedEngine.h"

namespace jqMap {

class OccupancyGrid;

/// What the map has done since boxes were last placed.
enum class Movement {
    None,
    Pan,  ///< The window still shows some of what it showed.
    Jump, ///< It shows another place or scale, or has another size.
};

/// A box that stands somewhere near an anchor in the window, and moves with that anchor.
class PlacedObject {
public:
    PlacedObject(BalloonKey key, SIZE size) : m_key(key), m_size(size) {}

    BalloonKey GetKey() const { return m_key; }
    bool IsHidden() const { return m_hidden; }
    void SetHidden(bool hidden) { m_hidden = hidden; }

    POINT GetAnchor() const { return m_anchor; }
    void SetScreenAnchor(POINT anchor) { m_anchor = anchor; }
    POINT GetOffset() const { return m_position.offset; }
    POINT GetCentre() const { return {m_anchor.x + GetOffset().x, m_anchor.y + GetOffset().y}; }
    /// Puts it there, free or not; it stays through pans and zooms for as long as the place is free.
    void SetOffset(POINT offset) { m_position = {offset, kLevelKeptInJump}; }
    /// The box with its anchor touches the rectangle.
    bool IsOnScreen(const RECT& screen) const;

    // What is taken is marked in the grid, and kept. Both answer whether there was a free place.
    bool TakeKeptPlace(OccupancyGrid& grid, const RECT& window, Movement movement);
    /// The first that the strategy offers. Its middle lies in the window; but in a pan, a box that wasn't there yet
    /// comes in with its anchor.
    bool FindPlace(OccupancyGrid& grid, const RECT& window, Movement movement, IPlacedStrategy& strategy,
                   IJQDevice& device);
    void ForgetPosition() { m_position = {}; }

    /// Those with a place go first, the farthest rings first among them; then the order of the keys.
    static bool PlacementOrderLess(const PlacedObject& a, const PlacedObject& b);
    /// The nearer to its anchor, the later.
    static bool DrawOrderLess(const PlacedObject& a, const PlacedObject& b);

private:
    /// Places on farther rings are only kept in a pan.
    static constexpr int kLevelKeptInJump = 2;

    RECT GetRectAt(POINT offset) const;

    BalloonKey m_key;
    SIZE m_size;
    POINT m_anchor{};
    BalloonPosition m_position; ///< level 0: none yet
    bool m_hidden = false;
};

/// Of an odd size, the extra pixel lies to the right and below.
RECT RectAround(POINT centre, SIZE size);
/// Grown until the point lies inside it or on an edge.
RECT Including(const RECT& rect, POINT point);

} // namespace jqMap
