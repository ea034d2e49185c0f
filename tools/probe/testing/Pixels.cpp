#include "tools/probe/testing/Pixels.h"

#include "core/drawing/LoadImage.h"
#include "platform/drawing/WinImage.h"
#include "testing/TestFiles.h"

namespace Probe {

Pixels Pixels::Of(HDC dc, SIZE size) {
    Pixels pixels{size};
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            pixels.colours.push_back(GetPixel(dc, x, y));
    return pixels;
}

Pixels Pixels::Load(const std::string& path) {
    const std::string bytes = Testing::ReadBytes(path);
    const auto image = LoadImageFromMemory({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    if (!image)
        throw std::runtime_error("no picture: " + path);
    Pixels pixels{image->getSize()};
    for (int y = pixels.size.cy - 1; y >= 0; --y)
        for (int x = 0; x < pixels.size.cx; ++x) {
            const RGBQUAD colour = image->getPixelColor(x, y);
            pixels.colours.push_back(RGB(colour.rgbRed, colour.rgbGreen, colour.rgbBlue));
        }
    return pixels;
}

} // namespace Probe
