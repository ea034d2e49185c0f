#pragma once

#include "platform/Types.h"

namespace jqMap {

class IJQGraphic;
class JQCallout;
struct ToolTipInfo;

/// Decides how a callout looks and where its parts lie. A graphic that is no JQCallout is ignored.
class ICalloutDrawHelper {
public:
    virtual ~ICalloutDrawHelper() = default;

    /// Paints everything, the active tab's page too.
    virtual void DrawCallout(HDC dc, IJQGraphic& callout) = 0;
    /// From the content rectangle, sets the outer, grip and menu button rectangles, those of the buttons and of the
    /// tabs' headers, and the strip's. With a single tab there is neither menu button nor strip.
    virtual void LayoutCallout(IJQGraphic& callout) = 0;
    /// Opens the list of tabs at a screen point, keeping it off the rectangle, and tells JQCallout::SetMenuOpen.
    virtual void ShowCalloutMenu(int x, int y, const RECT& button, IJQGraphic& callout) = 0;
    /// The callout goes while that list is open.
    virtual void CloseCalloutMenu() = 0;

    /// By how many pixels the drawing reaches beyond the callout's bounds. The callout has that repainted too.
    virtual int GetShadowExtent() const { return 0; }
    /// Above a page of this width the title and all headers fit. A callout that sizes itself takes it if it may.
    virtual int GetWantedPageWidth(const JQCallout&) const { return 0; }
    /// The whole of the title, or of the header, that is shown shortened at the point.
    virtual bool GetCutText(const JQCallout&, POINT, ToolTipInfo&) const { return false; }
    /// A placed callout has taken the size of another tab. It may be moved here.
    virtual void OnCalloutFitted(JQCallout&) {}
};

} // namespace jqMap
