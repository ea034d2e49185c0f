#include "map/view/JQMapSimpleViewImpl.h"

#include "core/log/Log.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/view/ViewGeometry.h"
#include "map/view/balloons/IBalloonPlacedEngine.h"
#include "platform/objects/IncomingCalls.h"
#include "platform/sync/Clock.h"
#include "platform/system/FreeMemory.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

/// Longer than the pauses of a user who drags and zooms: taking that memory anew would make each of them stutter.
constexpr DWORD kRestTime = 5000;

Platform::Fineness FinenessOfScreen() {
    const HDC screen = GetDC(nullptr);
    const Platform::Fineness fineness = Platform::FinenessOf(screen);
    ReleaseDC(nullptr, screen);
    return fineness;
}

} // namespace

JQMapSimpleViewImpl::Drawing::Drawing(JQMapSimpleViewImpl& view)
    : m_view(view), m_mapDevice(view.m_mapDevice), m_transformationDevice(view.m_transformationDevice) {
    m_view.m_drawing = true;
}

JQMapSimpleViewImpl::Drawing::~Drawing() {
    m_view.m_drawing = false;
    if (!m_view.HasDevices())
        return;
    m_view.m_mapDevice->ShowSameAs(*m_view.m_transformationDevice);
    if (!m_view.m_cachedMap.IsCurrent())
        m_view.Invalidate();
}

bool IsAnybodyWaiting() {
    return IsPressWaiting() || Platform::AreCallsWaiting();
}

bool Rest(DWORD milliseconds) {
    constexpr DWORD kLook = 10;
    for (const DWORD start = GetTickCount(); !IsAnybodyWaiting(); Sleep(kLook))
        if (GetTickCount() - start >= milliseconds)
            return true;
    return false;
}

void JQMapSimpleViewImpl::Create(HINSTANCE, std::wstring name, bool, int) {
    Destroy();
    m_name = std::move(name);
}

void JQMapSimpleViewImpl::Destroy() {
    m_mapDevice.reset();
    m_transformationDevice.reset();
    m_cachedMap.Release();
}

void JQMapSimpleViewImpl::SetProject(IJQMapProject* project) {
    ClearIdentified({.notify = false, .redraw = false});
    ClearSelection({.notify = false, .redraw = false});
    JQMapSimpleViewImpl::Destroy();
    m_project = project;
    if (m_window)
        InvalidateRect(m_window, nullptr, !project);
    if (!project)
        return;

    const RECT client = GetClientArea();
    const HDC screen = GetDC(nullptr);
    m_mapDevice = std::make_shared<JQMapDevice>(screen, project, client);
    m_transformationDevice = std::make_shared<JQTransformationDevice>(project, client);
    m_transformationDevice->SetPixelsPerMillimetre(GetPixelsPerMillimetre(screen));
    ReleaseDC(nullptr, screen);
    SetExtentRect(std::nullopt);
}

RECT JQMapSimpleViewImpl::GetClientArea() const {
    RECT client{};
    if (!m_window || !GetClientRect(m_window, &client))
        return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    return client;
}

RECT JQMapSimpleViewImpl::GetDeviceRect() const {
    return HasDevices() ? DeviceRectOf(*TransformOf(*this)) : RECT{};
}

void JQMapSimpleViewImpl::OnSize(UINT type, int width, int height) {
    if (type == SIZE_MINIMIZED || (type == SIZE_MAXIMIZED && IsIconic(m_window)) || m_sizeFrozen)
        return;
    ResizeDevices({0, 0, width, height});
}

void JQMapSimpleViewImpl::FreezeSize(bool frozen) {
    if (m_window && std::exchange(m_sizeFrozen, frozen) && !frozen)
        ResizeDevices(GetClientArea());
}

void JQMapSimpleViewImpl::ResizeDevices(const RECT& rect) {
    // Devices without pixels would forget their scale.
    if (!HasDevices() || IsRectEmpty(&rect) || rect == GetDeviceRect())
        return;
    m_transformationDevice->SetDeviceRect(rect);
    OnPlaceChanged();
    Invalidate();
}

void JQMapSimpleViewImpl::OnPlaceChanged() {
    if (!m_drawing)
        m_mapDevice->ShowSameAs(*m_transformationDevice);
    m_cachedMap.OnMoved();
    UpdateGraphicPositions();
}

void JQMapSimpleViewImpl::InvalidateArea(const RECT* area, bool now) {
    if (!m_window)
        return;
    if (now)
        RedrawWindow(m_window, area, nullptr,
                     RDW_UPDATENOW | RDW_NOCHILDREN | RDW_NOERASE | RDW_INTERNALPAINT | RDW_INVALIDATE);
    else
        InvalidateRect(m_window, area, FALSE);
}

