#pragma once

#include "map/view/callouts/ICalloutDrawHelper.h"

namespace jqMap {

class JQCallout;

/// Lays a callout out in fixed steps and draws it in flat colours: a white box, and grey for what is under the pointer.
class PlainCalloutHelper final : public ICalloutDrawHelper {
public:
    void DrawCallout(HDC dc, IJQGraphic& graphic) override;
    void LayoutCallout(IJQGraphic& graphic) override;
    /// Only marks the menu as open.
    void ShowCalloutMenu(int x, int y, const RECT& button, IJQGraphic& graphic) override;
    void CloseCalloutMenu() override { ++menusClosed; }

    int menusClosed = 0;
};

/// Does for a callout of the view's own what a listener does: gives it such a helper, and a place above its anchor.
void DressAndPlace(JQCallout& callout);

} // namespace jqMap
