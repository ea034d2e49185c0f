#include "map/ui/panels/SliderEmbedded.h"

#include "core/Exceptions.h"
#include "core/text/StringResource.h"
#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "platform/ribbon/CXTPImageManager.h"
#include "platform/windows/WindowParts.h"
#include "strings/MapPanelText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

/// The number of the tooltip's picture too.
constexpr UINT kSliderId = 344;
constexpr UINT kPlusId = 32817;
constexpr UINT kMinusId = 32818;
constexpr UINT kPlusPicture = 289;
constexpr UINT kMinusPicture = 290;

/// Posted to the map's window, from where it comes back through the panel.
constexpr UINT kApplyAndRedraw = 2997;

constexpr int kSidePadding = 5;
constexpr int kDragReach = 100;

// As the paint manager numbers them.
constexpr int kThumbAtRest = 0;
constexpr int kThumbHot = 1;
constexpr int kThumbPressed = 2;

CXTPImagePtr LoadButtonIcon(CXTPImageManager& icons, UINT id, UINT picture) {
    if (!icons.SetIcon(id, nullptr, picture))
        throw Tesvil::exception("the zoom slider's picture is missing");
    return icons.GetSmallestIcon(id);
}

RECT Below(const RECT& above, SIZE size) {
    return {above.left, above.bottom, above.left + size.cx, above.bottom + size.cy};
}

} // namespace

SliderEmbedded::SliderEmbedded(VeskMessageLoopImitation& loop, CXTPImageManager& icons, jqMap::IJQMapView& view,
                               IEmbeddedCallback& panel)
    : m_view(view), m_panel(panel), m_plusIcon(LoadButtonIcon(icons, kPlusId, kPlusPicture)),
      m_minusIcon(LoadButtonIcon(icons, kMinusId, kMinusPicture)), m_idle(loop, this) {
    icons.SetIcon(kSliderId, nullptr, kSliderId);
}

// Geometry

SliderEmbedded::Places SliderEmbedded::Arrange() const {
    const POINT corner = m_corner.value_or(POINT{});
    Places places;
    places.plus = Below({.left = corner.x + kSidePadding, .bottom = corner.y}, m_plusIcon->GetSize());
    places.body = Below(places.plus, GetVeskPaintManager().GetSliderBodySize(m_expanded));
    places.minus = Below(places.body, m_minusIcon->GetSize());

    const LONG right = std::max({places.plus.right, places.body.right, places.minus.right});
    places.whole = {corner.x, corner.y, right + kSidePadding, places.minus.bottom};
    return places;
}

SIZE SliderEmbedded::GetSize() const {
    const RECT whole = Arrange().whole;
    return {Width(whole), Height(whole)};
}

SliderScale SliderEmbedded::GetScale() const {
    const VeskPaintManager& look = GetVeskPaintManager();
    return {.mark = look.GetSliderZoneMark() - look.GetSliderTrackStart(),
            .length = look.GetSliderTrackEnd() - look.GetSliderTrackStart(),
            .maxScale = m_view.GetMaxScale()};
}

int SliderEmbedded::GetThumbCentre() const {
    return Arrange().body.top + GetVeskPaintManager().GetSliderTrackStart() + m_position;
}

int SliderEmbedded::PositionAt(POINT point) const {
    return std::clamp<int>(m_position + point.y - GetThumbCentre(), 0, GetScale().length);
}

SliderEmbedded::Part SliderEmbedded::PartAt(POINT point) const {
    const Places places = Arrange();
    if (PtInRect(&places.plus, point))
        return Part::Plus;
    if (PtInRect(&places.minus, point))
        return Part::Minus;
    return GetVeskPaintManager().HitSliderThumb(places.body.left, GetThumbCentre(), point) ? Part::Thumb : Part::None;
}

bool SliderEmbedded::IsOnTrack(POINT point) const {
    const VeskPaintManager& look = GetVeskPaintManager();
    const RECT body = Arrange().body;
    const RECT track = look.GetSliderTrackRect(m_expanded, {body.left, body.top + look.GetSliderTrackStart(),
                                                            body.right, body.top + look.GetSliderTrackEnd() + 1});
    return PtInRect(&track, point);
}

