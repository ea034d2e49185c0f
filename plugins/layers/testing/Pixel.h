#pragma once

#include <string>

namespace LumoLayer {

/// A PNG file: one red pixel.
inline const std::string kPixel("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\b\2\0\0\0\x90wS\xDE\0\0\0\fIDATx\x9C"
                                "c\xF8\xCF\xC0\0\0\3\1\1\0\xC9\xFE\x92\xEF\0\0\0\0IEND\xAE"
                                "B`\x82",
                                69);

} // namespace LumoLayer
