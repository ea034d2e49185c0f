#pragma once

#include "ui/frame/search/IVeskSearchControl.h"

class VeskBaseViewFrame;

namespace jqMap {
class ToolCircleGraphic;
}

/// The circle on the map as a criterion. Clearing leaves it there.
class RadiusSearchControl final : public IVeskSearchControl {
public:
    explicit RadiusSearchControl(const VeskBaseViewFrame& frame) : m_frame(frame) {}

    bool ClearEnabled() const override { return false; }
    void Clear() override {}
    bool SearchEnabled() const override { return FindCircle(); }
    /// Also ends the use of the circle's tool.
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

private:
    /// Null while none is drawn.
    const jqMap::ToolCircleGraphic* FindCircle() const;

    const VeskBaseViewFrame& m_frame;
};
