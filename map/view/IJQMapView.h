#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "platform/Types.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace jqMap {

class IActiveElement;
class IBalloonPlacedEngine;
class IGUIElement;
class IJQDevice;
class IJQGraphic;
class IJQMapProject;
class IJQResourceManager;
class IJQTool;
class ILrdNotification;
class JQTransformationDevice;
struct PointedThing;
struct ToolTipInfo;

/// How the view comes to another extent.
struct ExtentChange {
    bool notify = true;   ///< the sink hears of it
    bool remember = true; ///< the extent that is left goes into the back history
    bool animate = true;  ///< by a flight, if the project has kParamAnimatedNavigation
};

/// What follows a change of the selection or of the identified object.
struct SelectionChange {
    bool notify = true;
    bool redraw = true;
};

enum class SelectMode { Select = 1, Identify = 2 };

/// What ZoomToSelection shows.
enum class ZoomTarget { Both, Selected, Identified };

enum SelectionFlags { kSelectionAdds = 0x02, kNextSelectionAdds = 0x80 };

/// The view's timer on its window: a drag moves the map at its ticks.
constexpr UINT_PTR kViewTimer = 1;

/// A map project shown in a window that belongs to someone else (see ViewWindow). Everything runs on that window's
/// thread. Without a project, operations do nothing and rectangles come out empty. Scales are denominators.
class IJQMapView {
public:
    virtual ~IJQMapView() = default;

    // Life: SetWindow, Create, SetProject ... Destroy, after which Create may be called again.

    /// Cursors and pictures come from the module.
    virtual void Create(HINSTANCE module, std::wstring name, bool standardTools, int defaultTool) = 0;
    virtual void Destroy() = 0;
    virtual const std::wstring& GetName() const = 0;
    virtual bool HasWindow() const = 0;
    virtual void SetWindow(HWND window) = 0;
    virtual HWND GetWindow() const = 0;
    /// Shows the whole map. The project stays the caller's, and must live until it is replaced by another or by null.
    virtual void SetProject(IJQMapProject* project) = 0;
    virtual IJQMapProject* GetProject() const = 0;
    /// Converts between the map and the client area; null without a project.
    virtual JQTransformationDevice* GetTransformationDevice() const = 0;
    virtual IJQResourceManager& GetResourceManager() = 0;
    /// Not owned; may be null.
    virtual void SetNotificationSink(ILrdNotification* sink) = 0;
    virtual ILrdNotification* GetNotificationSink() const = 0;

    // The window's messages