void JQMapSimpleViewImpl::SetAntialiasing(bool on) {
    if (std::exchange(m_antialiasing, on) == on)
        return;
    m_cachedMap.OnMoved();
    InvalidateArea(nullptr, true);
}

void JQMapSimpleViewImpl::RedrawMap() {
    SetDirty();
    ShowMovedMap();
}

void JQMapSimpleViewImpl::ShowMovedMap() {
    m_cachedMap.OnMoved();
    if (m_drawing)
        return;
    bool rendered = false;
    {
        const Drawing drawing(*this);
        rendered = RenderMap();
    }
    if (rendered)
        InvalidateArea(nullptr, true);
}

bool JQMapSimpleViewImpl::RenderMap() {
    if (!HasDevices() || !IsWindowVisible(m_window))
        return false;
    GetBalloonEngine().BeginPass(*m_transformationDevice);
    DrawIntoCache(nullptr);
    GetBalloonEngine().EndPass();
    return true;
}

void JQMapSimpleViewImpl::ChooseQuality() {
    const Platform::Fineness fineness = FinenessOfScreen();
    const bool isQuick = m_project->IsFastDrawing();
    const bool isSmooth = m_antialiasing && !isQuick;
    // On a fine screen, letters and marks are smooth as they are.
    m_mapDevice->SetOversampling({fineness, isSmooth && fineness.IsPlain()});
    m_mapDevice->SetGround(isQuick                           ? JQMapDevice::Ground::Moving
                           : isSmooth && !fineness.IsPlain() ? JQMapDevice::Ground::Smooth
                                                             : JQMapDevice::Ground::Plain);
}

void JQMapSimpleViewImpl::DrawIntoCache(INotifyDrawing* progress) {
    JQMapDevice& device = *m_mapDevice;
    IJQMapProject& project = *m_project;
    m_cachedMap.BeginDrawing(device);
    ChooseQuality();
    try {
        device.Clear(nullptr, project.GetParam(kParamBackground));
        project.Draw(device, DrawTarget::Screen, progress);
        m_drawingFailed = false;
    } catch (const std::exception& error) {
        project.GetGraphLib().ReleaseObjects(device);
        if (!std::exchange(m_drawingFailed, true))
            VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't draw the map: " << error.what();
    }
    device.EndDraw();
    if (!HasDevices())
        return;
    m_cachedMap.Take(device);
    SetTimer(m_window, kRestTimer, kRestTime, nullptr);
}

void JQMapSimpleViewImpl::OnRest() {
    if (m_drawing)
        return;
    KillTimer(m_window, kRestTimer);
    // First: the next movement needs at once what the device releases, and memory from the system comes slowly.
    ReturnFreeMemory();
    if (HasDevices())
        m_mapDevice->ReleaseSpareMemory();
}

JQMapDevice* JQMapSimpleViewImpl::BeginComposition(const RECT& area) {
    if (FinenessOfScreen() != Platform::FinenessOf(m_cachedMap.GetDC()))
        m_cachedMap.OnMoved();
    if (!m_cachedMap.IsCurrent())
        RenderMap();
    if (HasDevices())
        m_cachedMap.PutInto(*m_mapDevice, area);
    return m_mapDevice.get();
}

bool JQMapSimpleViewImpl::DrawOnDevice(IJQDevice& device) {
    if (m_project)
        m_project->Draw(device, DrawTarget::OutputDevice);
    return m_project != nullptr;
}

bool JQMapSimpleViewImpl::DrawToDC(HDC dc, const GeoRect& rect, RECT& area) {
    if (!m_project || !dc || rect.IsEmpty() || IsRectEmpty(&area))
        return false;
    JQMapDevice device(dc, m_project, {0, 0, Width(area), Height(area)});
    device.SetMapBounds(rect);
    device.SetOversampling({Platform::FinenessOf(dc)});
    device.Clear(nullptr, m_project->GetParam(kParamBackground));
    m_project->Draw(device, DrawTarget::ForeignDC);
    device.EndDraw();
    const bool copied = BitBlt(dc, area.left, area.top, Width(area), Height(area), device.GetDC(), 0, 0, SRCCOPY);
    const POINT origin{area.left, area.top};
    area = MapRectToDevice(*device.GetTransform(), rect);
    OffsetRect(&area, origin.x, origin.y);
    return copied;
}

GeoRect JQMapSimpleViewImpl::GetExtent() const {
    GeoRect visible;
    if (HasDevices())
        TransformOf(*this)->GetVisibleRect(visible);
    return visible;
}

