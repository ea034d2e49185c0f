#pragma once

#include "platform/html/layout/Sizes.h"

namespace Platform::Html {

/// Gives a table that has its edges its size, and lays out its parts. Without a given width it takes what it needs of
/// `room`.
void LayOutTable(Context& context, Box& table, const Space& space, float room);

} // namespace Platform::Html
