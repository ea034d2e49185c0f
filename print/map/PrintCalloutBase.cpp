#include "print/map/PrintCalloutBase.h"

#include "core/drawing/DcStateGuard.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "map/engine/device/GdiObject.h"
#include "map/view/ViewGeometry.h"
#include "map/view/balloons/PlacedObject.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"
#include "print/layout/PaperLengths.h"
#include "print/map/IMapCoordinateConverter.h"
#include "print/map/PrintCalloutPlaces.h"
#include "ui/html/print/HTMLitePrinter.h"
#include "ui/html/print/print_helpers.h"
#include "ui/html/view/ElementHTMLite.h"

using jqMap::tagGeoPoint;

namespace {

/// Hundredths of a millimetre, as all lengths of the balloon.
constexpr int kMargin = 200;

std::wstring ReadActivePage(const jqMap::JQCallout& callout) {
    const auto tab = callout.GetTab(callout.GetActiveTab());
    return tab ? tab->GetElement().GetContent() : std::wstring();
}

bool IsPlace(POINT point) {
    return point.x != -1 && point.y != -1;
}

tagGeoPoint ClampInside(tagGeoPoint point, const jqMap::GeoRect& rect) {
    return {std::max(rect.x1 + 1, std::min(point.x, rect.x2 - 1)),
            std::max(rect.y1 + 1, std::min(point.y, rect.y2 - 1))};
}

/// What is too large ends at the right and at the bottom.
void MoveInside(RECT& rect, const RECT& bounds) {
    OffsetRect(&rect, std::max(bounds.left - rect.left, 0), std::max(bounds.top - rect.top, 0));
    OffsetRect(&rect, std::min(bounds.right - rect.right, 0), std::min(bounds.bottom - rect.bottom, 0));
}

RECT ToWindow(const IMapCoordinateConverter& view, const RECT& onPage) {
    const POINT corner = view.PagePointToWindow({onPage.left, onPage.top});
    const POINT opposite = view.PagePointToWindow({onPage.right, onPage.bottom});
    return {corner.x, corner.y, opposite.x, opposite.y};
}

/// Paper has no window of its own: there the page stands for it.
bool IsOnPaper(const IMapCoordinateConverter& view) {
    return view.GetWindowRect() == view.GetPageRect();
}

} // namespace

PrintCalloutBase::PrintCalloutBase(HWND previewWindow, const jqMap::JQCallout& callout,
                                   std::shared_ptr<IImageMap> images, bool printing)
    : m_previewWindow(previewWindow), m_callout(&callout), m_calloutLifetime(callout.GetLifetime()),
      m_anchor(callout.GetAnchor()), m_screenPlace(callout.GetCentreMapPoint()), m_title(callout.GetTitle()),
      m_fullHtml(ReadActivePage(callout)), m_simpleHtml(m_fullHtml), m_images(std::move(images)), m_printing(printing) {
}

// The content

void PrintCalloutBase::SetSimpleHtml(std::wstring html) {
    m_simpleHtml = std::move(html);
    m_dirty = true;
}

void PrintCalloutBase::SetViewMode(ViewMode mode) {
    if (std::exchange(m_viewMode, mode) == mode)
        return;
    m_dirty = true;
    ForgetPlace();
}

std::wstring PrintCalloutBase::GetTitleHtml() const {
    if (m_title.empty())
        return {};
    // The style sheets of the callout's page must not change the rule.
    return L"<div><b>" + HtmlEscape(m_title) +
           L"</b></div><hr width=\"100%\" style=\"border-width:0.5mm 0 0; border-color:black\">";
}

void PrintCalloutBase::LoadContent(HTMLitePrinter& printer) const {
    const bool isFull = m_viewMode == ViewMode::Full;
    printer.SetImages(m_images);
    printer.LoadHtml(isFull ? m_fullHtml : m_simpleHtml);
    if (isFull && !m_title.empty())
        printer.GetRootElement().SelectFirst("body").SetHtml(WideToAnsi(GetTitleHtml()), HtmlPlace::Start);
    print_helpers::remove_scrolls(&printer);
    // Or else it would be as wide as the page.
    print_helpers::set_attrib(&printer, "width", L"max-intrinsic");
}