bool SliderEmbedded::IsInDragZone(POINT point) const {
    const RECT zone = jqMap::Grown(Arrange().whole, kDragReach);
    return point.x >= 0 && point.y >= 0 && PtInRect(&zone, point);
}

// What it shows

void SliderEmbedded::Draw(HDC dc) {
    if (!m_corner)
        return;

    // A flight paints without idle turns.
    UpdateState();

    const Places places = Arrange();
    const int thumb = m_hot != Part::Thumb ? kThumbAtRest : m_pressed == Part::Thumb ? kThumbPressed : kThumbHot;
    DrawButton(dc, Part::Plus, places.plus, *m_plusIcon);
    GetVeskPaintManager().DrawSlider(dc, places.body, places.body.left, GetThumbCentre(), m_expanded, thumb);
    DrawButton(dc, Part::Minus, places.minus, *m_minusIcon);
}

void SliderEmbedded::DrawButton(HDC dc, Part button, const RECT& rect, const CXTPImage& icon) const {
    const UINT state =
        kFaceEnabled | (m_hot == button ? kFaceHighlighted : 0) | (m_pressed == button ? kFacePressed : 0);
    GetVeskPaintManager().DrawEmbeddedButton(dc, rect, state, &icon);
}

void SliderEmbedded::UpdateState() {
    if (m_pressed != Part::None || m_pending || !m_view.GetProject())
        return;
    const int position = GetScale().PositionOf(m_view.GetCurrentScale());
    if (position == m_position)
        return;
    m_position = m_committed.position = position;
    m_panel.Invalidate();
}

std::unique_ptr<EmbeddedToolTipInfo> SliderEmbedded::GetToolTip(POINT point) {
    const RECT whole = Arrange().whole;
    if (!PtInRect(&whole, point))
        return nullptr;
    return std::make_unique<EmbeddedToolTipInfo>(
        EmbeddedToolTipInfo{.text = LoadStringResource(MapPanelText::kSliderTip),
                            .title = LoadStringResource(MapPanelText::kSlider),
                            .identifier = kSliderId,
                            .rect = whole});
}

void SliderEmbedded::TellParts(LPARAM parts) const {
    const Places places = Arrange();
    const RECT thumb{places.plus.left, GetThumbCentre() - 1, places.plus.right, GetThumbCentre() + 1};
    PartsOf(parts).push_back({.rect = places.whole, .tag = L"Vesk.ZoomSlider", .id = kSliderId});
    PartsOf(parts).push_back({.rect = places.plus, .tag = L"Vesk.ZoomSlider.Plus", .id = kPlusId});
    PartsOf(parts).push_back({.rect = thumb, .tag = L"Vesk.ZoomSlider.Thumb"});
    PartsOf(parts).push_back({.rect = places.minus, .tag = L"Vesk.ZoomSlider.Minus", .id = kMinusId});
}

void SliderEmbedded::SetExpanded(bool expanded) {
    if (std::exchange(m_expanded, expanded) == expanded)
        return;
    if (!expanded)
        m_hot = Part::None;
    m_panel.Relayout();
}

bool SliderEmbedded::CanChangeExpansion(int x, int y, bool expand) {
    if (IsButtonHeld())
        return false;
    const RECT whole = Arrange().whole;
    const bool near = m_pressed == Part::Thumb ? IsInDragZone({x, y}) : PtInRect(&whole, {x, y}) != FALSE;
    return near == expand;
}

// The mouse

bool SliderEmbedded::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEMOVE: return OnMouseMove(PointFromLParam(lParam));
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: return OnLButtonDown(PointFromLParam(lParam));
    case WM_LBUTTONUP: return OnLButtonUp(PointFromLParam(lParam));
    case WM_CAPTURECHANGED: return OnCaptureChanged();
    case kApplyAndRedraw:
        ApplyPendingChange();
        m_panel.Invalidate();
        return false;
    case WM_GETPARTS: TellParts(lParam); return false;
    default: return false;
    }
}

