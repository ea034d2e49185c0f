#pragma once

#include "platform/html/layout/Sizes.h"

namespace Platform::Html {

/// Gives an independent box its edges and its size, and lays out all inside it; its place is left to the caller.
/// See UsedWidth for `room` and `shrinks`. `height` holds where the style gives none.
void LayOutIndependent(Context& context, Box& box, const Space& space, float room, bool shrinks,
                       std::optional<float> height = std::nullopt);

/// Lays out the items of an independent block or a cell, and notes their height and baselines in it.
void LayOutContent(Context& context, Box& box, const Space& inside);

} // namespace Platform::Html
