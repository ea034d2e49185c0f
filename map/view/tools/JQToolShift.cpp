#include "map/view/tools/JQToolShift.h"

#include "map/view/tools/ToolResources.h"

#include <algorithm>

namespace jqMap {
namespace {

struct PanKind {
    int number;
    const wchar_t* name;
    POINT step;
    WORD cursor;
};

constexpr PanKind kPanKinds[] = {
    {kToolPan, L"PAN", {0, 0}, kCursorPan},
    {kToolPanLeft, L"PANL", {-kPanStep, 0}, kCursorPanLeft},
    {kToolPanRight, L"PANR", {kPanStep, 0}, kCursorPanRight},
    {kToolPanTop, L"PANT", {0, -kPanStep}, kCursorPanTop},
    {kToolPanBottom, L"PANB", {0, kPanStep}, kCursorPanBottom},
    {kToolPanLeftTop, L"PANLT", {-kPanStep, -kPanStep}, kCursorPanLeftTop},
    {kToolPanLeftBottom, L"PANLB", {-kPanStep, kPanStep}, kCursorPanLeftBottom},
    {kToolPanRightTop, L"PANRT", {kPanStep, -kPanStep}, kCursorPanRightTop},
    {kToolPanRightBottom, L"PANRB", {kPanStep, kPanStep}, kCursorPanRightBottom},
};

PanKind KindOf(int number) {
    const auto found = std::ranges::find(kPanKinds, number, &PanKind::number);
    return found == std::end(kPanKinds) ? PanKind{number, L"PAN_UNKNOWN", {}, 0} : *found;
}

} // namespace

JQToolShift::JQToolShift(IJQMapView& view, int number)
    : JQToolShiftBase(view, number, KindOf(number).cursor, KindOf(number).step) {}

std::wstring JQToolShift::GetName() const {
    return KindOf(GetId()).name;
}

} // namespace jqMap
