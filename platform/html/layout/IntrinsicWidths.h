#pragma once

#include "platform/html/layout/Context.h"

// How wide boxes would like to be. Percentages do not count here.
namespace Platform::Html {

/// Of what is inside the padding of a box.
Widths ContentWidths(Context& context, Box& box);

/// Of the box with its margins, as its style sizes it.
Widths OuterWidths(Context& context, Box& box);

/// Of the hyphen that is shown when a line ends before this item.
float HyphenWidth(const Item& item);

constexpr std::wstring_view kShownHyphen = L"-";

} // namespace Platform::Html
