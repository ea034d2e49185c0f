#pragma once

#include "platform/html/layout/Context.h"

// How the style of a box and the room around it give its size. All sizes are those of the border box.
namespace Platform::Html {

/// What percentages refer to.
struct Space {
    float width;
    std::optional<float> height;

    /// The height will be known after a first layout, in which a box that scrolls within a share of it takes none.
    bool awaitsHeight = false;
};

/// Automatic margins count as 0.
Edges EdgesOf(const Box& box, float baseWidth);

/// The width of the vertical scroll bar or the height of the horizontal one; 0 while the box has none.
float BarRoom(const Box& box, bool vertical);

/// For a size as the style gives it.
float WithRim(const Box& box, float size, float rim);

// The following need the edges of the box.

float InnerWidth(const Box& box);

/// The width that the style asks for, if any; without a base, percentages ask for none.
std::optional<float> GivenWidth(Context& context, Box& box, const Edges& edges, std::optional<float> base);
float LimitedWidth(Context& context, Box& box, const Edges& edges, std::optional<float> base, float width);

/// Without a given width the box fills `room` together with its margins, or if it shrinks takes what it needs of that.
float UsedWidth(Context& context, Box& box, const Space& space, float room, bool shrinks);

/// The height that the style asks for, if any, within its limits.
std::optional<float> GivenHeight(const Box& box, const Space& space);
float LimitedHeight(const Box& box, const Space& space, float height);

/// What the children of a box refer to, once it has its width.
Space SpaceInside(const Box& box, const Space& outside, std::optional<float> height);

struct Size {
    float width;
    float height;
};

/// A side that is not given keeps the proportions of the picture.
Size ReplacedSize(Context& context, Box& box, const Edges& edges, std::optional<float> baseWidth,
                  std::optional<float> baseHeight);

} // namespace Platform::Html
