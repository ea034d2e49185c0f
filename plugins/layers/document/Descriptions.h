#pragma once

#include "plugins/layers/kml/TKMLParser.h"

namespace LumoLayer {

// The pictures in an object's HTML go with it into an archive.

/// Puts them there, and gives the HTML that refers to them.
std::wstring PackDescription(const std::wstring& html, TKMLParser& parser);
/// Has the HTML refer to the copies that the parser has made of them.
std::wstring UnpackDescription(const std::wstring& html, TKMLParser& parser);

} // namespace LumoLayer
