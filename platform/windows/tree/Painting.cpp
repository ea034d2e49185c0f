#include "platform/windows/tree/Painting.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/raster/Geometry.h"
#include "platform/system/Errors.h"
#include "platform/system/FreeWith.h"
#include "platform/windows/display/FrontBuffer.h"

using namespace Platform;

namespace {

/// A device context that is out.
struct OpenContext {
    HDC dc;
    HWND window;
    std::optional<Region> updateArea; ///< Of BeginPaint, in client coordinates.
    bool wholeWindow = false;
};

/// Where a context draws.
struct Target {
    std::shared_ptr<Surface> surface;
    POINT origin{};
    Region area;
};

/// Guarded by the scheduler's lock.
std::vector<OpenContext>& OpenContexts() {
    static auto& contexts = *new std::vector<OpenContext>;
    return contexts;
}

/// Null unless the window belongs to the calling thread.
Window* OwnWindow(HWND handle) {
    Window* window = LookUp(handle);
    return window && window->queue == &CurrentQueue() ? window : nullptr;
}

/// Where a unit is no whole number of pixels, what lies in a rectangle may reach into the pixels around it.
RECT WithRim(RECT rect) {
    const double unit = ScreenFineness().PixelsInUnit();
    if (unit != std::floor(unit) && !IsRectEmpty(&rect))
        InflateRect(&rect, 1, 1);
    return rect;
}

bool IsPainted(Window& window) {
    return IsOnScreen(window) && !(RootOf(window).exStyle & WS_EX_LAYERED);
}

void Invalidate(Window& window, Region area, bool erase, bool withChildren);

void InvalidateChildren(Window& window, Region area, bool erase) {
    area.Intersect(window.ShownClientRect());
    for (Window* child : window.children) {
        Region part = area;
        part.Offset(-child->ClientOffset().x, -child->ClientOffset().y);
        Invalidate(*child, std::move(part), erase, true);
    }
}

void Invalidate(Window& window, Region area, bool erase, bool withChildren) {
    area.Intersect(window.WholeRect());
    if (area.IsEmpty() || !IsPainted(window))
        return;
    window.update.Unite(area);
    window.needsErase |= erase;
    if (withChildren)
        InvalidateChildren(window, area, erase);
    Wake(window.queue->waiter);
}

void InvalidateTransparentChildren(Window& window, const Region& area) {
    for (Window* child : window.children)
        if (!area.IsEmpty() && !child->Covers())
            Invalidate(*child, child->WholeRect(), true, true);
}

/// Cuts an area of the window down to what no ancestor or sibling hides, and moves it onto the top-level surface.
void ClipToSurface(const Window& window, Target& target) {
    const auto shift = [&](POINT by) {
        target.area.Offset(by.x, by.y);
        target.origin = {target.origin.x + by.x, target.origin.y + by.y};
    };
    const Window* level = &window;
    for (; level->parent; level = level->parent) {
        shift(level->ClientOffset());
        target.area.Intersect(level->parent->ShownClientRect());
        for (auto above = level->parent->children.begin(); *above != level; ++above)
            if ((*above)->Covers())
                target.area.Subtract((*above)->rect);
    }
    const POINT client = level->ClientOffset();
    shift({client.x - level->rect.left, client.y - level->rect.top});
}

Target TargetOf(const OpenContext& context) {
    Window* window = OwnWindow(context.window);
    if (!window || !IsPainted(*window))
        return {};
    const RECT whole = window->WholeRect();
    Target target = context.wholeWindow ? Target{RootOf(*window).frame.back, {whole.left, whole.top}, whole}
                                        : Target{RootOf(*window).frame.back, {}, window->ShownClientRect()};
    if (context.updateArea)
        target.area.Intersect(*context.updateArea);
    for (const Window* child : window->children)
        if ((window->style & WS_CLIPCHILDREN) && !context.wholeWindow && child->Covers())
            target.area.Subtract(child->rect);
    ClipToSurface(*window, target);
    return target;
}

HDC Open(HWND window, std::optional<Region> updateArea, bool wholeWindow = false) {
    OpenContext context{nullptr, window, std::move(updateArea), wholeWindow};
    Lock lock = LockScheduler();
    Target target = TargetOf(context);
    lock.unlock();
    context.dc = CreateSurfaceDC(std::move(target.surface), target.origin, std::move(target.area));
    lock.lock();
    return OpenContexts().emplace_back(std::move(context)).dc;
}

void MarkDrawn(const OpenContext& context) {
    if (Window* window = OwnWindow(context.window))
        RootOf(*window).frame.unshown.Unite(TargetOf(context).area);
}

/// The context ends even if there is no memory left to show what was drawn: one that stayed would hide all that
/// follows.
bool Close(HDC dc) {
    std::unique_ptr<std::remove_pointer_t<HDC>, FreeWith<DeleteDC>> closed;
    const Lock lock = LockScheduler();
    const auto found = std::ranges::find(OpenContexts(), dc, &OpenContext::dc);
    if (found == OpenContexts().end())
        return false;
    closed.reset(dc);
    const OpenContext context = std::move(*found);
    OpenContexts().erase(found);
    MarkDrawn(context);
    return true;
}

/// Painters end their contexts in destructors, which nothing may leave.
template <class Work>
bool WithoutThrowing(Work work) try {
    return work();
} catch (const std::bad_alloc&) {
    return Fail(ERROR_NOT_ENOUGH_MEMORY);
}

/// Half a picture must not be shown because a painter has measured something through GetDC.
bool IsBeingPainted(const Window& root) {
    return std::ranges::any_of(OpenContexts(), [&](const OpenContext& context) {
        return context.updateArea && IsWithin(LookUp(context.window), &root);
    });
}

void Present(Lock& lock, Window& root) {
    if (root.frame.unshown.IsEmpty() || !root.frame.back || IsBeingPainted(root))
        return;
    const Region area = std::exchange(root.frame.unshown, {});
    lock.unlock();
    const RECT changed = root.frame.front->Take(*root.frame.back, area);
    if (!IsRectEmpty(&changed))
        TheDisplay().RefreshFrame(root.handle, changed);
    lock.lock();
}

template <class Accepts>
Window* FindUnpainted(Window& window, const Accepts& accepts) {
    if (!window.HasVisibleStyle() || (window.style & WS_MINIMIZE))
        return nullptr;
    if (!window.update.IsEmpty() && accepts(window))
        return &window;
    for (Window* child : window.children)
        if (Window* found = FindUnpainted(*child, accepts))
            return found;
    return nullptr;
}

/// A parent's pixels wait for those of its children, or these would flicker.
void PresentUnlessOthersFollow(HWND painted) {
    Lock lock = LockScheduler();
    Window* window = OwnWindow(painted);
    if (window && !FindUnpainted(RootOf(*window), [&](const Window& other) { return &other != window; }))
        Present(lock, RootOf(*window));
}

void PaintNow(HWND handle, bool withChildren) {
    if (AskWindow(handle, [](Window& window) { return !window.update.IsEmpty() && IsPainted(window); }))
        SendPaint(handle);
    if (!withChildren)
        return;
    for (const HWND child : AskWindow(handle, [](const Window& window) { return HandlesOf(window.children); }))
        PaintNow(child, true);
}

Pixel Faded(Pixel pixel, BYTE opacity) {
    Pixel faded = 0;
    for (const int shift : {0, 8, 16, 24})
        faded |= (pixel >> shift & 0xFF) * opacity / 0xFF << shift;
    return faded;
}

void ShowLayeredPixels(HWND handle, std::shared_ptr<Surface> pixels) {
    Lock lock = LockScheduler();
    Window* window = LookUp(handle);
    if (!window)
        return;
    Frame& frame = window->frame;
    frame.unshown = UnitsAround(pixels->Bounds(), pixels->fineness);
    frame.back = std::move(pixels);
    if (!frame.front)
        frame.front = std::make_shared<FrontBuffer>();
    Present(lock, *window);
}

} // namespace

