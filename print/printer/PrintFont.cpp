#include "print/printer/PrintFont.h"

#include "platform/MulDiv.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/Text.h"

void CreatePrintFont(HDC dc, HFONT& slot) {
    constexpr int kPoints = 12;
    constexpr int kPointsPerInch = 72;

    const LOGFONTW font{.lfHeight = -MulDiv(kPoints, GetDeviceCaps(dc, LOGPIXELSY), kPointsPerInch),
                        .lfWeight = FW_NORMAL,
                        .lfFaceName = L"Tahoma"};
    if (const HFONT old = std::exchange(slot, CreateFontIndirectW(&font)))
        DeleteObject(old);
}
