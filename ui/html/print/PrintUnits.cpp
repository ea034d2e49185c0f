#include "ui/html/print/PrintUnits.h"

#include "platform/MulDiv.h"
#include "platform/drawing/DeviceContexts.h"

#include <cstdint>

namespace {

constexpr int kPxInInch = 96;
constexpr int kHundredthsInInch = 2540;

int ToDevice(int px, int resolution) {
    const auto hundredths = static_cast<int>(std::int64_t{px} * kHundredthsInInch / kPxInInch);
    return MulDiv(hundredths, resolution, kHundredthsInInch);
}

int ToPx(int device, int resolution) {
    return static_cast<int>(std::int64_t{MulDiv(device, kHundredthsInInch, resolution)} * kPxInInch /
                            kHundredthsInInch);
}

} // namespace

SIZE PxToDevice(HDC dc, SIZE px) {
    return {ToDevice(px.cx, GetDeviceCaps(dc, LOGPIXELSX)), ToDevice(px.cy, GetDeviceCaps(dc, LOGPIXELSY))};
}

SIZE DeviceToPx(HDC dc, SIZE device) {
    return {ToPx(device.cx, GetDeviceCaps(dc, LOGPIXELSX)), ToPx(device.cy, GetDeviceCaps(dc, LOGPIXELSY))};
}
