#pragma once

#include "core/Exceptions.h"
#include "map/view/PointedThing.h"
#include "platform/Types.h"

#include <memory>
#include <string>
#include <vector>

namespace jqMap {

class IJQDevice;
class JQRaster;

struct ToolTipInfo {
    std::wstring title;
    std::wstring text;
    std::shared_ptr<JQRaster> image;
    RECT area{}; ///< the tip holds while the pointer stays in here; client coordinates
};

/// Something in the map's window that is offered its messages before the current tool.
class IActiveElement {
public:
    virtual ~IActiveElement() = default;

    /// True keeps the message from everything below.
    virtual bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual bool GetToolTip(POINT /*point*/, ToolTipInfo& /*tip*/) { return false; }
};

/// A panel or control that lies over the map and its graphics, and does not move with them.
class IGUIElement : public IActiveElement {
public:
    virtual void DrawOnDC(HDC dc) = 0;
};

/// An overlay: drawn anew over the cached map on every paint.
class IJQGraphic : public IActiveElement {
public:
    /// The view does not call it, and only a graphic that can do without a device has it.
    virtual void DrawOnDC(HDC) { throw tstd::umsgexception(L"Not implemented"); }
    /// The device's pixels are the client area's. Only what falls into its context's clip box will be shown.
    virtual void Draw(IJQDevice& device) = 0;
    /// After every change of the visible extent.
    virtual void UpdatePosition() {}
    /// What it shows there; nothing where the map under it is meant. Asking changes nothing.
    virtual std::optional<PointedThing> FindThingAt(POINT /*point*/, tagGeoPoint /*place*/) { return {}; }
    /// Whether a tool that the user has taken up gets the mouse over it too, as over the map.
    virtual bool LeavesMouseToTools() const { return false; }
    /// For printing and export.
    virtual void DrawOnOutputDevice(IJQDevice&) {}
    /// In client coordinates; may be empty.
    virtual RECT GetBounds() { return {}; }
    /// The places that balloons leave free for it, in pixels of the device, which may show another part of the map.
    virtual std::vector<RECT> GetReservedPlaces(IJQDevice&) const { return {}; }

    /// A graphic with a fixed name ignores it.
    virtual void SetName(const std::string&) {}
    virtual std::string GetName() const = 0;
    /// A higher one is drawn later and gets messages earlier. It must not change while the graphic is in a view.
    virtual int GetZOrder() const = 0;
    /// False: the view announces the graphic to its sink, and deletes it on removal.
    virtual bool IsOwnedElsewhere() const = 0;
};

} // namespace jqMap
