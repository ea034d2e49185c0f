#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <string_view>

// The colours of a picture follow from its text, so that all pictures of one firm match.

namespace SampleCity {

/// A square badge with the name's first letter.
Picture DrawIcon(std::wstring_view name, int size);

/// The same badge in several sizes below 256, as an icon file.
Picture DrawIcons(std::wstring_view name, std::initializer_list<int> sizes);

/// A small signboard for the map.
Picture DrawLogo(std::wstring_view name);

/// A headline over a line of smaller text.
Picture DrawBanner(std::wstring_view headline, std::wstring_view text, int width, int height);

} // namespace SampleCity
