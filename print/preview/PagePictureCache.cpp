#include "print/preview/PagePictureCache.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/Fineness.h"
#include "platform/printing/PrinterContexts.h"
#include "print/layout/PaperLengths.h"
#include "print/printer/PrinterLog.h"

namespace {

RECT SheetOf(HDC printer) {
    const int left = -GetDeviceCaps(printer, PHYSICALOFFSETX), top = -GetDeviceCaps(printer, PHYSICALOFFSETY);
    return {left, top, left + GetDeviceCaps(printer, PHYSICALWIDTH), top + GetDeviceCaps(printer, PHYSICALHEIGHT)};
}

OwnedMetafile Record(HDC printer, const RECT& sheet, const std::function<void(HDC)>& print) {
    const int across = GetDeviceCaps(printer, LOGPIXELSX), down = GetDeviceCaps(printer, LOGPIXELSY);
    const RECT frame{DotsToHundredths(sheet.left, across), DotsToHundredths(sheet.top, down),
                     DotsToHundredths(sheet.right, across), DotsToHundredths(sheet.bottom, down)};
    const HDC dc = CreateEnhMetaFileW(printer, &frame);
    LogFailureOf([&] { print(dc); });
    return OwnedMetafile(CloseEnhMetaFile(dc));
}

} // namespace

PagePictureCache::PagePictureCache(HDC printer, const std::function<void(HDC)>& print)
    : m_sheet(SheetOf(printer)), m_recording(Record(printer, m_sheet, print)) {}

void PagePictureCache::Draw(HDC dc, const RECT& place) {
    const bool isFresh =
        m_picture && m_picture->Rect() == place && Platform::FinenessOf(*m_picture) == Platform::FinenessOf(dc);
    if (!isFresh) {
        m_picture = std::make_unique<OffscreenDC>(dc, place);
        FillSolidRect(*m_picture, place, RGB(255, 255, 255));
        PlayEnhMetaFile(*m_picture, m_recording.get(), &place);
    }
    BitBlt(dc, place.left, place.top, Width(place), Height(place), *m_picture, place.left, place.top, SRCCOPY);
}
