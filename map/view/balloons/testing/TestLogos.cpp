#include "map/view/balloons/testing/TestLogos.h"

#include "platform/drawing/pictures/Formats.h"
#include "platform/drawing/testing/PlainPicture.h"

namespace jqMap {
namespace {

std::string Number(std::uint32_t value) {
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

} // namespace

std::string LogoFile(SIZE size, COLORREF colour) {
    fipWinImage image = Testing::PlainPicture(size, colour);
    image.setPixelColor(0, size.cy - 1, {});
    return Platform::WritePng(image);
}

std::string LogoTable(const std::vector<std::string>& files) {
    constexpr std::uint32_t kUnused = 0xDEADBEEF;
    std::string table = Number(files.size());
    for (const std::string& file : files)
        table += Number(file.size()) + Number(kUnused) + file;
    return table;
}

} // namespace jqMap
