#pragma once

#include "platform/drawing/fonts/FontFace.h"

#include <string>
#include <vector>

namespace Platform {

struct BlockLine {
    std::wstring text;
    std::size_t mnemonic = std::wstring::npos; ///< The element to underline.
};

/// The lines that DrawTextW makes of a text with these DT_ flags, in a rectangle of this width. There is at least one.
std::vector<BlockLine> BreakIntoLines(FontFace& face, std::wstring_view text, Coordinate width, UINT format);

} // namespace Platform
