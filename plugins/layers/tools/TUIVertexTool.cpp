#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "plugins/layers/tools/TUITool.h"

#include <cstdlib>

using namespace VeskCore;

namespace LumoLayer {

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

static RECT Square(POINT middle, LONG reach) {
    return {middle.x - reach, middle.y - reach, middle.x + reach, middle.y + reach};
}

/// Whether `at` is nearly where the line from `a` to `b` has the given place, along the axis in which it is longer.
static bool IsOnLine(POINT a, POINT b, POINT point) {
    constexpr double kNear = 2;
    const double width = b.x - a.x, height = b.y - a.y;
    if (std::abs(width) <= 1 || std::abs(height) <= 1)
        return true;
    const double across = point.x - a.x, down = point.y - a.y;
    return std::abs(width) >= std::abs(height) ? std::abs(across * height / width - down) <= kNear
                                               : std::abs(down * width / height - across) <= kNear;
}

static bool IsOnSegment(POINT a, POINT b, POINT point) {
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    return point.x >= left - 1 && point.x <= right + 1 && point.y >= top - 1 && point.y <= bottom + 1 &&
           IsOnLine(a, b, point);
}

TUIVertexTool::TUIVertexTool(TJQMap& map, std::vector<TMapPointRec>& target, FirstPointEvent onFirstPoint,
                             Cursor cursor, bool closed)
    : TUITool(map, target, std::move(onFirstPoint), cursor), FClosed(closed) {
    // Other programs close a figure by its first vertex, which would stay behind when the user drags that corner.
    if (FClosed && PointCount() > 1 && FMapPoints.front() == FMapPoints.back()) {
        FMapPoints.pop_back();
        FPointsBefore = FMapPoints;
        FCurrentIndex = PointCount() - 1;
    }
}

std::vector<POINT> TUIVertexTool::DevicePoints() const {
    std::vector<POINT> points;
    for (const TMapPointRec& point : FMapPoints)
        points.push_back(FMap.MapToDevice(point));
    return points;
}

void TUIVertexTool::HitVertex(POINT tip) {
    constexpr LONG kReach = 3;
    const auto points = DevicePoints();
    const auto hit = std::ranges::find_if(points, [&](POINT vertex) {
        const RECT square = Square(vertex, kReach);
        return PtInRect(&square, tip);
    });
    FHoverIndex = hit == points.end() ? kNone : static_cast<int>(hit - points.begin());
}

bool TUIVertexTool::HitSegment(POINT tip) {
    FHitSegment = kNone;
    const auto points = DevicePoints();
    for (int index = 1; index < std::ssize(points); ++index) {
        if (IsOnSegment(points[index - 1], points[index], tip)) {
            FHitSegment = index;
            return true;
        }
    }
    return FClosed && points.size() > 1 && IsOnSegment(points.back(), points.front(), tip);
}

void TUIVertexTool::InsertPoint(POINT tip) {
    const int last = PointCount() - 1;
    int index = FHitSegment;
    if (index == kNone)
        index = FCurrentIndex < 0 || FCurrentIndex >= last ? last + 1 : FCurrentIndex + 1;
    const TMapPointRec point = FMap.DeviceToMap(tip);
    FMapPoints.insert(FMapPoints.begin() + index, point);
    FCurrentIndex = index;
    if (index == 0)
        TellFirstPoint(point);
}

void TUIVertexTool::DeletePoint(int index) {
    if (index < 0 || index >= PointCount())
        return;
    if (index == 0 && PointCount() > 1)
        TellFirstPoint(FMapPoints[1]);
    FMapPoints.erase(FMapPoints.begin() + index);
    if (index == FCurrentIndex)
        FCurrentIndex = std::min(std::max(index - 1, 0), PointCount() - 1);
    // What lies under the mouse has other numbers now.
    EndDrag();
    FHoverIndex = FHitSegment = kNone;
    Redraw();
}

bool TUIVertexTool::Press(POINT tip) {
    HitVertex(tip);
    if (FHoverIndex == kNone) {
        // On the side that closes the figure.
        if (HitSegment(tip) && FHitSegment == kNone)
            FCurrentIndex = PointCount() - 1;
        InsertPoint(tip);
    } else {
        FCurrentIndex = FHoverIndex;
    }
    FMoveCount = 0;
    Redraw();
    return true;
}

void TUIVertexTool::Drag(POINT tip) {
    constexpr int kMovesPerPoint = 5;
    if (FHoverIndex == kNone) {
        if (++FMoveCount % kMovesPerPoint == 0)
            InsertPoint(tip);
    } else {
        FMapPoints[FHoverIndex] = FMap.DeviceToMap(tip);
        if (FHoverIndex == 0)
            TellFirstPoint(FMapPoints.front());
    }
    Redraw();
}

void TUIVertexTool::Hover(POINT tip) {
    HitVertex(tip);
    const bool onSegment = HitSegment(tip);
    ShowCursor(FHoverIndex != kNone ? Cursor::MovePoint : onSegment ? Cursor::AddPoint : FToolCursor);
}

void TUIVertexTool::Escape() {
    DeletePoint(FCurrentIndex == kNone ? FHoverIndex : FCurrentIndex);
}

void TUIVertexTool::DrawVertex(HDC dc, POINT middle, int index, COLORREF colour) const {
    const RECT square = Square(middle, index == FCurrentIndex ? 4 : 3);
    const HBRUSH brush = CreateSolidBrush(colour);
    FillRect(dc, &square, brush);
    DeleteObject(brush);
}

TUILineTool::TUILineTool(TJQMap& map, std::vector<TMapPointRec>& target, FirstPointEvent onFirstPoint)
    : TUIVertexTool(map, target, std::move(onFirstPoint), Cursor::Line, false) {}

void TUILineTool::Draw(IMapDevice*, HDC dc) {
    const auto points = DevicePoints();
    Select(dc, CreatePen(PS_SOLID, FLine.FLineWidth, FLine.FLineColor));
    Polyline(dc, points.data(), static_cast<int>(points.size()));
    for (int index = 0; index < std::ssize(points); ++index)
        DrawVertex(dc, points[index], index, kRed);
}

TUIPolyTool::TUIPolyTool(TJQMap& map, std::vector<TMapPointRec>& target, FirstPointEvent onFirstPoint)
    : TUIVertexTool(map, target, std::move(onFirstPoint), Cursor::Polygon, true) {}

void TUIPolyTool::SetLook(const TLineLook& line, const TFillLook& fill) {
    FLine = line;
    FFill = fill;
}

void TUIPolyTool::Draw(IMapDevice*, HDC dc) {
    const auto points = DevicePoints();
    const int count = static_cast<int>(points.size());
    Select(dc, FFill.FPolyMode == TFillLook::kArea ? GetStockObject(NULL_PEN)
                                                   : CreatePen(PS_SOLID, FLine.FLineWidth, FLine.FLineColor));
    Select(dc,
           FFill.FPolyMode == TFillLook::kOutline ? GetStockObject(NULL_BRUSH) : CreateSolidBrush(FFill.FFillColor));
    Polygon(dc, points.data(), count);

    const int next = (FCurrentIndex + 1) % count;
    for (int index = 0; index < count; ++index)
        DrawVertex(dc, points[index], index, index == next ? kBlue : kRed);
}

} // namespace LumoLayer
