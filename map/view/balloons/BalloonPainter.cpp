#include "map/view/balloons/BalloonPainter.h"

#include "map/engine/device/JQRaster.h"
#include "map/view/ViewGeometry.h"
#include "platform/Rect.h"
#include "platform/drawing/WinImage.h"

#include <cmath>
#include <optional>

namespace jqMap {
namespace {

using Point = AggCanvas::Point;
using Colour = AggCanvas::Colour;

struct Colours {
    Colour ground;
    Colour border;
};

constexpr Colours kNormal{{255, 255, 255}, {104, 110, 122}};
constexpr Colours kHighlighted{{255, 240, 186}, {214, 120, 0}};
constexpr Colour kShadow{20, 24, 32};

constexpr double kOpaque = 255;
constexpr double kHalfPixel = 0.5;
constexpr double kCornerRadius = 5;
constexpr int kShadowDrop = 1;
constexpr int kShadowBlur = BalloonPainter::kReach - BalloonPainter::kMargin - kShadowDrop;
constexpr double kShadowOpacity = 0.5;
constexpr double kTailHalfWidth = 5;
constexpr double kDotRadius = 3;

Colour Faded(Colour colour, double opacity) {
    colour.alpha = std::lround(colour.alpha * std::clamp(opacity, 0.0, 1.0));
    return colour;
}

Colour Over(Colour upper, Colour lower) {
    const double alpha = upper.alpha + lower.alpha * (1 - upper.alpha / kOpaque);
    if (alpha == 0)
        return lower;
    const auto mix = [&](BYTE below, BYTE above) {
        return BYTE(std::lround(std::lerp(below, above, upper.alpha / alpha)));
    };
    return {mix(lower.red, upper.red), mix(lower.green, upper.green), mix(lower.blue, upper.blue),
            BYTE(std::lround(alpha))};
}

Point Moved(Point point, Point by) {
    return {point.x + by.x, point.y + by.y};
}

// The body

/// From the frame's rounded outer edge; negative inside.
double DistanceFrom(const RECT& frame, Point point) {
    const double across = std::max(frame.left - point.x, point.x - frame.right) + kCornerRadius;
    const double down = std::max(frame.top - point.y, point.y - frame.bottom) + kCornerRadius;
    return std::hypot(std::max(across, 0.0), std::max(down, 0.0)) - kCornerRadius;
}

Colour FramePixel(const RECT& frame, Point centre, Colours colours) {
    const double distance = DistanceFrom(frame, centre);
    const double fromShadow = DistanceFrom(frame, Moved(centre, {0, -kShadowDrop}));
    const double shade = std::clamp((kShadowBlur - fromShadow) / (2 * kShadowBlur), 0.0, 1.0);
    const Colour shadow = Faded(kShadow, kShadowOpacity * shade * shade);
    const Colour border = Over(Faded(colours.border, kHalfPixel - distance), shadow);
    return Over(Faded(colours.ground, -kHalfPixel - distance), border);
}

std::vector<Colour> RenderBody(const JQRaster& logo, Colours colours) {
    const RECT picture{0, 0, logo.GetWidth(), logo.GetHeight()};
    const RECT frame = Grown(picture, BalloonPainter::kMargin), whole = Grown(picture, BalloonPainter::kReach);
    std::vector<Colour> pixels;
    for (int y = whole.top; y < whole.bottom; ++y) {
        for (int x = whole.left; x < whole.right; ++x) {
            if (PtInRect(&picture, {x, y})) {
                const RGBQUAD own = logo.GetImage()->getPixelColor(x, picture.bottom - 1 - y);
                pixels.push_back(Over({own.rgbRed, own.rgbGreen, own.rgbBlue, own.rgbReserved}, colours.ground));
            } else {
                pixels.push_back(FramePixel(frame, {x + kHalfPixel, y + kHalfPixel}, colours));
            }
        }
    }
    return pixels;
}

// The tail

struct Tail {
    Point from; ///< the two ends on the frame's border
    Point to;
    Point tip;
    Point inwards; ///< from the border into the frame's ground
};

/// The middle of a tail's base on a side from `low` to `high`: towards the tip, but clear of the corners.
double BaseOnSide(double low, double high, double tip) {
    const double middle = (low + high) / 2;
    const double room = std::max((high - low) / 2 - kCornerRadius - kTailHalfWidth, 0.0);
    return std::clamp(tip, middle - room, middle + room);
}

/// Nothing when the frame covers the tip.
std::optional<Tail> TailOf(const RECT& frame, Point tip) {
    constexpr double kDepth = 1.5;
    const double across = std::max(frame.left - tip.x, tip.x - frame.right);
    const double down = std::max(frame.top - tip.y, tip.y - frame.bottom);
    if (across <= 0 && down <= 0)
        return std::nullopt;
    // On a diagonal the upper or lower side wins, which is the longer one of most logos.
    if (2 * down >= across) {
        const bool above = tip.y < frame.top;
        const double x = BaseOnSide(frame.left, frame.right, tip.x);
        const double y = above ? frame.top + kHalfPixel : frame.bottom - kHalfPixel;
        return Tail{{x - kTailHalfWidth, y}, {x + kTailHalfWidth, y}, tip, {0, above ? kDepth : -kDepth}};
    }
    const bool left = tip.x < frame.left;
    const double x = left ? frame.left + kHalfPixel : frame.right - kHalfPixel;
    const double y = BaseOnSide(frame.top, frame.bottom, tip.y);
    return Tail{{x, y - kTailHalfWidth}, {x, y + kTailHalfWidth}, tip, {left ? kDepth : -kDepth, 0}};
}

/// Two faint strokes look like a blur, at a fraction of its cost on a long tail.
void DrawTailShadow(AggCanvas& canvas, const Tail& tail, double opacity) {
    constexpr double kWidths[] = {2.5, 5}, kStrokeOpacity = 0.06;
    const Point drop{0, kShadowDrop};
    const AggCanvas::Path sides{Moved(tail.from, drop), Moved(tail.tip, drop), Moved(tail.to, drop)};
    for (const double width : kWidths)
        canvas.Line(sides, width, Faded(kShadow, kStrokeOpacity * opacity));
}

/// Its ground opens the frame's border.
void DrawTail(AggCanvas& canvas, const Tail& tail, Colours colours) {
    canvas.Fill({Moved(tail.from, tail.inwards), tail.from, tail.tip, tail.to, Moved(tail.to, tail.inwards)},
                colours.ground);
    canvas.Line({tail.from, tail.tip, tail.to}, 1, colours.border);
    canvas.Fill(AggCanvas::Circle(tail.tip, kDotRadius + 1), colours.ground);
    canvas.Fill(AggCanvas::Circle(tail.tip, kDotRadius), colours.border);
}

} // namespace

void BalloonPainter::Draw(AggCanvas& canvas, const BalloonLook& look) {
    const Colours colours = look.highlighted ? kHighlighted : kNormal;
    std::vector<Colour>& body = m_bodies[{look.logo, look.highlighted}];
    if (body.empty())
        body = RenderBody(*look.logo, colours);

    const double opacity = look.alpha / kOpaque;
    const auto tail = TailOf(Grown(look.picture, kMargin), {look.anchor.x + kHalfPixel, look.anchor.y + kHalfPixel});
    if (tail)
        DrawTailShadow(canvas, *tail, opacity);
    canvas.Blend(body, Grown(look.picture, kReach), look.alpha);
    if (tail)
        DrawTail(canvas, *tail, {Faded(colours.ground, opacity), Faded(colours.border, opacity)});
}

} // namespace jqMap
