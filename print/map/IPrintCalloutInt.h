#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "print/elements/IPrintElement.h"

class IMapCoordinateConverter;
struct PrintCalloutPlace;

namespace jqMap {
class JQCallout;
}

namespace Private {

/// A callout of the map on paper. It is a print element too: the card with its content, while only its number stands on
/// the map.
class IPrintCalloutInt {
public:
    enum ViewMode : int { Simple = 0, Full = 1 };

    virtual ~IPrintCalloutInt() = default;

    /// What stands on the map in the simple view, as HTML.
    virtual void SetLabel(const std::wstring& label) = 0;

    virtual void SetViewMode(ViewMode mode) = 0;
    virtual ViewMode GetViewMode() const = 0;
    virtual void SetPrintingEnabled(bool enabled) = 0;
    virtual bool IsPrintingEnabled() const = 0;

    /// Renders the content for the context's resolution, before it is painted there.
    virtual void PrepareContent(HDC dc) = 0;
    /// A callout that is too large for the page goes to the simple view, and stays there.
    virtual void FitToPage(HDC dc, const RECT& pageRect) = 0;

    /// The card is made anew when it is next needed. With its pictures it can take much memory.
    virtual void ForgetCard() = 0;

    // Its place beside the others; the house is the map's to know.

    virtual PrintCalloutPlace GetPlace(const IMapCoordinateConverter& view) const = 0;
    virtual void SetPlace(const PrintCalloutPlace& place) = 0;
    /// It may be placed anew, unless the user has dragged it.
    virtual void ForgetPlace() = 0;

    virtual void Paint(HDC dc, const IMapCoordinateConverter& view) = 0;
    /// Lets the user drag the callout in the preview. True when it has dealt with the message.
    virtual bool HandleMouse(UINT message, WPARAM wParam, LPARAM lParam, const IMapCoordinateConverter& view) = 0;

    // In the preview's window, as of the last painting.
    virtual RECT GetRect() const = 0;
    /// With the pointer.
    virtual RECT GetBounds() const = 0;

    virtual jqMap::tagGeoPoint GetAnchor() const = 0;
    /// At first it is that of the callout on the screen.
    virtual void SetAnchor(jqMap::tagGeoPoint anchor) = 0;
    /// Null once it has closed.
    virtual const jqMap::JQCallout* GetCallout() const = 0;

    virtual void AddPreviewCommands(VeskCore::IControlSet& menu) = 0;
};

} // namespace Private
