#include "map/view/tools/MapDrag.h"

#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/CaptureLoop.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

constexpr UINT kTickPeriod = 50;

enum class DragEnd { Released, ReleasedUnseen, Cancelled };

/// One way to show a drag. Offsets are the pixels by which the window has moved over the map since the press.
class Panner {
public:
    virtual ~Panner() = default;

    virtual void OnMove(POINT offset) = 0;
    virtual void OnTick() = 0;
    virtual void Finish(DragEnd end) = 0;
};

class BitmapPanner final : public Panner {
public:
    explicit BitmapPanner(IJQMapView& view) : m_view(view) {}

    void OnMove(POINT offset) override {
        if (std::exchange(m_offset, offset) == offset)
            return;
        const HDC dc = GetDC(m_view.GetWindow());
        m_view.Scroll(dc, offset.x, offset.y);
        ReleaseDC(m_view.GetWindow(), dc);
    }

    void OnTick() override {}

    void Finish(DragEnd end) override {
        if (const auto panned = end == DragEnd::Released ? PannedExtent(m_view, m_offset) : std::nullopt)
            m_view.SetExtent(panned, {.animate = false});
        else
            m_view.Invalidate();
    }

private:
    IJQMapView& m_view;
    POINT m_offset{};
};

class LivePanner final : public Panner {
public:
    explicit LivePanner(IJQMapView& view) : m_view(view), m_start(view.GetExtent()) {}

    void OnMove(POINT offset) override { m_latest = offset; }

    void OnTick() override {
        if (m_latest != m_applied)
            CatchUp();
        else if (++m_ticksAtRest == kRestingTicks)
            Rest();
    }

    /// The last step is drawn once, in full quality.
    void Finish(DragEnd end) override {
        const POINT rest{m_latest.x - m_applied.x, m_latest.y - m_applied.y};
        const auto extent = end == DragEnd::Cancelled ? std::nullopt : PannedExtent(m_view, rest);
        if (m_moved || extent)
            m_view.RememberExtent(m_start);
        if (m_drawnFast || extent)
            m_view.SetExtent(extent.value_or(m_view.GetExtent()), {.remember = false, .animate = false});
    }

private:
    void CatchUp() {
        const GeoRect before = m_view.GetExtent();
        PanByPixels(m_view, {m_latest.x - m_applied.x, m_latest.y - m_applied.y});
        m_applied = m_latest;
        m_ticksAtRest = 0;
        if (!m_view.GetExtent().IsEqual(before))
            m_moved = m_drawnFast = true;
    }

    /// Draws the map in full quality and tells the sink where it is.
    void Rest() {
        if (std::exchange(m_drawnFast, false))
            m_view.SetExtent(m_view.GetExtent(), {.remember = false, .animate = false});
    }

    /// Together 200 ms, so that no slow drag is held up by fine pictures.
    static constexpr int kRestingTicks = 4;

    IJQMapView& m_view;
    GeoRect m_start;
    POINT m_latest{};
    POINT m_applied{};
    int m_ticksAtRest = 0;
    bool m_moved = false;
    bool m_drawnFast = false;
};

/// The view's timer runs only while this lives, so that a map at rest wakes nobody.
class ScopedTicks {
public:
    explicit ScopedTicks(HWND window) : m_window(window) { SetTimer(window, kViewTimer, kTickPeriod, nullptr); }
    ~ScopedTicks() { KillTimer(m_window, kViewTimer); }
    ScopedTicks(const ScopedTicks&) = delete;
    ScopedTicks& operator=(const ScopedTicks&) = delete;

private:
    HWND m_window;
};

bool IsRelease(UINT message) {
    return message == WM_LBUTTONUP || message == WM_RBUTTONUP || message == WM_MBUTTONUP;
}

DragEnd Track(HWND window, Panner& panner, POINT from, POINT to, std::optional<POINT> step) {
    const auto follow = [&](POINT pointer) {
        if (!step)
            panner.OnMove({from.x - pointer.x, from.y - pointer.y});
    };
    CaptureLoop loop(window);
    const ScopedTicks timer(window);
    follow(to);
    panner.OnTick(); // or the map would seem stuck until the timer's first
    int ticks = 0;
    for (MSG message; loop.Next(message);) {
        if (IsEscape(message) || message.message == WM_RBUTTONDOWN)
            return DragEnd::Cancelled;
        if (IsRelease(message.message)) {
            follow(PointFromLParam(message.lParam));
            return DragEnd::Released;
        }
        if (message.message == WM_MOUSEMOVE) {
            if (!IsButtonHeld(message.wParam))
                break;
            follow(PointFromLParam(message.lParam));
        } else if (message.message == WM_TIMER && message.hwnd == window && message.wParam == kViewTimer) {
            if (++ticks; step)
                panner.OnMove({step->x * ticks, step->y * ticks});
            panner.OnTick();
        } else {
            DispatchMessageW(&message);
        }
    }
    return DragEnd::ReleasedUnseen;
}

std::unique_ptr<Panner> CreatePanner(IJQMapView& view) {
    if (view.GetProject()->GetParam(kParamBitmapPanning))
        return std::make_unique<BitmapPanner>(view);
    return std::make_unique<LivePanner>(view);
}

} // namespace

bool DragMap(IJQMapView& view, POINT from, POINT to, std::optional<POINT> step) {
    if (!TransformOf(view) || GetCapture())
        return false;
    const auto panner = CreatePanner(view);
    const DragEnd end = Track(view.GetWindow(), *panner, from, to, step);
    panner->Finish(end);
    return end != DragEnd::Cancelled;
}

void PanByPixels(IJQMapView& view, POINT pixels) {
    if (!PannedExtent(view, pixels))
        return;
    const tagGeoPoint shift = PointSub(ShiftedExtent(view, pixels).GetMin(), view.GetExtent().GetMin());
    const ScopedFastDrawing fast(*view.GetProject());
    view.ShiftBy(shift.x, shift.y, false);
}

} // namespace jqMap