    /// True when the message was handled. A drag runs to its end within the call.
    virtual bool WindowProc(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual void OnSize(UINT type, int width, int height) = 0;
    /// While frozen the map keeps its size, whatever the window does.
    virtual void FreezeSize(bool frozen) = 0;
    virtual bool GetToolTip(POINT point, ToolTipInfo& tip) = 0;

    // Painting. The map is drawn into a cache; every paint lays graphics, tools and GUI elements over a copy of that.

    virtual void Paint(HDC dc) = 0;
    /// Copies a part of the window's picture, without the GUI elements.
    virtual void PaintTo(HDC dc, int x, int y, int sourceX, int sourceY, int width, int height) = 0;
    /// Shows the cached map moved by (-dx, -dy), under the GUI elements alone.
    virtual void Scroll(HDC dc, int dx, int dy) = 0;
    /// Draws the map into the cache and repaints the window at once.
    virtual void RedrawMap() = 0;
    /// The map is drawn anew at the next paint.
    virtual void SetDirty() = 0;
    /// Enough when only overlays have changed. A null area is the whole window.
    virtual void Invalidate() = 0;
    virtual void InvalidateArea(const RECT* area, bool now) = 0;
    /// Whether the last drawing stopped at damaged data; the window then shows what had been drawn until there.
    virtual bool HasDrawingFailed() const = 0;
    virtual void SetAntialiasing(bool on) = 0;
    virtual bool GetAntialiasing() const = 0;
    /// For printing and export: the map and the overlays over what the device holds. Damaged data raise their error.
    virtual bool DrawOnDevice(IJQDevice& device) = 0;
    /// Fills the area with the map alone, around the given rectangle; the area becomes where that rectangle lies.
    virtual bool DrawToDC(HDC dc, const GeoRect& rect, RECT& area) = 0;

    // Navigation

    virtual GeoRect GetExtent() const = 0;
    /// No rectangle means the whole map. A flight holds the thread until it has arrived.
    virtual void SetExtent(const std::optional<GeoRect>& rect, ExtentChange how = {}) = 0;
    /// Only changes the devices and tells the graphics; nothing is drawn.
    virtual void SetExtentRect(const std::optional<GeoRect>& rect) = 0;
    /// By map units, as far as the map reaches; leaves no history.
    virtual void ShiftBy(int dx, int dy, bool notify) = 0;
    /// Centres the map on the point. A scale of 0 or less keeps the current one.
    virtual void FlashObject(tagGeoPoint centre, int scale, ExtentChange how = {}, bool flash = false) = 0;
    virtual void EnsureVisible(const GeoRect& rect) = 0;
    /// From farther out than a non-zero threshold the view comes to `scale`, if the objects fit into that.
    virtual void ZoomToSelection(ZoomTarget target, int scale, int threshold, int marginPercent, bool moveCursor) = 0;
    virtual void NavigateHistory(bool back) = 0;
    virtual bool CanNavigateHistory(bool back) const = 0;
    /// Puts into the back history an extent that was left by steps that did not remember it.
    virtual void RememberExtent(const GeoRect& extent) = 0;

    virtual int GetCurrentScale() const = 0;
    virtual int GetMinScale() const = 0;
    /// At which the whole map fits the window.
    virtual int GetMaxScale() const = 0;
    /// At which the rectangle fills the window.
    virtual int GetFitScale(const GeoRect& rect) const = 0;
    /// Shifted into the map, or cut to it where it is larger.
    virtual GeoRect ClampRect(const GeoRect& rect) const = 0;
    /// Widened about its centre to the window's proportions.
    virtual GeoRect FitExtent(const GeoRect& rect) const = 0;
    virtual GeoRect GetRectForScale(tagGeoPoint centre, int scale) const = 0;

    // Tools, numbered as in IJQTool.h

    virtual void SelectDefaultTool() = 0;
    /// Returns the previous number.
    virtual int SetCurrentTool(int number) = 0;
    /// While the pointer is at the window's border, the tool that the edge tool has interrupted.
    virtual int GetCurrentToolId() const = 0;
    /// For 0 the tool that gets the next message, which Ctrl and Shift may change. Null when there is none.
    virtual IJQTool* GetTool(int number) const = 0;
    /// In any case.
    virtual IJQTool* GetToolByName(std::wstring_view name) const = 0;
    /// Returns a number that no view has given out before; a JQToolBase made with kUnnumberedTool takes it.
    virtual int AddTool(std::unique_ptr<IJQTool> tool) = 0;
    /// Hands the tool back; null when it is not the view's.
    virtual std::unique_ptr<IJQTool> RemoveTool(IJQTool* tool) = 0;

    // Selection. Damaged data raise their error, except in ShowInfo.

    /// What is drawn on top there, for all that asks where the user points. Asking changes nothing.
    virtual PointedThing FindThingAt(tagGeoPoint point) = 0;
    /// Identifies its object, or nothing, as a click there does.
    virtual void IdentifyAt(tagGeoPoint point, SelectMode kind) = 0;
    virtual void SelectObject(int layerId, std::uint32_t objectId, SelectMode mode, SelectionChange how = {}) = 0;
    virtual void ClearIdentified(SelectionChange how = {}) = 0;
    virtual void ClearSelection(SelectionChange how = {}) = 0;
    /// Either pointer may be null; without an identified object both numbers become 0.
    virtual bool GetIdentified(int* layerId, std::uint32_t* objectId) const = 0;
    virtual int GetSelectionCount() const = 0;
    /// Of SelectionFlags; returns the new flags.
    virtual unsigned SetSelectionFlags(unsigned set, unsigned clear) = 0;
    /// Tells about the identified object at a screen point; (-1, -1) is the place of the last message.
    virtual void ShowInfo(int x, int y) = 0;

    // Graphics

    /// The view owns it from now on, unless it IsOwnedElsewhere. One that is there already stays once.
    virtual void AddGraphic(IJQGraphic* graphic) = 0;
    /// Does not invalidate. Its place stays, as null, until the next message, so that a walk by index may remove.
    virtual void RemoveGraphic(IJQGraphic* graphic) = 0;
    virtual void RemoveAllGraphics() = 0;
    /// Within its z-order. False when it is the very last, or the very first, already.
    virtual bool BringGraphicToFront(IJQGraphic* graphic, bool redraw) = 0;
    virtual bool SendGraphicToBack(IJQGraphic* graphic, bool redraw) = 0;
    virtual int GetGraphicCount() const = 0;
    /// Null for an empty place and beyond the count.
    virtual IJQGraphic* GetGraphic(int index) const = 0;
    virtual IJQGraphic* FindGraphic(std::string_view name) const = 0;
    /// Those that are not pinned.
    virtual void CloseCallouts() = 0;
    /// By the whole name in any case, or else by its exact beginning; with `all` the pinned ones too.
    virtual void CloseCalloutsByName(const char* name, bool exact, bool all) = 0;

    /// The graphic that shows the logo layers' balloons.
    virtual IBalloonPlacedEngine& GetBalloonEngine() = 0;

    // GUI elements and the mouse

    virtual void AddGUIElement(std::shared_ptr<IGUIElement> element) = 0;
    /// The element gets every message first, and mouse messages alone, until the capture is released or lost.
    virtual void SetCaptureElement(IActiveElement* element) = 0;
    virtual void ReleaseCaptureElement() = 0;
    /// The part of the client area that the panels leave free.
    virtual void SetControlsRect(const RECT& rect) = 0;
    virtual RECT GetControlsRect() const = 0;
    /// Whether callouts fit themselves to an activated tab; on at first.
    virtual bool GetOptionFlag() const = 0;
    virtual void SetOptionFlag(bool on) = 0;
};

/// The pointer's end is what destroys the view.
std::unique_ptr<IJQMapView> CreateMapView();

} // namespace jqMap
