#include "map/view/callouts/CalloutTab.h"

#include "map/engine/device/JQRaster.h"
#include "map/view/IJQGraphic.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/Windows.h"
#include "ui/html/print/HTMLitePrinter.h"
#include "ui/html/view/HtmlAttribFinder.h"

namespace jqMap {
namespace {

std::wstring SystemColour(int index) {
    const COLORREF colour = GetSysColor(index);
    wchar_t text[std::size(L"#rrggbb")];
    std::swprintf(text, std::size(text), L"#%02x%02x%02x", GetRValue(colour), GetGValue(colour), GetBValue(colour));
    return text;
}

/// Texts and links look like those around the map, unless the page says otherwise.
std::wstring ColourRules() {
    return std::wstring(L"body {color:") + SystemColour(COLOR_WINDOWTEXT) + L";}a[href] {color:" +
           SystemColour(COLOR_HOTLIGHT) + L"; text-decoration:none;}a[href]:hover {text-decoration:underline;}";
}

std::wstring PageHeader() {
    const LOGFONTW font = GetCalloutFont();
    return L"<html><head><style>"
           L"body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}"
           L"html {background-color: transparent; font-family:" +
           std::wstring(font.lfFaceName) + L"; font-size:" + std::to_wstring(std::abs(font.lfHeight)) + L"px;}" +
           ColourRules() + L".non_printable{}.printable{}</style></head><body>";
}

/// Null for a picture that is missing or damaged.
std::shared_ptr<JQRaster> FetchImage(IImageMap* images, const std::wstring& name) try {
    const auto found = images ? images->Get(name) : nullptr;
    if (auto ready = std::dynamic_pointer_cast<JQRaster>(found))
        return ready;
    if (!found || found->GetDataSize() <= 0)
        return nullptr;
    return std::make_shared<JQRaster>(found->GetData(), found->GetDataSize());
} catch (const std::runtime_error&) {
    return nullptr;
}

} // namespace

LOGFONTW GetCalloutFont() {
    NONCLIENTMETRICSW metrics{};
    metrics.cbSize = sizeof metrics;
    if (SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0))
        return metrics.lfMessageFont;
    constexpr int kFallbackSize = 11;
    LOGFONTW font{};
    font.lfHeight = -kFallbackSize;
    std::ranges::copy(L"Tahoma", font.lfFaceName);
    return font;
}

CalloutTab::CalloutTab() {
    m_element.SetEventHandler(this);
}

void CalloutTab::Attach(CalloutTabControl& control) {
    m_control = &control;
    m_linkHandler = &control;
}

void CalloutTab::Detach() {
    CancelPress();
    if (m_linkHandler == m_control)
        m_linkHandler = nullptr;
    m_control = nullptr;
    m_site.host = {};
    m_detached = true;
}

void CalloutTab::SetHtml(const std::wstring& body) {
    m_element.SetContent(PageHeader() + body + L"</body></html>");
    m_measuredSize = {};
    if (!IsRectEmpty(&m_contentRect))
        Repaint(m_contentRect);
}

void CalloutTab::ScrollToTop() {
    m_element.Refresh(true);
    m_element.GetRootElement().SetScrollPosition({});
}

void CalloutTab::SetTitle(std::wstring title) {
    m_title = std::move(title);
    OnHeaderChanged();
}

void CalloutTab::SetImage(std::shared_ptr<JQRaster> image) {
    m_image = std::move(image);
    OnHeaderChanged();
}

void CalloutTab::OnHeaderChanged() {
    if (!IsRectEmpty(&m_headerRect))
        Repaint(m_headerRect);
    if (m_control)
        m_control->OnHeaderChanged();
}

void CalloutTab::SetContentRect(const RECT& rect) {
    m_contentRect = {rect.left, rect.top, std::max(rect.right, rect.left + GetMinimumSize().cx),
                     std::max(rect.bottom, rect.top + GetMinimumSize().cy)};
}

SIZE CalloutTab::MeasureTab(bool force) {
    if (!force && m_measuredSize.cx != 0 && m_measuredSize.cy != 0)
        return m_measuredSize;
    const SIZE maximum = m_site.maximumSize;
    SIZE size = m_element.ContentSize(maximum.cx);
    if (maximum.cx != 0)
        size = {std::min(size.cx, maximum.cx), std::min(size.cy, maximum.cy)};
    return m_measuredSize = {std::max(size.cx, GetMinimumSize().cx) + GetSystemMetrics(SM_CXVSCROLL) + 1,
                             std::max(size.cy, GetMinimumSize().cy)};
}

