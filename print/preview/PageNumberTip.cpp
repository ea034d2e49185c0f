#include "print/preview/PageNumberTip.h"

#include "core/drawing/OwnedDC.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/FilledText.h"
#include "platform/windows/Input.h"
#include "strings/PrintPreviewText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr int kDistanceFromBar = 20;
constexpr int kPadding = 10;
constexpr int kHeight = 26;

std::wstring TextOf(int page, int pageCount) {
    return FillStringResource(PrintPreviewText::kPageOfPages,
                              {{L"{cur_page}", std::to_wstring(page)}, {L"{all_page}", std::to_wstring(pageCount)}});
}

RECT PlaceInWindow(HWND window, const std::wstring& widestText) {
    const OwnedDC dc(CreateCompatibleDC(nullptr));
    const int width = GetVeskPaintManager().MeasureLine(dc.get(), widestText) + 2 * kPadding;
    const int right = ClientRectOf(window).right - kDistanceFromBar;

    POINT pointer{};
    GetCursorPos(&pointer);
    ScreenToClient(window, &pointer);
    const int top = pointer.y - kHeight / 2;
    return {right - width, top, right, top + kHeight};
}

} // namespace

void PageNumberTip::Show(HWND window, int page, int pageCount) {
    if (IsRectEmpty(&m_rect))
        m_rect = PlaceInWindow(window, TextOf(pageCount, pageCount));
    m_text = TextOf(page, pageCount);
    InvalidateRect(window, &m_rect, FALSE);
}

void PageNumberTip::Hide(HWND window) {
    InvalidateRect(window, &m_rect, FALSE);
    m_rect = {};
}

void PageNumberTip::Draw(HDC dc) const {
    if (IsRectEmpty(&m_rect))
        return;
    const VeskPaintManager& look = GetVeskPaintManager();
    look.DrawOnMapFrame(dc, m_rect);
    look.DrawLine(dc, m_text, m_rect, look.GetColours().mutedText, BarFont::Regular, DT_NOPREFIX | DT_CENTER);
}