void PrintCalloutBase::Render(HDC dc) {
    const SIZE resolution{GetDeviceCaps(dc, LOGPIXELSX), GetDeviceCaps(dc, LOGPIXELSY)};
    if (!m_dirty && resolution == m_resolution)
        return;
    HTMLitePrinter printer;
    LoadContent(printer);
    const int width = printer.ContentWidth(dc, GetDeviceCaps(dc, HORZRES));
    const int height = printer.ContentHeight(dc, width);
    m_resolution = resolution;
    m_contentSize = ToHundredths({width, height});

    const RECT frame{0, 0, m_contentSize.cx, m_contentSize.cy};
    m_content.reset();
    if (const HDC recording = CreateEnhMetaFileW(dc, &frame)) {
        printer.BeginPages(recording, width);
        printer.PrintPageRect({0, 0, width, height});
        printer.NextPage(recording, true);
        m_content.reset(CloseEnhMetaFile(recording));
    }
    m_dirty = false;
}

// The balloon

SIZE PrintCalloutBase::ToHundredths(SIZE pagePixels) const {
    return {DotsToHundredths(pagePixels.cx, m_resolution.cx), DotsToHundredths(pagePixels.cy, m_resolution.cy)};
}

SIZE PrintCalloutBase::ToPagePixels(SIZE hundredths) const {
    return {HundredthsToDots(hundredths.cx, m_resolution.cx), HundredthsToDots(hundredths.cy, m_resolution.cy)};
}

SIZE PrintCalloutBase::GetOffset(const IMapCoordinateConverter& view) const {
    if (m_offset)
        return *m_offset;
    const POINT anchor = view.GeoToPage(m_anchor);
    POINT place = view.GeoToPage(m_screenPlace);
    if (!IsPlace(place))
        place = view.GeoToPage(ClampInside(m_screenPlace, view.GetGeoRect()));
    return ToHundredths({place.x - anchor.x, place.y - anchor.y});
}

PrintCalloutPlace PrintCalloutBase::GetPlace(const IMapCoordinateConverter& view) const {
    const POINT anchor = view.GeoToPage(m_anchor);
    const SIZE offset = ToPagePixels(GetOffset(view));
    return {.anchor = anchor,
            .house = {},
            .size = ToPagePixels({m_contentSize.cx + 2 * kMargin, m_contentSize.cy + 2 * kMargin}),
            .tail = GetTailSize(view),
            .centre = {anchor.x + offset.cx, anchor.y + offset.cy},
            .isFixed = m_offset.has_value()};
}

void PrintCalloutBase::SetPlace(const PrintCalloutPlace& place) {
    m_offset = ToHundredths({place.centre.x - place.anchor.x, place.centre.y - place.anchor.y});
}

void PrintCalloutBase::ForgetPlace() {
    if (!m_isDragged)
        m_offset.reset();
}

CalloutTailSize PrintCalloutBase::GetTailSize(const IMapCoordinateConverter& view) const {
    constexpr int kNarrow = 700, kInset = 200;
    const auto inset = [](int length) { return length > kNarrow ? kInset : length / 2; };

    const int least = std::min(m_contentSize.cx, m_contentSize.cy);
    const bool isFull = m_viewMode == ViewMode::Full;
    const int base = least > (isFull ? 1200 : kNarrow) ? (isFull ? 800 : 300) : least / 2;
    const auto toWindow = [&](SIZE hundredths) { return view.PageSizeToWindow(ToPagePixels(hundredths)); };
    return {.inset = toWindow({inset(m_contentSize.cx), inset(m_contentSize.cy)}), .base = toWindow({base, base})};
}

std::optional<PrintCalloutBase::Balloon> PrintCalloutBase::PlaceBalloon(const IMapCoordinateConverter& view) const {
    const POINT anchorOnPage = view.GeoToPage(m_anchor);
    if (!m_content || !IsPlace(anchorOnPage))
        return std::nullopt;
    const SIZE offset = ToPagePixels(GetOffset(view));
    const SIZE margin = ToPagePixels({kMargin, kMargin});
    RECT onPage =
        jqMap::RectAround({anchorOnPage.x + offset.cx, anchorOnPage.y + offset.cy}, ToPagePixels(m_contentSize));
    InflateRect(&onPage, margin.cx, margin.cy);
    MoveInside(onPage, view.GetPageRect());

    // Only now, since a pixel of the window can be a large part of a millimetre.
    const POINT anchor = view.PagePointToWindow(anchorOnPage);
    const RECT frame = ToWindow(view, onPage);
    InflateRect(&onPage, -margin.cx, -margin.cy);
    return Balloon{anchor, ToWindow(view, onPage), frame, FindCalloutTail(frame, anchor, GetTailSize(view))};
}