namespace Platform {

void Expose(Window& window) {
    Frame& frame = window.frame;
    if (!window.parent && window.HasVisibleStyle()) {
        if (!frame.front)
            frame.front = std::make_shared<FrontBuffer>();
        const SIZE size{Width(window.rect), Height(window.rect)};
        const Fineness fineness = ScreenFineness();
        if (IsPainted(window) && (!frame.back || frame.back->SizeInUnits() != size || frame.back->fineness != fineness))
            frame.back = std::make_shared<Surface>(Surface::OfUnits(size, fineness));
    }
    Invalidate(window, window.WholeRect(), true, true);
}

void InvalidateFrame(Window& window) {
    Region frame = window.WholeRect();
    frame.Subtract(window.ShownClientRect());
    Invalidate(window, std::move(frame), false, false);
}

void InvalidateBeneath(Window& window) {
    if (window.parent && window.HasVisibleStyle())
        Invalidate(*window.parent, window.rect, true, true);
}

HWND NextToPaint(const MessageFilter& filter) {
    const auto accepts = [&](const Window& window) { return filter.Accepts(window.handle, WM_PAINT); };
    for (Window* root : Screen().windows)
        if (const Window* found = root->queue == &CurrentQueue() ? FindUnpainted(*root, accepts) : nullptr)
            return found->handle;
    return nullptr;
}

void ShowPaintedPixels(Lock& lock) {
    for (const OpenContext& context : OpenContexts())
        if (!context.updateArea)
            MarkDrawn(context);
    for (const HWND root : TopLevelWindowsOf(CurrentQueue()))
        Present(lock, *LookUp(root));
}

void SendPaint(HWND handle) {
    ChangeWindow(handle, [](Window& window) { window.awaitsBeginPaint = true; });
    CallProcedure(handle, WM_PAINT);
    if (AskWindow(handle, [](const Window& window) { return window.awaitsBeginPaint; }))
        ValidateRect(handle, nullptr);
}

void RetargetContexts() {
    std::vector<std::pair<HDC, Target>> targets;
    {
        const Lock lock = LockScheduler();
        for (const OpenContext& context : OpenContexts())
            if (OwnWindow(context.window))
                targets.emplace_back(context.dc, TargetOf(context));
    }
    for (auto& [dc, target] : targets)
        RetargetSurfaceDC(dc, std::move(target.surface), target.origin, std::move(target.area));
}

} // namespace Platform

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    *paint = {};
    Region area;
    bool erase = false;
    bool paintsFrame = false;
    const bool exists = ChangeWindow(handle, [&](Window& window) {
        area = std::exchange(window.update, {});
        const RECT bounds = area.Bounds();
        area.Intersect(window.ShownClientRect());
        paintsFrame = area.Bounds() != bounds;
        erase = std::exchange(window.needsErase, false);
        window.awaitsBeginPaint = false;
        if (!(window.style & WS_CLIPCHILDREN))
            InvalidateChildren(window, area, true);
        else
            InvalidateTransparentChildren(window, area);
    });
    if (!exists)
        return nullptr;
    paint->rcPaint = area.Bounds();
    paint->hdc = Open(handle, std::move(area));
    if (paintsFrame)
        CallProcedure(handle, WM_NCPAINT);
    paint->fErase = erase && !CallProcedure(handle, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc));
    return paint->hdc;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    return WithoutThrowing([&] {
        const bool closed = Close(paint->hdc);
        PresentUnlessOthersFollow(window);
        return closed;
    });
}

