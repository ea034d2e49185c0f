#include "map/view/JQMapViewImpl.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/view/FlightAnimation.h"
#include "map/view/ILrdNotification.h"
#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/balloons/BalloonPlacedEngine.h"
#include "map/view/tools/IJQTool.h"
#include "platform/objects/IncomingCalls.h"
#include "platform/sync/Clock.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

constexpr std::size_t kHistoryLength = 20;
constexpr DWORD kFlightFrameTime = 70;
/// A flight whose frames have lasted longer by that shows single pictures, and only holds up the user.
constexpr DWORD kLongestDelay = 2 * kFlightFrameTime;

/// Stops the project's drawing when a frame's time is over, which the next press or call ends.
class TimeProcceder final : public INotifyDrawing {
public:
    explicit TimeProcceder(DWORD milliseconds) : m_start(GetTickCount()), m_duration(milliseconds) {}

    bool ShouldStop() override { return GetTimeLeft() == 0; }

    /// How long the time has been over.
    DWORD GetDelay() const {
        const DWORD passed = GetTickCount() - m_start;
        return passed - std::min(passed, m_duration);
    }

    void WaitForEnd() {
        if (const DWORD left = GetTimeLeft())
            Rest(left);
    }

private:
    DWORD GetTimeLeft() const {
        return IsAnybodyWaiting() ? 0 : m_duration - std::min(GetTickCount() - m_start, m_duration);
    }

    DWORD m_start;
    DWORD m_duration;
};

/// Keeps the balloons in flight for a while.
class BalloonFlight {
public:
    BalloonFlight(IFlyingBalloonEngine& engine, const GeoRect& target) : m_engine(engine) {
        engine.StartFlight(target);
    }
    BalloonFlight(const BalloonFlight&) = delete;
    BalloonFlight& operator=(const BalloonFlight&) = delete;
    ~BalloonFlight() { m_engine.EndFlight(); }

private:
    IFlyingBalloonEngine& m_engine;
};

void Push(std::deque<GeoRect>& history, const GeoRect& extent) {
    history.push_front(extent);
    if (history.size() > kHistoryLength)
        history.pop_back();
}

GeoRect WithMargin(const GeoRect& rect, int percent) {
    const tagGeoPoint margin{ToCoordinate(rect.SpanX() * percent / 100.0),
                             ToCoordinate(rect.SpanY() * percent / 100.0)};
    return {PointSub(rect.GetMin(), margin), PointAdd(rect.GetMax(), margin)};
}

/// Of the greatest mark that stands on an object.
constexpr SIZE kMarkSize{24, 32};

/// What the objects of a place take with their marks.
RECT WithMarks(const RECT& place) {
    return {place.left - kMarkSize.cx / 2, place.top - kMarkSize.cy, place.right + kMarkSize.cx / 2, place.bottom};
}

/// Where objects may lie so that their marks stay within the area.
RECT WithoutMarks(const RECT& area) {
    return {area.left + kMarkSize.cx / 2, area.top + kMarkSize.cy, area.right - kMarkSize.cx / 2, area.bottom};
}

bool IsWithinAPixel(POINT a, POINT b) {
    return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1;
}

std::optional<POINT> PanStepOf(UINT key) {
    switch (key) {
    case VK_LEFT:
    case VK_NUMPAD4:
    case 'A': return POINT{-kPanStep, 0};
    case VK_RIGHT:
    case VK_NUMPAD6:
    case 'D': return POINT{kPanStep, 0};
    case VK_UP:
    case VK_NUMPAD8:
    case 'W': return POINT{0, -kPanStep};
    case VK_DOWN:
    case VK_NUMPAD2:
    case 'X': return POINT{0, kPanStep};
    default: return std::nullopt;
    }
}

} // namespace

void JQMapViewImpl::SetExtent(const std::optional<GeoRect>& rect, ExtentChange how) {
    if (!HasDevices())
        return;
    const GeoRect target = rect.value_or(GetProject()->GetExtent());
    if (target.IsEmpty())
        return;
    if (how.remember && !(m_journey && m_journey->target))
        RememberExtent(GetExtent());
    const bool flies = how.animate && GetProject()->GetParam(kParamAnimatedNavigation) && IsWindowVisible(GetWindow());
    if (m_journey) {
        m_journey->target = target;
        m_journey->flies = flies;
        SetExtentRect(target);
    } else {
        GoTo(target, flies);
    }
    if (how.notify)
        NotifyExtentChanged();
}

void JQMapViewImpl::GoTo(const GeoRect& target, bool flies) {
    constexpr DWORD kLongestStandstill = 300;
    const unsigned goal = ++m_lastGoal;
    const bool arrived = !flies || IsDrawing() || FlyTo(target);
    if (goal != m_lastGoal)
        return;
    SetExtentRect(target);
    // Many calls in a row must neither wait for each other's pictures nor keep the user from seeing any.
    const DWORD now = GetTickCount();
    if (arrived && (!Platform::AreCallsWaiting() || now - m_lastShown > kLongestStandstill)) {
        ShowMovedMap();
        m_lastShown = GetTickCount();
        return;
    }
    Invalidate();
}