void PrintCalloutBase::DrawFrame(HDC dc, const Balloon& balloon) const {
    const auto& [left, top, right, bottom] = balloon.frame;
    const int width = HundredthsToDots(kFrameWidth, GetDeviceCaps(dc, LOGPIXELSX));
    const jqMap::GdiObject line(CreatePen(PS_SOLID, width, RGB(0, 0, 0)));
    const DcStateGuard state(dc);
    SetBkMode(dc, TRANSPARENT);
    SelectObject(dc, line.get());

    if (!m_printing) {
        const jqMap::GdiObject hatch(CreateHatchBrush(HS_DIAGCROSS, RGB(192, 192, 192)));
        const jqMap::ScopedSelection selection(dc, hatch.get());
        Rectangle(dc, left, top, right, bottom);
        return;
    }
    SelectObject(dc, GetStockObject(WHITE_BRUSH));
    if (!balloon.tail) {
        Rectangle(dc, left, top, right, bottom);
        return;
    }
    SelectObject(dc, GetStockObject(NULL_PEN));
    const POINT tail[] = {balloon.tail->from, balloon.anchor, balloon.tail->to};
    Polygon(dc, tail, std::size(tail));
    Rectangle(dc, left, top, right, bottom);
    SelectObject(dc, line.get());
    const auto outline = GetCalloutOutline(balloon.frame, balloon.anchor, *balloon.tail);
    // In one piece its upright and level lines would be as pale in a PDF as slanting ones are.
    for (std::size_t end = 1; end < outline.size(); ++end)
        Polyline(dc, &outline[end - 1], 2);
}

void PrintCalloutBase::Draw(HDC dc, const IMapCoordinateConverter& view) {
    const auto balloon = PlaceBalloon(view);
    if (balloon) {
        DrawFrame(dc, *balloon);
        if (m_printing)
            PlayEnhMetaFile(dc, m_content.get(), &balloon->content);
    }
    if (!IsOnPaper(view))
        RememberPlace(balloon);
}

void PrintCalloutBase::RememberPlace(const std::optional<Balloon>& balloon) {
    m_frameRect = m_repaintRect = {};
    if (!balloon)
        return;
    const auto& [x, y] = balloon->anchor;
    m_frameRect = balloon->frame;
    m_repaintRect =
        jqMap::Grown(balloon->tail ? jqMap::Joined(m_frameRect, {x - 1, y - 1, x + 1, y + 1}) : m_frameRect, 1);
}

// Dragging

bool PrintCalloutBase::OnMouseMessage(UINT message, LPARAM lParam, const IMapCoordinateConverter& view) {
    if (m_grip && GetCapture() != m_previewWindow)
        m_grip.reset();

    const POINT point = PointFromLParam(lParam);
    switch (message) {
    case WM_SETCURSOR: {
        POINT pointer{};
        GetCursorPos(&pointer);
        ScreenToClient(m_previewWindow, &pointer);
        if (!PtInRect(&m_frameRect, pointer))
            return false;
        SetCursor(LoadCursorW(nullptr, IDC_SIZEALL));
        return true;
    }
    case WM_LBUTTONDOWN:
        if (!PtInRect(&m_frameRect, point))
            return false;
        StartDrag(point);
        return true;
    case WM_MOUSEMOVE:
        if (!m_grip)
            return false;
        DragTo(point, view);
        return true;
    case WM_LBUTTONUP:
        if (!m_grip)
            return false;
        m_grip.reset();
        ReleaseCapture();
        return true;
    }
    return false;
}

void PrintCalloutBase::StartDrag(POINT point) {
    SetCapture(m_previewWindow);
    const POINT centre = jqMap::CentreOf(m_frameRect);
    m_grip = POINT{point.x - centre.x, point.y - centre.y};
}

void PrintCalloutBase::DragTo(POINT point, const IMapCoordinateConverter& view) {
    const POINT anchorOnPage = view.GeoToPage(m_anchor);
    if (!IsPlace(anchorOnPage))
        return;
    const POINT anchor = view.PagePointToWindow(anchorOnPage);
    m_offset = ToHundredths(view.WindowSizeToPage({point.x - m_grip->x - anchor.x, point.y - m_grip->y - anchor.y}));
    m_isDragged = true;

    const RECT before = m_repaintRect;
    RememberPlace(PlaceBalloon(view));
    const RECT changed = jqMap::Joined(before, m_repaintRect);
    InvalidateRect(m_previewWindow, &changed, FALSE);
}
