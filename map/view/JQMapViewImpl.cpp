#include "map/view/JQMapViewImpl.h"

#include "core/drawing/DcStateGuard.h"
#include "core/log/Log.h"
#include "core/text/RussianCase.h"
#include "map/engine/device/GdiObject.h"
#include "map/view/IJQGraphic.h"
#include "map/view/ILrdNotification.h"
#include "map/view/balloons/BalloonPlacedEngine.h"
#include "map/view/balloons/JQBullonLayerImpl.h"
#include "map/view/tools/JQToolDrawCircle.h"
#include "map/view/tools/JQToolIdentifyAndDrag.h"
#include "map/view/tools/JQToolMeaser.h"
#include "map/view/tools/JQToolPrint.h"
#include "map/view/tools/JQToolShift.h"
#include "map/view/tools/JQToolZoom.h"
#include "platform/drawing/Text.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

#include <atomic>

namespace jqMap {
namespace {

void FillWhite(HDC dc, const RECT& rect) {
    FillRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
}

void FillWhiteAround(HDC dc, const RECT& area, const RECT& kept) {
    const DcStateGuard state(dc);
    ExcludeClipRect(dc, kept.left, kept.top, kept.right, kept.bottom);
    FillWhite(dc, area);
}

} // namespace

std::unique_ptr<IJQMapView> CreateMapView() {
    return std::make_unique<JQMapViewImpl>();
}

JQMapViewImpl::JQMapViewImpl() : m_balloons(std::make_shared<BalloonPlacedEngine>(*this)) {}

JQMapViewImpl::~JQMapViewImpl() {
    m_sink = nullptr;
    ReleaseToolsAndGraphics();
}

void JQMapViewImpl::Create(HINSTANCE module, std::wstring name, bool standardTools, int defaultTool) {
    JQMapSimpleViewImpl::Create(module, std::move(name), standardTools, defaultTool);
    m_resources.SetModule(module);
    m_defaultTool = defaultTool;
    if (standardTools)
        CreateTools();
    AddGraphic(m_balloons.get());
    SelectDefaultTool();
}

void JQMapViewImpl::Destroy() {
    m_balloons->Clear();
    JQMapSimpleViewImpl::Destroy();
    ReleaseToolsAndGraphics();
    ClearIdentified({.notify = false, .redraw = false});
    ClearSelection({.notify = false, .redraw = false});
}

void JQMapViewImpl::SetProject(IJQMapProject* project) {
    m_balloons->Clear();
    JQMapSimpleViewImpl::SetProject(project);
}

std::unique_ptr<IJQObject> JQMapViewImpl::CreateLogoLayer(IJQMapProject& project) {
    return std::make_unique<JQBullonLayerImpl>(project, m_balloons);
}

IBalloonPlacedEngine& JQMapViewImpl::GetBalloonEngine() {
    return *m_balloons;
}

void JQMapViewImpl::ReleaseToolsAndGraphics() {
    ReleaseCaptureElement();
    // Taken out first: a tool's end removes its graphics, and the sink that hears of it may ask for tools.
    std::exchange(m_tools, {}).clear();
    m_currentTool = m_edgeTool = m_pressedTool = 0;
    RemoveAllGraphics();
}

// Tools

void JQMapViewImpl::CreateTools() {
    m_tools.push_back(std::make_unique<JQToolIdentifyAndDrag>(*this));
    m_tools.push_back(std::make_unique<JQToolZoom>(*this, kToolZoomIn));
    m_tools.push_back(std::make_unique<JQToolZoom>(*this, kToolZoomOut));
    m_tools.push_back(std::make_unique<JQToolShift>(*this, kToolPan));
    m_tools.push_back(std::make_unique<JQToolPrint>(*this));
    try {
        m_tools.push_back(std::make_unique<JQToolDrawCircle>(*this));
    } catch (const tstd::umsgexception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "the search circle is left out: " << error.what();
    }
    m_tools.push_back(std::make_unique<JQToolMeaser>(*this));
    for (int number = kToolPanLeft; number <= kToolPanRightBottom; ++number)
        m_tools.push_back(std::make_unique<JQToolShift>(*this, number));
}

void JQMapViewImpl::SelectDefaultTool() {
    if (m_defaultTool != 0)
        SetCurrentTool(m_defaultTool);
}

int JQMapViewImpl::SetCurrentTool(int number) {
    if (std::exchange(m_pressedTool, 0) != 0)
        ReleaseCapture();
    const int previous = m_currentTool;
    if (IJQTool* tool = previous != 0 ? GetTool(previous) : nullptr)
        tool->OnActivate(false);
    m_currentTool = number;
    m_edgeTool = 0;
    // By its own number: a tool chosen with Ctrl or Shift held must not go without its activation.
    if (IJQTool* tool = number != 0 ? GetTool(number) : nullptr)
        tool->OnActivate(true);
    if (POINT pointer; HasWindow() && GetCursorPos(&pointer))
        PostMessageW(GetWindow(), WM_SETCURSOR, reinterpret_cast<WPARAM>(WindowFromPoint(pointer)),
                     MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
    Invalidate();
    return previous;
}

int JQMapViewImpl::ResolveToolNumber() const {
    if (m_pressedTool != 0)
        return m_pressedTool;
    if (m_edgeTool != 0)
        return m_edgeTool;
    const bool zooms = m_currentTool == kToolZoomIn || m_currentTool == kToolZoomOut;
    const bool picks = m_currentTool == kToolSelect || m_currentTool == kToolIdentify;
    if (!zooms && !picks)
        return m_currentTool;
    if (GetKeyState(VK_CONTROL) < 0)
        return kToolPan;
    if (GetKeyState(VK_SHIFT) < 0)
        return zooms ? kToolIdentify : kToolZoomIn;
    return m_currentTool;
}

IJQTool* JQMapViewImpl::GetTool(int number) const {
    const auto found = std::ranges::find(m_tools, number != 0 ? number : ResolveToolNumber(), &IJQTool::GetId);
    return found == m_tools.end() ? nullptr : found->get();
}

IJQTool* JQMapViewImpl::GetToolByName(std::wstring_view name) const {
    const auto found = std::ranges::find_if(m_tools, [&](auto& tool) { return EqualNoCase(tool->GetName(), name); });
    return found == m_tools.end() ? nullptr : found->get();
}

int JQMapViewImpl::AddTool(std::unique_ptr<IJQTool> tool) {
    static std::atomic<int> lastNumber = 100;
    const int number = ++lastNumber;
    if (auto* own = dynamic_cast<JQToolBase*>(tool.get()); own && own->GetId() == kUnnumberedTool)
        own->SetId(number);
    if (tool)
        m_tools.push_back(std::move(tool));
    return number;
}

std::unique_ptr<IJQTool> JQMapViewImpl::RemoveTool(IJQTool* tool) {
    if (tool && tool->GetId() == m_currentTool)
        SelectDefaultTool();
    const auto found = std::ranges::find(m_tools, tool, &std::unique_ptr<IJQTool>::get);
    if (found == m_tools.end())
        return nullptr;
    if (tool->GetId() == m_edgeTool)
        m_edgeTool = 0;
    auto removed = std::move(*found);
    m_tools.erase(found);
    return removed;
}

// Graphics and elements

void JQMapViewImpl::AddGraphic(IJQGraphic* graphic) {
    if (!graphic || m_graphics.Contains(graphic))
        return;
    m_graphics.Insert(graphic, true);
    if (m_sink && !graphic->IsOwnedElsewhere())
        m_sink->OnGraphicAdded(*graphic);
    Invalidate();
}

void JQMapViewImpl::RemoveGraphic(IJQGraphic* graphic) {
    if (!m_graphics.Remove(graphic))
        return;
    const std::unique_ptr<IJQGraphic> owned(graphic->IsOwnedElsewhere() ? nullptr : graphic);
    if (m_captureElement == graphic)
        ReleaseCaptureElement();
    if (m_sink)
        m_sink->OnGraphicRemoved(*graphic);
}

void JQMapViewImpl::RemoveAllGraphics() {
    m_graphics.ForEach([this](IJQGraphic& graphic) {
        if (graphic.IsOwnedElsewhere())
            m_graphics.Remove(&graphic);
        else
            RemoveGraphic(&graphic);
    });
    m_graphics.Purge();
    Invalidate();
}

bool JQMapViewImpl::MoveGraphic(IJQGraphic* graphic, bool toFront, bool redraw) {
    if (!graphic || graphic == GetGraphic(toFront ? GetGraphicCount() - 1 : 0))
        return false;
    if (m_graphics.Remove(graphic))
        m_graphics.Insert(graphic, toFront);
    m_graphics.Purge();
    if (redraw) {
        const RECT bounds = graphic->GetBounds();
        InvalidateArea(&bounds, true);
    }
    return true;
}

IJQGraphic* JQMapViewImpl::GetGraphic(int index) const {
    return index >= 0 && index < GetGraphicCount() ? m_graphics.GetPlaces()[index] : nullptr;
}

IJQGraphic* JQMapViewImpl::FindGraphic(std::string_view name) const {
    // A plug-in's graphic may leave while it is asked.
    for (IJQGraphic* graphic : std::vector(m_graphics.GetPlaces()))
        if (m_graphics.Contains(graphic) && graphic->GetName() == name && m_graphics.Contains(graphic))
            return graphic;
    return nullptr;
}

void JQMapViewImpl::UpdateGraphicPositions() {
    m_graphics.ForEach(&IJQGraphic::UpdatePosition);
}

void JQMapViewImpl::AddGUIElement(std::shared_ptr<IGUIElement> element) {
    m_guiElements.push_back(std::move(element));
    Invalidate();
}

void JQMapViewImpl::SetCaptureElement(IActiveElement* element) {
    ReleaseCaptureElement();
    m_captureElement = element;
    if (element)
        SetCapture(GetWindow());
}

void JQMapViewImpl::ReleaseCaptureElement() {
    if (!m_captureElement)
        return;
    ReleaseCapture();
    m_captureElement = nullptr;
}

bool JQMapViewImpl::GetToolTip(POINT point, ToolTipInfo& tip) {
    if (m_captureElement)
        return false;
    return std::ranges::any_of(m_guiElements, [&](auto& element) { return element->GetToolTip(point, tip); }) ||
           m_graphics.AskFromTop([&](IJQGraphic& graphic) {
               return !LeavesToTool(graphic, WM_MOUSEMOVE) && graphic.GetToolTip(point, tip);
           });
}

// Painting

void JQMapViewImpl::Paint(HDC dc) {
    RECT area{};
    const int kind = GetClipBox(dc, &area);
    if (kind == NULLREGION)
        return;
    if (kind != SIMPLEREGION && kind != COMPLEXREGION)
        area = GetClientArea();
    if (!HasDevices())
        return PaintWithoutProject(dc, area);
    if (IsDrawing())
        return PaintMeanwhile(dc, area);

    const Drawing drawing(*this);
    JQMapDevice* device = BeginComposition(area);
    if (!device)
        return;
    {
        const DcStateGuard state(device->GetDC());
        IntersectClipRect(device->GetDC(), area.left, area.top, area.right, area.bottom);
        DrawOverlays(*device);
        DrawGUIElements(device->GetDC());
    }
    BitBlt(dc, area.left, area.top, Width(area), Height(area), device->GetDC(), area.left, area.top, SRCCOPY);
    FillWhiteAround(dc, area, GetDeviceRect());
}

/// The map as it was last drawn. What lies over it follows when the drawing that goes on has ended.
void JQMapViewImpl::PaintMeanwhile(HDC dc, const RECT& area) {
    if (!GetCachedMap().GetDC())
        FillWhite(dc, area);
    else
        BitBlt(dc, area.left, area.top, Width(area), Height(area), GetCachedMap().GetDC(), area.left, area.top,
               SRCCOPY);
    SetDirty();
}

void JQMapViewImpl::PaintWithoutProject(HDC dc, const RECT& area) {
    constexpr std::wstring_view kText = L"Choose a project";
    const RECT client = GetClientArea();
    FillWhite(dc, area);
    const ScopedSetting background(dc, SetBkMode, TRANSPARENT);
    const ScopedSetting alignment(dc, SetTextAlign, TA_CENTER);
    TextOutW(dc, client.right / 2, client.bottom / 2, kText.data(), kText.size());
}

void JQMapViewImpl::DrawOverlays(IJQDevice& device) {
    m_graphics.ForEach([&](IJQGraphic& graphic) { graphic.Draw(device); });
    // By index: a tool may add or remove tools.
    for (std::size_t index = 0; index < m_tools.size(); ++index)
        if (IJQTool& tool = *m_tools[index]; tool.GetId() == m_currentTool || tool.DrawsWhenInactive())
            tool.Draw(device);
}

void JQMapViewImpl::DrawGUIElements(HDC dc) {
    for (const auto& element : m_guiElements)
        element->DrawOnDC(dc);
}

void JQMapViewImpl::PaintTo(HDC dc, int x, int y, int sourceX, int sourceY, int width, int height) {
    FillWhite(dc, {x, y, x + width, y + height});
    if (!HasDevices() || IsDrawing())
        return;
    const Drawing drawing(*this);
    JQMapDevice* device = BeginComposition(GetDeviceRect());
    if (!device)
        return;
    DrawOverlays(*device);
    BitBlt(dc, x, y, width, height, device->GetDC(), sourceX, sourceY, SRCCOPY);
}

void JQMapViewImpl::Scroll(HDC dc, int dx, int dy) {
    if (!HasDevices() || IsDrawing())
        return;
    const Drawing drawing(*this);
    const JQMapDevice* device = BeginComposition({});
    if (!device)
        return;
    const HDC composed = device->GetDC();
    const RECT window = GetDeviceRect();
    RECT moved = window;
    OffsetRect(&moved, -dx, -dy);
    BitBlt(composed, moved.left, moved.top, Width(moved), Height(moved), GetCachedMap().GetDC(), 0, 0, SRCCOPY);
    FillWhiteAround(composed, window, moved);
    DrawGUIElements(composed);
    BitBlt(dc, 0, 0, Width(window), Height(window), composed, 0, 0, SRCCOPY);
}

bool JQMapViewImpl::DrawOnDevice(IJQDevice& device) {
    if (!JQMapSimpleViewImpl::DrawOnDevice(device))
        return false;
    for (const auto& tool : m_tools)
        if (tool->DrawsOnOutputDevice())
            tool->DrawOnOutputDevice(device);
    m_graphics.ForEach([&](IJQGraphic& graphic) { graphic.DrawOnOutputDevice(device); });
    return true;
}

} // namespace jqMap