void JQMapViewImpl::BeginJourney() {
    m_journey = Journey{.departure = GetExtent()};
}

void JQMapViewImpl::EndJourney() {
    const auto journey = std::exchange(m_journey, std::nullopt);
    if (!journey || !journey->target || !HasDevices())
        return;
    SetExtentRect(journey->departure);
    GoTo(*journey->target, journey->flies);
}

void JQMapViewImpl::NotifyExtentChanged() {
    if (m_sink)
        m_sink->OnExtentChanged(GetExtent());
}

void JQMapViewImpl::ShiftBy(int dx, int dy, bool notify) {
    if (!HasDevices())
        return;
    const GeoRect visible = GetExtent();
    const tagGeoPoint shift{dx, dy};
    const GeoRect shifted = KeptOnMap(*this, {PointAdd(visible.GetMin(), shift), PointAdd(visible.GetMax(), shift)});
    if (!shifted.IsEqual(visible))
        SetExtent(shifted, {.notify = notify, .remember = false, .animate = false});
}

// Flights

bool JQMapViewImpl::FlyTo(const GeoRect& target) {
    // A flight holds the thread: what has led to it is to be seen before. The map itself comes with the first frame.
    ValidateRect(GetWindow(), nullptr);
    UpdateWindow(GetAncestor(GetWindow(), GA_ROOT));

    const unsigned goal = m_lastGoal;
    const FlightAnimation flight(*this, target);
    const ScopedFastDrawing fast(*GetProject());
    const BalloonFlight balloons = [&] {
        const Drawing drawing(*this); // since plug-ins are asked for their points at the target
        return BalloonFlight(*m_balloons, target);
    }();
    DWORD delay = 0;
    for (int number = 0; number < flight.GetFrameCount() && delay <= kLongestDelay; ++number) {
        if (IsAnybodyWaiting() || goal != m_lastGoal)
            return false;
        const FlightAnimation::Frame frame = flight.GetFrame(number);
        const GeoRect rect = GetRectForScale(frame.centre, frame.scale);
        m_balloons->SetFlightStep(frame.progress);
        delay += DrawFlightFrame(rect, kFlightFrameTime);
    }
    return true;
}

DWORD JQMapViewImpl::DrawFlightFrame(const GeoRect& rect, DWORD milliseconds) {
    if (!HasDevices())
        return 0;
    SetExtentRect(rect);
    TimeProcceder time(milliseconds);
    {
        const Drawing drawing(*this);
        DrawIntoCache(&time);
    }
    const DWORD delay = time.GetDelay();
    time.WaitForEnd();
    RedrawWindow(GetWindow(), nullptr, nullptr,
                 RDW_UPDATENOW | RDW_ALLCHILDREN | RDW_NOERASE | RDW_INTERNALPAINT | RDW_INVALIDATE);
    return delay;
}

// History

void JQMapViewImpl::RememberExtent(const GeoRect& extent) {
    Push(m_backHistory, extent);
}

void JQMapViewImpl::NavigateHistory(bool back) {
    auto& history = back ? m_backHistory : m_forwardHistory;
    if (history.empty() || !HasDevices())
        return;
    const GeoRect target = history.front();
    history.pop_front();
    Push(back ? m_forwardHistory : m_backHistory, GetExtent());
    SetExtent(target, {.remember = false});
}

// The selection

GeoRect JQMapViewImpl::GetSelectionBounds(ZoomTarget target) const {
    GeoRect bounds;
    if (const GeoObject* identified = GetIdentifiedObject(); identified && target != ZoomTarget::Selected)
        bounds = identified->GetBounds();
    if (target != ZoomTarget::Identified)
        GetProject()->GetSelectionSet().GetBounds(bounds);
    return bounds;
}

void JQMapViewImpl::ZoomToSelection(ZoomTarget target, int scale, int threshold, int marginPercent, bool moveCursor) {
    const GeoRect objects = HasDevices() ? GetSelectionBounds(target) : GeoRect();
    if (objects.IsEmpty())
        return;
    const GeoRect places = WithMargin(objects, marginPercent);
    const GeoRect bounds = FitExtent(ExtentToFill(*this, WithoutMarks(m_controlsRect), places));
    const tagGeoPoint centre = CentreOf(bounds);
    const GeoRect nearer = ClampRect(GetRectForScale(centre, scale));
    const bool tooFar = threshold != 0 && GetCurrentScale() > threshold;
    if (tooFar && nearer.SpanX() >= bounds.SpanX() && nearer.SpanY() >= bounds.SpanY())
        FlashObject(centre, scale);
    else if (!IsClear(WithMarks(MapRectToDevice(*TransformOf(*this), places))))
        ShowWhole(bounds);
    if (moveCursor && HasDevices())
        MoveCursorTo(centre);
}

