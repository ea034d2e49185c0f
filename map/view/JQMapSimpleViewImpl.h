#pragma once

#include "map/view/CachedMap.h"
#include "map/view/IJQMapView.h"

namespace jqMap {

class INotifyDrawing;

/// Whether the user has pressed something, or another program has called: neither waits until a picture is at its best.
bool IsAnybodyWaiting();

/// Sleeps, if nobody waits; false as soon as somebody does.
bool Rest(DWORD milliseconds);

/// The half of a view that needs no user: the project, the devices, the extent and the cached map.
///
/// A plug-in that is asked for its part of the picture may call the view, and let messages in. So drawing is entered
/// once at a time: what comes meanwhile is noted, and drawn afterwards.
class JQMapSimpleViewImpl : public IJQMapView {
public:
    void Create(HINSTANCE module, std::wstring name, bool standardTools, int defaultTool) override;
    void Destroy() override;
    const std::wstring& GetName() const override { return m_name; }
    bool HasWindow() const override { return m_window != nullptr; }
    void SetWindow(HWND window) override { m_window = window; }
    HWND GetWindow() const override { return m_window; }
    void SetProject(IJQMapProject* project) override;
    IJQMapProject* GetProject() const override { return m_project; }
    JQTransformationDevice* GetTransformationDevice() const override { return m_transformationDevice.get(); }

    void OnSize(UINT type, int width, int height) override;
    void FreezeSize(bool frozen) override;

    void RedrawMap() override;
    void SetDirty() override { m_cachedMap.OnChanged(); }
    void Invalidate() override { InvalidateArea(nullptr, false); }
    void InvalidateArea(const RECT* area, bool now) override;
    bool HasDrawingFailed() const override { return m_drawingFailed; }
    void SetAntialiasing(bool on) override;
    bool GetAntialiasing() const override { return m_antialiasing; }
    bool DrawOnDevice(IJQDevice& device) override;
    bool DrawToDC(HDC dc, const GeoRect& rect, RECT& area) override;

    GeoRect GetExtent() const override;
    void SetExtentRect(const std::optional<GeoRect>& rect) override;
    void FlashObject(tagGeoPoint centre, int scale, ExtentChange how = {}, bool flash = false) override;
    void EnsureVisible(const GeoRect& rect) override;

    int GetCurrentScale() const override;
    int GetMinScale() const override;
    int GetMaxScale() const override;
    int GetFitScale(const GeoRect& rect) const override;
    GeoRect ClampRect(const GeoRect& rect) const override;
    GeoRect FitExtent(const GeoRect& rect) const override;
    GeoRect GetRectForScale(tagGeoPoint centre, int scale) const override;

    int GetSelectionCount() const override;

protected:
    /// The devices show another part of the map.
    virtual void UpdateGraphicPositions() = 0;

    /// Around all that draws on the map device. At its end the devices take what has changed meanwhile.
    class Drawing {
    public:
        explicit Drawing(JQMapSimpleViewImpl& view);
        Drawing(const Drawing&) = delete;
        Drawing& operator=(const Drawing&) = delete;
        ~Drawing();

    private:
        JQMapSimpleViewImpl& m_view;
        /// The window may be closed meanwhile.
        const std::shared_ptr<JQMapDevice> m_mapDevice;
        const std::shared_ptr<JQTransformationDevice> m_transformationDevice;
    };

    bool IsDrawing() const { return m_drawing; }

    /// Zooms out if it must, and else only moves.
    void ShowWhole(const GeoRect& rect);

    /// The window's timer that runs out when nothing has been drawn for a while. Its message belongs to OnRest.
    static constexpr UINT_PTR kRestTimer = 2;
    /// Gives back the memory that only drawing needs.
    void OnRest();

    /// Shows the map at once where it is now.
    void ShowMovedMap();
    /// Draws the project into the cache, if the window is visible; answers whether it did.
    bool RenderMap();
    /// The drawing itself, as far as the progress lets it go. Damaged data end it early and raise nothing.
    void DrawIntoCache(INotifyDrawing* progress);
    /// The map device holding a copy of the cached map, which is brought up to date first, at least within the area.
    /// Null when the window has been closed meanwhile.
    JQMapDevice* BeginComposition(const RECT& area);

    bool HasDevices() const { return m_mapDevice != nullptr; }
    /// Drawing on it starts with BeginComposition.
    JQMapDevice& GetMapDevice() const { return *m_mapDevice; }
    const CachedMap& GetCachedMap() const { return m_cachedMap; }
    /// Empty without devices.
    RECT GetDeviceRect() const;
    /// The desktop's without a window.
    RECT GetClientArea() const;

private:
    void ResizeDevices(const RECT& rect);
    void OnPlaceChanged();
    /// For the next picture: as fine as the screen is now, and smooth unless it must be quick.
    void ChooseQuality();
    SIZE GetPixelsAlongMapAxes() const;
    double GetUnitsPerPixel(const GeoRect& rect) const;
    void Flash(tagGeoPoint point);

    std::wstring m_name;
    IJQMapProject* m_project = nullptr;
    HWND m_window = nullptr;
    // Both exist or neither, and both show the same, except that the first stays as it is while the map is drawn.
    std::shared_ptr<JQMapDevice> m_mapDevice;
    std::shared_ptr<JQTransformationDevice> m_transformationDevice;
    bool m_drawing = false;
    CachedMap m_cachedMap;
    bool m_drawingFailed = false;
    bool m_sizeFrozen = false;
    bool m_antialiasing = false;
};

} // namespace jqMap
