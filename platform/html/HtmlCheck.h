#pragma once

#include <string>
#include <string_view>
#include <vector>

/// The selectors, rules and declarations of a page that a view would drop, on screen or on paper, whether or not they
/// apply to any element. Linked sheets are not followed. STYLES.md lists what is understood.
std::vector<std::string> FindDroppedStyles(std::string_view html);