HDC GetDC(HWND window) {
    if (!window || IsWindow(window))
        return Open(window, std::nullopt);
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return nullptr;
}

HDC GetWindowDC(HWND window) {
    return IsWindow(window) ? Open(window, std::nullopt, true) : GetDC(window);
}

int ReleaseDC(HWND window, HDC dc) {
    return WithoutThrowing([&] {
        const bool closed = Close(dc);
        FlushWindow(window);
        return closed;
    });
}

void FlushWindow(HWND window) {
    Lock lock = LockScheduler();
    if (OwnWindow(window))
        ShowPaintedPixels(lock);
}

BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase) {
    return RedrawWindow(window, rect, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL ValidateRect(HWND handle, const RECT* rect) {
    return ChangeWindow(handle, [&](Window& window) {
        window.update.Subtract(rect ? *rect : RECT(window.update.Bounds()));
        window.needsErase &= !window.update.IsEmpty();
        window.awaitsBeginPaint = false;
    });
}

BOOL UpdateWindow(HWND window) {
    return RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW);
}

BOOL RedrawWindow(HWND handle, const RECT* rect, HRGN region, UINT flags) {
    if (region)
        return Fail(ERROR_NOT_SUPPORTED);
    bool paintsChildren = true;
    const bool exists = ChangeWindow(handle, [&](Window& window) {
        Region area = flags & RDW_FRAME ? window.WholeRect() : window.ShownClientRect();
        if (rect)
            area.Intersect(WithRim(*rect));
        if (flags & RDW_INVALIDATE)
            Invalidate(window, std::move(area), flags & RDW_ERASE, flags & RDW_ALLCHILDREN);
        paintsChildren = !(flags & RDW_NOCHILDREN) || !(window.style & WS_CLIPCHILDREN);
    });
    if (!exists || !(flags & RDW_UPDATENOW))
        return exists;
    return RunOnWindowThread(handle, [&] {
        PaintNow(handle, paintsChildren);
        FlushWindow(handle);
    });
}

BOOL UpdateLayeredWindow(HWND handle, const POINT* position, SIZE size, HDC source, BYTE opacity) {
    const auto bitmap = FindBitmapSurface(static_cast<HBITMAP>(GetCurrentObject(source, OBJ_BITMAP)));
    const bool layered =
        AskWindow(handle, [](const Window& window) { return !window.parent && (window.exStyle & WS_EX_LAYERED); });
    const SIZE most = bitmap ? bitmap->SizeInUnits() : SIZE{};
    if (!layered || size.cx <= 0 || size.cy <= 0 || size.cx > most.cx || size.cy > most.cy)
        return Fail(ERROR_INVALID_PARAMETER);
    const auto pixels = std::make_shared<Surface>(bitmap->Copy(Scaled(RECT{0, 0, size.cx, size.cy}, bitmap->fineness)));
    for (Pixel& pixel : std::span(pixels->Memory(), static_cast<std::size_t>(pixels->Width()) * pixels->Height()))
        pixel = Faded(pixel, opacity);
    return RunOnWindowThread(handle, [&] {
        const POINT place = position ? *position : POINT{};
        const UINT flags = SWP_NOZORDER | SWP_NOACTIVATE | (position ? 0 : SWP_NOMOVE);
        SetWindowPos(handle, nullptr, place.x, place.y, size.cx, size.cy, flags);
        ShowLayeredPixels(handle, pixels);
    });
}