void JQMapSimpleViewImpl::SetExtentRect(const std::optional<GeoRect>& rect) {
    if (!HasDevices())
        return;
    GeoRect shown = rect.value_or(m_project->GetExtent());
    if (shown.IsEmpty())
        return;
    // The devices widen any rectangle to their proportions, except a point or a line.
    if (shown.SpanX() == 0 || shown.SpanY() == 0)
        shown = {PointSub(shown.GetMin(), {1, 1}), PointAdd(shown.GetMax(), {1, 1})};
    m_transformationDevice->SetMapBounds(shown);
    OnPlaceChanged();
}

void JQMapSimpleViewImpl::FlashObject(tagGeoPoint centre, int scale, ExtentChange how, bool flash) {
    const GeoRect rect = ClampRect(GetRectForScale(centre, scale > 0 ? scale : GetCurrentScale()));
    if (rect.IsEmpty()) {
        MessageBeep(static_cast<UINT>(-1));
        return;
    }
    SetExtent(rect, how);
    if (flash && HasDevices())
        Flash(centre);
}

void JQMapSimpleViewImpl::Flash(tagGeoPoint point) {
    constexpr int kFlashes = 5, kReach = 20;
    constexpr DWORD kBefore = 400, kBetween = 100;
    const POINT place = MapToDevice(*TransformOf(*this), point);
    const RECT square{place.x - kReach, place.y - kReach, place.x + kReach, place.y + kReach};
    for (int flash = 0; flash < kFlashes && Rest(flash == 0 ? kBefore : kBetween + kBefore); ++flash)
        InvalidateArea(&square, true);
    Invalidate();
}

void JQMapSimpleViewImpl::EnsureVisible(const GeoRect& rect) {
    const GeoRect visible = GetExtent();
    if (!visible.IsEmpty() && !rect.IsEmpty() && !visible.BoundsCover(rect))
        ShowWhole(rect);
}

void JQMapSimpleViewImpl::ShowWhole(const GeoRect& rect) {
    const GeoRect visible = GetExtent();
    if (rect.SpanX() > visible.SpanX() || rect.SpanY() > visible.SpanY())
        SetExtent(FitExtent(rect));
    else
        FlashObject(CentreOf(rect), 0);
}

int JQMapSimpleViewImpl::GetCurrentScale() const {
    return HasDevices() ? TransformOf(*this)->GetScale() : 0;
}

int JQMapSimpleViewImpl::GetMinScale() const {
    return JQDeviceTransformImpl::kNearestScale;
}

int JQMapSimpleViewImpl::GetMaxScale() const {
    return m_project ? GetFitScale(m_project->GetExtent()) : 0;
}

SIZE JQMapSimpleViewImpl::GetPixelsAlongMapAxes() const {
    const RECT window = GetDeviceRect();
    const LONG width = std::max(Width(window), 1), height = std::max(Height(window), 1);
    return IsXAxisVertical(*m_project) ? SIZE{height, width} : SIZE{width, height};
}

double JQMapSimpleViewImpl::GetUnitsPerPixel(const GeoRect& rect) const {
    const SIZE pixels = GetPixelsAlongMapAxes();
    return std::max(double(rect.SpanX()) / pixels.cx, double(rect.SpanY()) / pixels.cy);
}

int JQMapSimpleViewImpl::GetFitScale(const GeoRect& rect) const {
    constexpr double kTenthsPerMetre = 10000;
    RECT physical;
    if (!HasDevices() || m_transformationDevice->GetPhysicalRect(physical).right == 0)
        return 0;
    const double pixelsPerMetre = Width(GetDeviceRect()) * kTenthsPerMetre / physical.right;
    return ToCoordinate(pixelsPerMetre * m_project->GetUnitFactor() * GetUnitsPerPixel(rect));
}

GeoRect JQMapSimpleViewImpl::ClampRect(const GeoRect& rect) const {
    return HasDevices() && !rect.IsEmpty() ? m_mapDevice->ConstrainToExtent(rect) : GeoRect();
}

GeoRect JQMapSimpleViewImpl::FitExtent(const GeoRect& rect) const {
    if (!HasDevices() || rect.IsEmpty())
        return {};
    const SIZE pixels = GetPixelsAlongMapAxes();
    const double resolution = GetUnitsPerPixel(rect);
    const tagGeoPoint growth{ToCoordinate((pixels.cx * resolution - rect.SpanX()) / 2),
                             ToCoordinate((pixels.cy * resolution - rect.SpanY()) / 2)};
    return {PointSub(rect.GetMin(), growth), PointAdd(rect.GetMax(), growth)};
}

GeoRect JQMapSimpleViewImpl::GetRectForScale(tagGeoPoint centre, int scale) const {
    return HasDevices() ? m_transformationDevice->GetRectAroundPoint(centre, scale) : GeoRect();
}

int JQMapSimpleViewImpl::GetSelectionCount() const {
    return m_project ? m_project->GetSelectionSet().GetCount() : 0;
}

} // namespace jqMap
