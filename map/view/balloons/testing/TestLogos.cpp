#include "map/view/balloons/testing/TestLogos.h"

#include "core/drawing/WinImage.h"
#include "map/engine/device/JQRaster.h"

namespace jqMap {
namespace {

std::string Number(std::uint32_t value) {
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

} // namespace

std::string LogoFile(SIZE size, COLORREF colour) {
    const auto image = std::make_shared<fipWinImage>(FIT_BITMAP, size.cx, size.cy, 24);
    RGBQUAD pixel{GetBValue(colour), GetGValue(colour), GetRValue(colour), 0}, black{};
    FreeImage_FillBackground(*image, &pixel);
    image->setPixelColor(0, size.cy - 1, &black);
    const JQRaster raster(image, false);
    return {raster.GetData(), raster.GetData() + raster.GetDataSize()};
}

std::string LogoTable(const std::vector<std::string>& files) {
    constexpr std::uint32_t kUnused = 0xDEADBEEF;
    std::string table = Number(files.size());
    for (const std::string& file : files)
        table += Number(file.size()) + Number(kUnused) + file;
    return table;
}

} // namespace jqMap