void CalloutTab::DrawTab(HDC dc) {
    const SIZE size{Width(m_contentRect), Height(m_contentRect)};
    m_element.Refresh(false, std::exchange(m_firstPaintPending, false) ? SIZE{2 * size.cx, size.cy} : SIZE{});
    m_element.Paint(dc, m_contentRect.left, m_contentRect.top, size.cx, size.cy);
}

bool CalloutTab::PrintTab(HDC dc, const RECT& page, int pageWidth) {
    HTMLitePrinter printer;
    if (!printer.LoadElementHtml(&m_element) || !printer.BeginPages(dc, pageWidth))
        return false;
    printer.PrintPageRect(page);
    const bool advanced = printer.NextPage(dc, true);
    printer.ResetPages();
    return advanced;
}

bool CalloutTab::GetToolTipAt(POINT point, ToolTipInfo& tip) {
    using Finder = HtmlAttribFinder;
    if (!PtInRect(&m_contentRect, point))
        return false;
    const Finder found(&m_element, {point.x - m_contentRect.left, point.y - m_contentRect.top},
                       Finder::kTooltipCaption | Finder::kTooltipDescription | Finder::kTooltipIcon);
    tip.title = found.Get(Finder::kTooltipCaption);
    tip.text = found.Get(Finder::kTooltipDescription);
    if (const std::wstring icon = found.Get(Finder::kTooltipIcon); !icon.empty())
        tip.image = FetchImage(m_element.GetImages().get(), icon);
    if (tip.title.empty() && tip.text.empty())
        return false;
    tip.area = m_contentRect;
    return true;
}

bool CalloutTab::ProcessTabMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SETCURSOR && !PtInRect(&m_contentRect, ToClient(PointFromLParam(GetMessagePos()))))
        return false;
    if (IsWheelOrSwipe(message)) {
        const POINT point = ToClient(PointFromLParam(lParam));
        lParam = MAKELPARAM(point.x, point.y);
    }
    const bool held = TrackPress(message, PointFromLParam(lParam));
    return m_element.HandleMouseMessage(m_contentRect, message, wParam, lParam) || held;
}

/// True for a message that belongs to a press on the page.
bool CalloutTab::TrackPress(UINT message, POINT point) {
    if (message == WM_LBUTTONDOWN && PtInRect(&m_contentRect, point)) {
        SetPressed(true);
        return true;
    }
    if (message == WM_LBUTTONUP && m_pressed) {
        SetPressed(false);
        return true;
    }
    return message == WM_MOUSEMOVE && m_pressed;
}

void CalloutTab::SetPressed(bool pressed) {
    if (m_control && std::exchange(m_pressed, pressed) != pressed)
        m_control->OnPagePressed(pressed);
}

void CalloutTab::CancelPress() {
    // A release beside the page.
    if (m_pressed)
        ProcessTabMessage(WM_LBUTTONUP, 0, MAKELPARAM(m_contentRect.left - 1, m_contentRect.top - 1));
}

POINT CalloutTab::ToClient(POINT screenPoint) const {
    if (m_site.window)
        ScreenToClient(m_site.window, &screenPoint);
    return screenPoint;
}

void CalloutTab::NotifyObserver() {
    if (m_observer)
        m_observer->OnActiveTabRemoved();
}

void CalloutTab::OnLink(const std::wstring& url) {
    if (m_linkHandler)
        m_linkHandler->OnLink(url);
}

void CalloutTab::ReportClick(IMouseClickHandler::Button button, POINT point) {
    if (m_eventSink)
        m_eventSink->OnMouseClick(button, m_element.FindElementAtPoint(point.x, point.y));
}

void CalloutTab::OnInvalidate(const RECT& area) {
    if (area.left == 0 || area.top == 0 || area.right == 0 || area.bottom == 0)
        return Repaint(m_contentRect);
    RECT moved = area;
    OffsetRect(&moved, m_contentRect.left, m_contentRect.top);
    Repaint(moved);
}

void CalloutTab::Repaint(const RECT& area) const {
    if (!m_detached)
        m_site.host->InvalidateArea(area, false);
}

} // namespace jqMap
