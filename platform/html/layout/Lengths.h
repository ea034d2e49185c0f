#pragma once

#include <algorithm>

#include <litehtml/litehtml.h>

namespace Platform::Html {

inline bool IsPercentage(const litehtml::css_length& length) {
    return !length.is_predefined() && length.units() == litehtml::css_units_percentage;
}

inline litehtml::css_length Automatic() {
    litehtml::css_length length;
    length.predef(0);
    return length;
}

inline litehtml::css_length Px(int px) {
    litehtml::css_length length;
    length = static_cast<float>(std::max(0, px));
    return length;
}

} // namespace Platform::Html
