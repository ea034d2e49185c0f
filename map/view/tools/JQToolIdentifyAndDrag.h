#pragma once

#include "map/view/tools/JQToolShiftBase.h"

namespace jqMap {

/// A click identifies what lies there; a drag moves the map.
class JQToolIdentifyAndDrag : public JQToolShiftBase {
public:
    explicit JQToolIdentifyAndDrag(IJQMapView& view);

    std::wstring GetName() const override { return L"IDENTIFY"; }
    void SetAltCursor(bool alternative);

private:
    void OnClick(POINT point) override;
};

} // namespace jqMap
