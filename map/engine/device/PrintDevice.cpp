#include "map/engine/device/PrintDevice.h"

#include "platform/MulDiv.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr int kTenthsOfMillimetrePerInch = 254;

} // namespace

PrintDevice::PrintDevice(int dotsPerInch, const RECT& rect, const jqMap::GeoRect& extent, HDC reference,
                         const jqMap::IJQMapProject* project)
    : JQMapDevice(reference, project, rect) {
    SetPixelsPerMillimetre(dotsPerInch / kMillimetresPerInch);
    SetDotsPerInch(dotsPerInch);

    SetDeviceRect(rect);
    SetMapBounds(extent);
    SetDeviceRect(rect);
}

SIZE ConvertDeviceSize(SIZE size, int fromDotsPerInch, int toDotsPerInch) {
    const auto convert = [&](int pixels) {
        const int tenths = MulDiv(pixels, kTenthsOfMillimetrePerInch, fromDotsPerInch);
        return MulDiv(tenths, toDotsPerInch, kTenthsOfMillimetrePerInch);
    };
    return {convert(size.cx), convert(size.cy)};
}
