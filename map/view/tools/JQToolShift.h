#pragma once

#include "map/view/tools/JQToolShiftBase.h"

namespace jqMap {

/// Moves the map from the press on: kToolPan with the pointer, an edge tool step by step towards its border.
class JQToolShift : public JQToolShiftBase {
public:
    JQToolShift(IJQMapView& view, int number);

    std::wstring GetName() const override;
    bool OnLButtonDown(POINT point, UINT) override { return Drag(point, point); }

private:
    bool IsFreePan() const override { return GetId() == kToolPan; }
};

} // namespace jqMap
