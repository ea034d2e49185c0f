#include "map/view/callouts/JQCallout.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "platform/MulDiv.h"
#include "platform/windows/Windows.h"

#include <cmath>

namespace jqMap {
namespace {

constexpr wchar_t kInfoTabTitle[] = L"Инфо";

SIZE MaximumTabSize(const RECT& visible) {
    constexpr int kPercentOfHost = 50, kWidest = 330;
    return {std::min(MulDiv(Width(visible), kPercentOfHost, 100), kWidest),
            MulDiv(Height(visible), kPercentOfHost, 100)};
}

RECT RectAt(POINT corner, SIZE size) {
    return {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
}

bool Touch(const RECT& a, const RECT& b) {
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}

} // namespace

JQCallout::JQCallout() {
    m_tabs->SetOwner(this);
}

JQCallout::JQCallout(const JQCallout& other) : IJQGraphic(other), JQCalloutImpl(other), m_refreshOnDraw(true) {
    m_tabs->SetOwner(this);
}

JQCallout::~JQCallout() {
    if (m_menuOpen && m_helper)
        m_helper->CloseCalloutMenu();
    if (m_tabs->GetOwner() == this)
        m_tabs->SetOwner(nullptr);
}

// Showing and closing

void JQCallout::BeginShow(CalloutHostRef host, tagGeoPoint anchor, const std::string& name, const std::wstring& text,
                          unsigned style) {
    m_host = std::move(host);
    m_window = m_host->GetWindow();
    m_name = name;
    m_transient = style & kCalloutTransient;
    m_anchor = anchor;
    m_anchorPixel = m_host->MapToDevice(anchor);
    m_decoration = m_host->GetImage(kPictureGrip);
    m_tabs->SetSite({m_window, m_host, MaximumTabSize(m_host->GetDeviceRect())});
    m_tabs->SetContentRect(m_contentRect);
    if (!text.empty())
        m_tabs->GetTab(m_tabs->AddTab(kInfoTabTitle))->SetHtml(text);
    AddStandardButtons(style);
    m_layoutPending = true;
}

void JQCallout::AddStandardButtons(unsigned style) {
    const auto close = [](JQCallout& callout, int) { callout.Close(); };
    const auto pin = [](JQCallout& callout, int index) { callout.SetTransient(!callout.IsButtonToggled(index)); };
    if (style & kCalloutCloseButton)
        AddButton(kPictureClose, close, false, false);
    if (style & kCalloutPinButton)
        SetButtonAltImage(AddButton(kPicturePin, pin, !m_transient, true), kPicturePinned);
}

void JQCallout::Show(CalloutHostRef host, tagGeoPoint anchor, const std::string& name, const std::wstring& text,
                     unsigned style) {
    BeginShow(std::move(host), anchor, name, text, style);
    m_visible = true;
}

void JQCallout::ShowSized(CalloutHostRef host, tagGeoPoint anchor, SIZE size, const std::string& name,
                          const std::wstring& text, unsigned style) {
    Show(std::move(host), anchor, name, text, style);
    m_contentRect = RectAt({}, size);
    m_tabs->SetContentRect(m_contentRect);
}

void JQCallout::ShowAt(CalloutHostRef host, tagGeoPoint anchor, int x, int y, SIZE size, const std::string& name,
                       const std::wstring& text, unsigned style) {
    BeginShow(std::move(host), anchor, name, text, style);
    if (size.cx > 0 && size.cy > 0) {
        m_placed = true;
        SetContentRect(RectAt({m_anchorPixel.x + x, m_anchorPixel.y + y}, size));
    }
    UpdateVisibility();
}

void JQCallout::Close() {
    if (m_inButtonCallback) {
        m_closePending = true;
        return;
    }
    // A copy, since the callout's own goes with it.
    const CalloutHostRef host = m_host;
    Repaint(GetPaintedRect(), false);
    host->RemoveGraphic(*this);
}

// Layout and drawing

void JQCallout::SetDrawHelper(std::shared_ptr<ICalloutDrawHelper> helper) {
    if (m_placed)
        Repaint(GetPaintedRect(), false);
    m_helper = std::move(helper);
    if (m_window)
        Relayout();
}

void JQCallout::SetTitle(std::wstring title) {
    m_title = std::move(title);
    RelayoutWhenPlaced();
}

void JQCallout::SetPlaced(bool placed) {
    if (std::exchange(m_placed, placed) != placed)
        Repaint(GetPaintedRect(), false);
}

void JQCallout::Layout() {
    m_layoutPending = !m_helper;
    if (m_helper)
        m_helper->LayoutCallout(*this);
    UpdateVisibility();
}

void JQCallout::LayoutIfPending() {
    if (m_layoutPending)
        Layout();
}

void JQCallout::Relayout() {
    const RECT before = GetPaintedRect();
    Layout();
    if (m_placed)
        Repaint(Joined(before, GetPaintedRect()), false);
}

void JQCallout::RelayoutWhenPlaced() {
    m_layoutPending = true;
    if (m_placed)
        Relayout();
}

void JQCallout::UpdateVisibility() {
    m_visible = Touch(m_outerRect, m_host->GetDeviceRect());
}

RECT JQCallout::GetBounds() {
    return Joined(m_outerRect, Grown(RectAt(m_anchorPixel, {1, 1}), 1));
}

RECT JQCallout::GetPaintedRect() {
    return Grown(GetBounds(), m_helper ? m_helper->GetShadowExtent() : 0);
}

void JQCallout::Repaint(const RECT& area, bool now) {
    RECT shown = m_host->GetDeviceRect();
    if (IntersectRect(&shown, &shown, &area))
        m_host->InvalidateArea(shown, now);
}

void JQCallout::Draw(IJQDevice& device) {
    if (const HDC dc = DeviceContextOf(device))
        DrawOnDC(dc);
}

void JQCallout::DrawOnDC(HDC dc) {
    if (!m_window)
        return;
    if (std::exchange(m_refreshOnDraw, false))
        UpdatePosition();
    if (!m_helper || !m_placed)
        return;
    LayoutIfPending();
    if (m_visible)
        m_helper->DrawCallout(dc, *this);
}

// Place and size

void JQCallout::UpdatePosition() {
    const POINT previous = std::exchange(m_anchorPixel, m_host->MapToDevice(m_anchor));
    if (m_helper && !IsRectEmpty(&m_contentRect)) {
        OffsetRect(&m_contentRect, m_anchorPixel.x - previous.x, m_anchorPixel.y - previous.y);
        Layout();
        m_tabs->SetContentRect(m_contentRect);
    }
    UpdateVisibility();
}

RECT JQCallout::GetContentRect() const {
    return IsRectEmpty(&m_contentRect) ? RectAt({}, MeasurePage()) : m_contentRect;
}

void JQCallout::SetContentRect(const RECT& rect) {
    m_contentRect = rect;
    Relayout();
    m_tabs->SetContentRect(rect);
}

POINT JQCallout::LimitDrag(POINT move) const {
    RECT client{};
    GetClientRect(m_window, &client);
    const std::int64_t reach = std::min(Width(client), Height(client)) / 2;
    const POINT centre = CentreOf(m_outerRect);
    const POINT wanted{centre.x + move.x - m_anchorPixel.x, centre.y + move.y - m_anchorPixel.y};
    const auto distance = static_cast<std::int64_t>(std::hypot(wanted.x, wanted.y));
    if (distance <= reach)
        return move;
    return {static_cast<LONG>(wanted.x * reach / distance) - centre.x + m_anchorPixel.x,
            static_cast<LONG>(wanted.y * reach / distance) - centre.y + m_anchorPixel.y};
}

POINT JQCallout::MoveBy(int dx, int dy, bool redraw) {
    const POINT move = m_dragMode == DragMode::Moving ? LimitDrag({dx, dy}) : POINT{dx, dy};
    const RECT before = GetPaintedRect();
    for (RECT* rect : {&m_contentRect, &m_outerRect, &m_gripRect, &m_menuButtonRect})
        *rect = Moved(*rect, move.x, move.y);
    for (CalloutButton& button : m_buttons)
        button.rect = Moved(button.rect, move.x, move.y);
    m_tabs->OffsetStrip(move.x, move.y);
    m_tabs->SetContentRect(m_contentRect);
    UpdateVisibility();
    if (redraw)
        Repaint(Joined(before, GetPaintedRect()), true);
    return move;
}

bool JQCallout::ResizeTo(int x, int y) {
    const SIZE wanted{x + m_grabOffset.x - m_gripRect.right + Width(m_contentRect),
                      y + m_grabOffset.y - m_gripRect.bottom + Height(m_contentRect)};
    const SIZE least = m_tabs->GetMinimumSize();
    if (wanted.cx < least.cx && wanted.cy < least.cy)
        return false;
    // An empty rectangle would mean that the callout has no size of its own.
    const SIZE size{std::max({wanted.cx, least.cx, 1}), std::max({wanted.cy, least.cy, 1})};
    SetContentRect(RectAt({m_contentRect.left, m_contentRect.top}, size));
    return true;
}

SIZE JQCallout::MeasurePage() const {
    return m_tabs->MeasureActiveTab(m_helper ? m_helper->GetWantedPageWidth(*this) : 0);
}

void JQCallout::FitToActiveTab() {
    SetContentRect(RectAt({m_contentRect.left, m_contentRect.top}, MeasurePage()));
    if (m_helper && m_placed)
        m_helper->OnCalloutFitted(*this);
}

tagGeoPoint JQCallout::GetCentreMapPoint() const {
    return m_host->DeviceToMap(CentreOf(m_outerRect));
}

bool JQCallout::ContainsMapPoint(tagGeoPoint point) const {
    if (const auto* transform = GetView() ? TransformOf(*GetView()) : nullptr)
        return DeviceRectToMap(*transform, m_outerRect).ContainsPoint(point);
    throw tstd::umsgexception(m_host.IsAlternative() ? L"Not implemented" : CalloutHostRef::kMissing);
}

// Tabs

int JQCallout::AddTab(const std::wstring& title) {
    const int id = m_tabs->AddTab(title);
    RelayoutWhenPlaced();
    return id;
}

int JQCallout::InsertTab(int after, const std::wstring& title) {
    const int id = m_tabs->InsertTab(after, title);
    if (id != 0)
        RelayoutWhenPlaced();
    return id;
}

bool JQCallout::RemoveTab(int id) {
    // The tab's observer may close the callout.
    const auto lifetime = GetLifetime();
    if (!std::shared_ptr(m_tabs)->RemoveTab(id))
        return false;
    if (!lifetime.expired())
        RelayoutWhenPlaced();
    return true;
}

bool JQCallout::ActivateTab(int id) {
    if (!m_tabs->ActivateTab(id))
        return false;
    if (!IsRectEmpty(&m_contentRect)) {
        if (m_host->GetOptionFlag() && !m_resizedByUser)
            FitToActiveTab();
        else
            m_tabs->GetTab(id)->ScrollToTop();
    }
    RelayoutWhenPlaced();
    return true;
}

int JQCallout::GetActiveTab() const {
    return m_tabs->GetActiveTab();
}

int JQCallout::GetTabCount() const {
    return m_tabs->GetTabCount();
}

int JQCallout::GetFirstTab() {
    return m_tabs->GetFirstTab();
}

int JQCallout::GetNextTab(int id) {
    return m_tabs->GetNextTab(id);
}

void JQCallout::EndTabIteration() {
    m_tabs->EndTabIteration();
}

std::shared_ptr<ICalloutHTMLTab> JQCallout::GetTab(int id) const {
    return m_tabs->GetTab(id);
}

// Buttons

int JQCallout::AddButton(std::shared_ptr<JQRaster> image, CalloutButton::Callback callback, bool toggled, bool toggle) {
    if (!image)
        return kNoButton;
    m_buttons.push_back({std::move(image), nullptr, std::move(callback), toggle, toggled});
    RelayoutWhenPlaced();
    return GetButtonCount() - 1;
}

int JQCallout::AddButton(WORD image, CalloutButton::Callback callback, bool toggled, bool toggle) {
    return AddButton(m_host->GetImage(image), std::move(callback), toggled, toggle);
}

void JQCallout::SetButtonAltImage(int index, std::shared_ptr<JQRaster> image) {
    if (HasButton(index))
        m_buttons[index].toggledImage = std::move(image);
}

void JQCallout::SetButtonState(int index, bool toggled) {
    if (!HasButton(index))
        return;
    m_buttons[index].toggled = toggled;
    Repaint(m_buttons[index].rect, true);
}

unsigned JQCallout::GetButtonState(int index) const {
    const bool hot = HasButton(index) && index == m_hotButton;
    return (IsButtonToggled(index) ? kButtonToggled : 0u) | (hot ? kButtonHot : 0u) |
           (hot && m_hotButtonPressed ? kButtonPressed : 0u);
}

void JQCallout::ClickButton(int index) {
    if (!HasButton(index))
        return;
    if (m_buttons[index].toggle)
        SetButtonState(index, !IsButtonToggled(index));
    // A copy: the callback may add buttons, or have the host delete the callout.
    const CalloutButton::Callback callback = m_buttons[index].callback;
    if (!callback)
        return;
    const auto lifetime = GetLifetime();
    const bool nested = std::exchange(m_inButtonCallback, true);
    try {
        callback(*this, index);
    } catch (...) {
        if (!lifetime.expired())
            m_inButtonCallback = nested;
        throw;
    }
    if (lifetime.expired())
        return;
    m_inButtonCallback = nested;
    if (std::exchange(m_closePending, false))
        Close();
}

void JQCallout::SetMenuOpen(bool open) {
    m_menuOpen = open;
    if (!open)
        m_menuButtonState &= ~kButtonHot;
    Repaint(m_menuButtonRect, false);
}

} // namespace jqMap
