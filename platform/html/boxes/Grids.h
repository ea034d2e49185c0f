#pragma once

#include "platform/html/boxes/Box.h"

namespace Platform::Html {

/// Gives a table whose parts are complete its grid, and shares out its borders if they collapse.
void MakeGrid(Box& table);

} // namespace Platform::Html
