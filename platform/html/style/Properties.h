#pragma once

#include "platform/html/style/ComputedStyle.h"

namespace Platform::Html {

/// Sets a property that is no shorthand. False for an unknown name or value. "font-size" has to come first, because
/// other lengths count in it.
bool ApplyProperty(ComputedStyle& style, std::string_view name, std::string_view value);

/// Whether ApplyProperty would take it. All properties can also be "inherit".
bool IsUnderstood(std::string_view name, std::string_view value);

/// Whether its value passes to the children anyway.
bool IsInherited(std::string_view name);

constexpr std::string_view kSideNames[] = {"top", "right", "bottom", "left"};
constexpr std::string_view kCornerNames[] = {"top-left", "top-right", "bottom-right", "bottom-left"};

} // namespace Platform::Html
