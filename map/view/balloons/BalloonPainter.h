#pragma once

#include "map/view/AggCanvas.h"

#include <map>
#include <memory>

namespace jqMap {

class JQRaster;

/// One balloon as it is to be drawn.
struct BalloonLook {
    std::shared_ptr<JQRaster> logo; ///< not empty
    RECT picture;                   ///< where the logo goes, at its own size
    POINT anchor;
    bool highlighted;
    BYTE alpha;
};

/// Draws balloons. A logo in its frame, with the shadow, is rendered once and kept; only the tail is drawn each time.
class BalloonPainter {
public:
    /// Of the frame around the logo.
    static constexpr int kMargin = 4;
    /// Nothing is drawn farther from the rectangle that holds picture and anchor.
    static constexpr int kReach = 8;

    void Draw(AggCanvas& canvas, const BalloonLook& look);
    void Clear() { m_bodies.clear(); }

private:
    /// By logo and highlight; each reaches kReach beyond its logo.
    std::map<std::pair<std::shared_ptr<JQRaster>, bool>, std::vector<AggCanvas::Colour>> m_bodies;
};

} // namespace jqMap
