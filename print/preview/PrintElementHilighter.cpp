#include "print/preview/PrintElementHilighter.h"

#include "core/drawing/WindowPainting.h"
#include "map/view/AggCanvas.h"
#include "platform/MulDiv.h"
#include "platform/sync/Clock.h"
#include "print/layout/IPrintTaskLayout.h"
#include "print/preview/VeskPrintPreviewView.h"

namespace {

constexpr UINT_PTR kTimer = 2873;
constexpr UINT kTimerPeriod = 100;
constexpr int kFadeTime = 2000;
constexpr double kLineWidth = 2;

int AgeOf(DWORD start) {
    return static_cast<int>(GetTickCount() - start);
}

jqMap::AggCanvas::Colour Faded(COLORREF colour, int age) {
    constexpr int kOpaque = 255;
    const int alpha = std::max(kOpaque - MulDiv(kOpaque, age, kFadeTime), 0);
    return {GetRValue(colour), GetGValue(colour), GetBValue(colour), static_cast<BYTE>(alpha)};
}

} // namespace

PrintElementHilighter::PrintElementHilighter(VeskPrintPreviewView& view) : m_view(view) {
    Create({.parent = HWND_MESSAGE});
}

void PrintElementHilighter::Highlight(LayoutSource layoutSource, const VeskHidden::IPrintElement* element,
                                      COLORREF colour) {
    Remove(element);
    m_entries.push_back({std::move(layoutSource), element, GetTickCount(), colour});
}

void PrintElementHilighter::HighlightRect(LayoutSource layoutSource, const VeskHidden::IPrintElement* element,
                                          const RECT& rect, COLORREF colour) {
    m_entries.push_back({std::move(layoutSource), element, GetTickCount(), colour, rect});
}

void PrintElementHilighter::RemoveRect(const VeskHidden::IPrintElement* element, const RECT& rect) {
    std::erase_if(m_entries, [&](const Entry& entry) { return entry.element == element && entry.rect == rect; });
}

void PrintElementHilighter::Remove(const VeskHidden::IPrintElement* element) {
    std::erase_if(m_entries, [&](const Entry& entry) { return entry.element == element; });
    Expire();
}

void PrintElementHilighter::RemoveAll() {
    m_entries.clear();
    Expire();
}

void PrintElementHilighter::Expire() {
    std::erase_if(m_entries, [](const Entry& entry) { return AgeOf(entry.start) > kFadeTime; });
    if (m_entries.empty() && std::exchange(m_timerRunning, false))
        KillTimer(Handle(), kTimer);
}

void PrintElementHilighter::StartTimer() {
    if (!std::exchange(m_timerRunning, true))
        SetTimer(Handle(), kTimer, kTimerPeriod, nullptr);
}

LRESULT PrintElementHilighter::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return WindowObject::OnMessage(message, wParam, lParam);
    Expire();
    InvalidateRect(m_view.Handle(), nullptr, TRUE);
    return 0;
}

std::vector<RECT> PrintElementHilighter::FindPlaces(Entry& entry) const {
    const auto layout = entry.layoutSource->GetTaskLayout();
    if (!layout)
        return {};
    const int first = layout->GetFirstPage(entry.element), last = layout->GetLastPage(entry.element);
    if (first == -1)
        entry.start = GetTickCount() - kFadeTime - 1;
    const int page = m_view.GetCurrentPage();
    if (page < first || page > last)
        return {};
    if (entry.rect)
        return {*entry.rect};

    std::vector<RECT> places;
    for (int index = 0; index < layout->GetPlacementCount(entry.element, page); ++index)
        places.push_back(layout->GetUsedRect(entry.element, page, index));
    return places;
}

void PrintElementHilighter::Paint(HDC dc) {
    std::optional<jqMap::AggCanvas> canvas;
    for (Entry& entry : m_entries)
        for (const RECT& place : FindPlaces(entry)) {
            if (!canvas)
                canvas.emplace(dc, ClientRectOf(m_view.Handle()));
            canvas->Outline(jqMap::AggCanvas::Box(m_view.PageToClient(place)), kLineWidth,
                            Faded(entry.colour, AgeOf(entry.start)));
        }
}
