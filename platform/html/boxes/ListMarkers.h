#pragma once

#include "platform/html/boxes/Box.h"

namespace Platform::Html {

/// The bullet or number of a list item, with the blank after it; empty when it has none.
std::wstring MarkerText(const Box& item);

} // namespace Platform::Html