bool SliderEmbedded::OnMouseMove(POINT point) {
    if (m_pressed == Part::Thumb) {
        DragThumb(point);
        return true;
    }

    const Part under = PartAt(point);
    const Part hot = IsButtonHeld() && under != m_pressed ? Part::None : under;
    if (std::exchange(m_hot, hot) != hot) {
        m_redrawRequested = true;
        if (IsButtonHeld() && hot == m_pressed)
            m_timer.Start(m_repeating);
        else
            m_timer.Stop();
    }
    return hot == Part::Plus || hot == Part::Minus;
}

void SliderEmbedded::DragThumb(POINT point) {
    const bool near = IsInDragZone(point);
    m_position = near ? PositionAt(point) : m_committed.position;
    m_hot = near ? Part::Thumb : Part::None;
    m_redrawRequested = true;
}

bool SliderEmbedded::OnLButtonDown(POINT point) {
    const Part part = IsOnTrack(point) ? Part::Thumb : PartAt(point);
    if (part == Part::None || m_pressed != Part::None)
        return false;

    m_panel.SetCapture(*this, true);
    m_hot = m_pressed = part;
    m_pending.reset();
    m_position = part == Part::Thumb ? PositionAt(point) : m_committed.position;
    m_redrawRequested = true;
    if (IsButtonHeld())
        m_timer.Start(false);
    return true;
}

bool SliderEmbedded::OnLButtonUp(POINT point) {
    if (m_pressed == Part::None)
        return false;
    m_releasePoint = point;
    m_panel.SetCapture(*this, false);
    return true;
}

bool SliderEmbedded::OnCaptureChanged() {
    if (m_pressed == Part::None)
        return false;

    const std::optional<POINT> release = std::exchange(m_releasePoint, std::nullopt);
    if (IsButtonHeld())
        EndButtonPress(release && PartAt(*release) == m_pressed);
    else if (release && IsInDragZone(*release))
        Queue({.position = m_position, .animated = true});

    m_pressed = Part::None;
    m_redrawRequested = true;
    return true;
}

void SliderEmbedded::EndButtonPress(bool releasedInside) {
    m_timer.Stop();
    m_pending.reset();
    if (std::exchange(m_repeating, false))
        Queue({.position = m_position});
    else if (releasedInside)
        Queue({.position = PositionAfter(GetVeskPaintManager().GetSliderStep())});
}

void SliderEmbedded::Repeat() {
    if (!IsButtonHeld())
        return;
    m_repeating = true;
    Queue({.position = PositionAfter(1), .repeat = true});
}

int SliderEmbedded::PositionAfter(int pixels) const {
    return m_pressed == Part::Plus ? m_position - pixels : m_position + pixels;
}

// Changes of the scale

void SliderEmbedded::Queue(Change change) {
    change.position = std::clamp(change.position, 0, GetScale().length);
    if (change.position != m_committed.position || change.repeat != m_committed.repeat)
        m_pending = change;
}

BOOL SliderEmbedded::OnIdle() {
    if (!std::exchange(m_redrawRequested, false) && !m_pending)
        return FALSE;
    if (m_pending && !m_panel.HasCapture(*this))
        ApplyPendingChange();
    else
        PostMessageW(m_view.GetWindow(), kApplyAndRedraw, 0, 0);
    return FALSE;
}

void SliderEmbedded::ApplyPendingChange() {
    jqMap::IJQMapProject* project = m_view.GetProject();
    if (!m_pending || !project)
        return;

    // It stays pending meanwhile, so that the thumb does not follow the flight.
    m_committed = *m_pending;
    m_position = m_committed.position;
    const std::shared_ptr<void> done(nullptr, [this](void*) { m_pending.reset(); });

    const SliderScale scale = GetScale();
    const jqMap::ExtentChange how{.animate = m_committed.animated};
    if (m_position == scale.length) {
        m_view.SetExtent(project->GetExtent(), how);
        return;
    }
    const jqMap::ScopedFastDrawing fast(*project, m_committed.repeat);
    m_view.FlashObject(jqMap::CentreOf(m_view.GetExtent()), scale.ScaleAt(m_position), how);
}
