#include "map/view/tools/JQToolMeaser.h"

#include "map/engine/device/GdiObject.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/ToolResources.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

struct Stroke {
    int width;
    COLORREF colour;
};

constexpr Stroke kLineStrokes[] = {{5, 0x0000AA00}, {3, 0x0029D259}, {1, 0x0029D259}};
constexpr Stroke kRubberStroke{3, 0x00FFFF00};

void DrawStroke(HDC dc, std::span<const POINT> points, int style, Stroke stroke) {
    const GdiObject pen(CreatePen(style, stroke.width, stroke.colour));
    const ScopedSelection selection(dc, pen.get());
    Polyline(dc, points.data(), points.size());
}

} // namespace

ToolMeaserGraphic::ToolMeaserGraphic(JQToolMeaser& tool) : m_tool(tool), m_painter(tool.GetView()) {}

double ToolMeaserGraphic::TotalLength(double& segment) const {
    segment = m_vertices.empty() ? 0 : PointDistance(m_vertices.back(), m_pointer);
    double total = 0;
    for (std::size_t index = 1; index < m_vertices.size(); ++index)
        total += PointDistance(m_vertices[index - 1], m_vertices[index]);
    return total;
}

void ToolMeaserGraphic::SetShowAllLabels(bool all) {
    if (std::exchange(m_showAllLabels, all) != all)
        m_tool.GetView().Invalidate();
}

bool ToolMeaserGraphic::IsOnDeleteMark(POINT point) const {
    return !m_vertices.empty() && PtInRect(&m_painter.GetDeleteMarkRect(), point);
}

bool ToolMeaserGraphic::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    switch (message) {
    case WM_SETCURSOR:
        if (!IsOnDeleteMark(PointerIn(m_tool.GetView())))
            return false;
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        return true;
    case WM_MOUSEMOVE: return m_tool.IsActive() && IsOnDeleteMark(PointFromLParam(lParam));
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!IsOnDeleteMark(PointFromLParam(lParam)))
            return false;
        m_tool.RemoveLastVertex();
        return true;
    default: return false;
    }
}

void ToolMeaserGraphic::TrackPointer(POINT point) {
    const auto* transform = TransformOf(m_tool.GetView());
    if (!transform)
        return;
    const tagGeoPoint previous = std::exchange(m_pointer, DeviceToMap(*transform, point));
    if (m_vertices.empty())
        return;
    const tagGeoPoint last = m_vertices.back();
    const RECT swept =
        Grown(MapRectToDevice(*transform, Union({last, previous}, {last, m_pointer})), kRubberStroke.width);
    m_tool.GetView().InvalidateArea(&swept, true);
}

std::vector<POINT> ToolMeaserGraphic::GetDevicePoints(IJQDevice& device) const {
    if (!device.GetTransform() || !DeviceContextOf(device))
        return {};
    std::vector<POINT> points(m_vertices.size());
    device.GetTransform()->MapToDevice(m_vertices.data(), points.data(), points.size());
    return points;
}

std::vector<ToolMeaserGraphic::Label> ToolMeaserGraphic::GetLabels(const std::vector<POINT>& points) const {
    std::vector<Label> labels;
    double length = 0;
    for (std::size_t index = 0; index < points.size(); ++index) {
        if (index > 0)
            length += PointDistance(m_vertices[index - 1], m_vertices[index]);
        if (const bool last = index + 1 == points.size(); last || m_showAllLabels)
            labels.push_back({points[index], length, last});
    }
    return labels;
}

void ToolMeaserGraphic::Draw(IJQDevice& device) {
    const std::vector<POINT> points = GetDevicePoints(device);
    if (points.empty())
        return;
    const HDC dc = DeviceContextOf(device);
    for (const Stroke stroke : kLineStrokes)
        DrawStroke(dc, points, PS_SOLID, stroke);
    if (m_tool.IsActive()) {
        const POINT rubber[] = {points.back(), MapToDevice(*device.GetTransform(), m_pointer)};
        const ScopedSetting mix(dc, SetROP2, R2_XORPEN);
        DrawStroke(dc, rubber, PS_DASH, kRubberStroke);
    }
    for (const Label& label : GetLabels(points))
        m_painter.DrawLabel(device, label.vertex, label.length, label.last);
}

void ToolMeaserGraphic::DrawOnOutputDevice(IJQDevice& device) {
    const std::vector<POINT> points = GetDevicePoints(device);
    const IJQDeviceGraphLibScale* scale = device.GetGraphLibScale();
    if (points.size() < 2 || !scale)
        return;
    for (const auto [width, colour] : kLineStrokes)
        DrawStroke(DeviceContextOf(device), points, PS_SOLID, {scale->ScaleLength(width, &kFixedSymbolScale), colour});
    for (const Label& label : GetLabels(points))
        m_painter.DrawOutputLabel(device, label.vertex, label.length);
}

JQToolMeaser::JQToolMeaser(IJQMapView& view) : JQToolShiftBase(view, kToolMeasure, kCursorMeasure) {
    view.AddGraphic(&m_graphic);
}

JQToolMeaser::~JQToolMeaser() {
    GetView().RemoveGraphic(&m_graphic);
}

bool JQToolMeaser::OnActivate(bool active) {
    NotifyActivation(active);
    if (active)
        NotifyLengths();
    m_active = active;
    return true;
}

bool JQToolMeaser::Reset() {
    m_graphic.m_vertices.clear();
    OnVerticesChanged();
    return true;
}

void JQToolMeaser::RemoveLastVertex() {
    if (m_graphic.m_vertices.empty())
        return;
    m_graphic.m_vertices.pop_back();
    OnVerticesChanged();
}

void JQToolMeaser::OnClick(POINT point) {
    const auto* transform = TransformOf(GetView());
    if (!transform)
        return;
    m_graphic.m_pointer = m_graphic.m_vertices.emplace_back(DeviceToMap(*transform, point));
    OnVerticesChanged();
    OnSetCursor(HTCLIENT, 0);
}

void JQToolMeaser::OnVerticesChanged() {
    GetView().Invalidate();
    NotifyLengths();
}

void JQToolMeaser::NotifyLengths() const {
    double segment;
    const double total = m_graphic.TotalLength(segment);
    NotifyMeasurement(total, segment);
}

bool JQToolMeaser::OnKeyDown(UINT key, UINT, UINT) {
    if (key != VK_ESCAPE)
        return false;
    if (m_graphic.m_vertices.empty()) {
        GetView().SelectDefaultTool();
    } else {
        RemoveLastVertex();
        OnSetCursor(HTCLIENT, 0);
    }
    return false;
}

bool JQToolMeaser::OnMouseMove(POINT point, UINT keys) {
    if (IsPressed())
        return JQToolShiftBase::OnMouseMove(point, keys);
    m_graphic.TrackPointer(point);
    // WM_SETCURSOR came before this move, and showed the lengths of the one before.
    OnSetCursor(HTCLIENT, 0);
    return true;
}

bool JQToolMeaser::OnSetCursor(UINT hitTest, UINT mouseMessage) {
    double segment;
    const double finished = m_graphic.TotalLength(segment);
    const double total = finished + segment;
    const HCURSOR cursor = IsDragging() || total == 0 ? nullptr : m_graphic.GetPainter().GetCursor(total, segment);
    if (!cursor)
        return JQToolShiftBase::OnSetCursor(hitTest, mouseMessage);
    SetCursor(cursor);
    return true;
}

} // namespace jqMap