bool JQMapViewImpl::IsClear(const RECT& place) const {
    const RECT window = GetDeviceRect();
    RECT common;
    return Joined(window, place) == window &&
           std::ranges::none_of(m_panels, [&](const RECT& panel) { return IntersectRect(&common, &panel, &place); });
}

GeoRect ExtentToFill(const IJQMapView& view, const RECT& part, const GeoRect& rect) {
    if (IsRectEmpty(&part))
        return rect;
    const GeoRect window = view.GetExtent(), filled = DeviceRectToMap(*TransformOf(view), part);
    const double growth = std::max(double(rect.SpanX()) / filled.SpanX(), double(rect.SpanY()) / filled.SpanY());
    const tagGeoPoint middle = CentreOf(filled);
    return {PointAdd(CentreOf(rect), PointScale(PointSub(window.GetMin(), middle), growth)),
            PointAdd(CentreOf(rect), PointScale(PointSub(window.GetMax(), middle), growth))};
}

void JQMapViewImpl::MoveCursorTo(tagGeoPoint point) {
    POINT place = MapToDevice(*TransformOf(*this), point);
    CheckEdges(place);
    ClientToScreen(GetWindow(), &place);
    SetCursorPos(place.x, place.y);
    ShowToolCursor(0);
}

// Wheel and keys

bool JQMapViewImpl::OnMouseWheel(int delta, POINT point) {
    ScreenToClient(GetWindow(), &point);
    if (const RECT client = GetClientArea(); !HasDevices() || !PtInRect(&client, point))
        return false;
    if (GetProject()->GetParam(kParamInvertWheel))
        delta = -delta;
    m_wheel.delta = std::int64_t{delta} * m_wheel.delta > 0 ? m_wheel.delta + delta : delta;
    m_wheel.point = point;
    SendMessageW(GetWindow(), kWheelStepMessage, m_wheel.delta, 0);
    return true;
}

void JQMapViewImpl::OnWheelStep() {
    const int delta = std::exchange(m_wheel.delta, 0);
    if (delta == 0 || !HasDevices() || !ZoomWheelStep(delta > 0, std::abs(delta) > WHEEL_DELTA))
        return;
    m_wheel.delta = delta > 0 ? delta - WHEEL_DELTA : delta + WHEEL_DELTA;
    PostMessageW(GetWindow(), kWheelStepMessage, m_wheel.delta, 0);
}

bool JQMapViewImpl::ZoomWheelStep(bool out, bool more) {
    constexpr double kOutwards = 5.0 / 3, kInwards = 0.6;
    const IJQDeviceTransformation& transform = *TransformOf(*this);
    const int current = std::max(GetCurrentScale(), 1);
    const int wanted = ToCoordinate(current * (out ? kOutwards : kInwards));
    const int scale = std::max(wanted, GetMinScale());
    const bool continues = more && wanted == scale && scale <= GetMaxScale();

    const tagGeoPoint underPointer = DeviceToMap(transform, m_wheel.point);
    if (!m_pivot || !IsWithinAPixel(m_pivot->pixel, m_wheel.point) || !m_pivot->shown.IsEqual(GetExtent()))
        m_pivot = {m_wheel.point, underPointer, {}};
    const tagGeoPoint toCentre = PointSub(CentreOf(DeviceRectToMap(transform, GetDeviceRect())), underPointer);
    const tagGeoPoint centre = PointAdd(m_pivot->place, PointScale(toCentre, double(scale) / current));

    const ScopedFastDrawing fast(*GetProject(), continues);
    SetExtent(ShiftedInto(GetRectForScale(centre, scale), GetRoomForWheel()), {.notify = !continues, .animate = false});
    m_pivot->shown = GetExtent();
    return continues;
}

// The view of the whole map shows emptiness beside it. The wheel may show any part of that view, or a place near the
// map's edge could not stay under the pointer; but from the emptiness itself it leads to the map.
GeoRect JQMapViewImpl::GetRoomForWheel() const {
    const GeoRect map = GetProject()->GetExtent();
    return map.ContainsPoint(m_pivot->place) ? FitExtent(map) : map;
}

bool JQMapViewImpl::OnNavigationKey(UINT key) {
    const int scale = GetCurrentScale();
    if (key == VK_ADD || key == VK_OEM_PLUS || key == '+') {
        if (scale > GetMinScale())
            ZoomAboutCentre(scale / 2);
        return true;
    }
    if (key == VK_SUBTRACT || key == VK_OEM_MINUS || key == '-') {
        if (scale < GetMaxScale())
            ZoomAboutCentre(ToCoordinate(scale * 2.0));
        return true;
    }
    const std::optional<POINT> step = PanStepOf(key);
    if (const auto panned = step ? PannedExtent(*this, *step) : std::nullopt)
        SetExtent(panned, {.animate = false});
    return step.has_value();
}

void JQMapViewImpl::ZoomAboutCentre(int scale) {
    const GeoRect rect = KeptOnMap(*this, GetRectForScale(CentreOf(GetExtent()), scale));
    if (!rect.IsEqual(GetExtent()))
        SetExtent(rect, {.animate = false});
}

} // namespace jqMap
