#pragma once

#include "map/view/callouts/ICalloutDrawHelper.h"

namespace jqMap {

/// The look of a callout whose owner brings none: a white balloon with a soft shadow, a heading with the buttons, and
/// a strip of tabs. Without a title of its own, a callout of one tab is headed by that tab's. Headers that do not fit
/// are left out, never the active one; the menu has them all.
class DefaultCalloutDrawHelper final : public ICalloutDrawHelper {
public:
    void DrawCallout(HDC dc, IJQGraphic& graphic) override;
    void LayoutCallout(IJQGraphic& graphic) override;
    /// Returns when the menu has closed.
    void ShowCalloutMenu(int x, int y, const RECT& button, IJQGraphic& graphic) override;
    int GetShadowExtent() const override;
};

} // namespace jqMap
