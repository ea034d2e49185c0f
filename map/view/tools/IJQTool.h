#pragma once

#include "platform/Types.h"

#include <string>

namespace jqMap {

class IJQDevice;

/// The numbers of the standard tools. Plug-ins know them.
enum ToolNumber : int {
    kUnnumberedTool = -1,
    kToolZoomIn = 2,
    kToolZoomOut = 3,
    kToolPan = 4,
    kToolMeasure = 5,
    kToolSelect = 7, ///< no standard tool has it; Ctrl and Shift treat it like kToolIdentify
    kToolCircle = 11,
    kToolIdentify = 20,
    kToolPrint = 22,
    // The edge tools
    kToolPanLeft = 24,
    kToolPanRight,
    kToolPanTop,
    kToolPanBottom,
    kToolPanLeftTop,
    kToolPanLeftBottom,
    kToolPanRightTop,
    kToolPanRightBottom,
};

/// Pixels by which a key or an edge tool moves the map.
constexpr int kPanStep = 30;

/// What the mouse and the keys do on the map. Points are client coordinates, `keys` the MK_ bits of the message; the
/// answer tells whether the message was handled.
class IJQTool {
public:
    virtual ~IJQTool() = default;

    virtual int GetId() const = 0;
    virtual std::wstring GetName() const = 0;
    virtual bool OnActivate(bool active) = 0;
    /// Drops whatever the tool has drawn or collected.
    virtual bool Reset() = 0;

    virtual bool OnKeyDown(UINT key, UINT repeats, UINT flags) = 0;
    virtual bool OnKeyUp(UINT key, UINT repeats, UINT flags) = 0;
    virtual bool OnRButtonDown(POINT point, UINT keys) = 0;
    virtual bool OnLButtonDown(POINT point, UINT keys) = 0;
    virtual bool OnLButtonDblClk(POINT point, UINT keys) = 0;
    virtual bool OnLButtonUp(POINT point, UINT keys) = 0;
    virtual bool OnMButtonDown(POINT point, UINT keys) = 0;
    virtual bool OnMButtonUp(POINT point, UINT keys) = 0;
    virtual bool OnMouseMove(POINT point, UINT keys) = 0;
    virtual bool OnSetCursor(UINT hitTest, UINT mouseMessage) = 0;

    /// Over the map and its graphics, on every paint while the tool is current or DrawsWhenInactive.
    virtual void Draw(IJQDevice& device) = 0;
    virtual bool DrawsWhenInactive() const = 0;
    virtual bool DrawsOnOutputDevice() const = 0;
    virtual void DrawOnOutputDevice(IJQDevice& device) = 0;
};

} // namespace jqMap
