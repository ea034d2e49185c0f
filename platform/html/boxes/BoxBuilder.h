#pragma once

#include "platform/html/boxes/Box.h"
#include "platform/html/style/Cascade.h"

namespace Platform::Html {

/// Makes the boxes and items for a tree of nodes. It calls nothing outside, so the nodes cannot change under it.
/// Throws LayoutTooCostly.
void BuildBoxes(BoxTree& tree, const NodePtr& root, const Cascade& cascade, Style& origin);

} // namespace Platform::Html
