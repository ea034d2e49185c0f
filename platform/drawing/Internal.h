#pragma once

// What the other areas of the platform layer need from drawing. Not for use outside `platform`.

#include "platform/drawing/Icons.h"
#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"

#include <memory>
#include <string>
#include <string_view>

using cairo_t = struct _cairo;

namespace Platform {

/// A context for a window, deleted with DeleteDC. Its device point (0, 0) is the surface's unit `origin`, and it never
/// draws outside `visible`, which is in the surface's units. Over a null surface it only measures.
HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, Region visible);

/// Points a context from CreateSurfaceDC at other pixels, as after its window was resized; its state stays.
void RetargetSurfaceDC(HDC dc, std::shared_ptr<Surface> surface, POINT origin, Region visible);

/// The size that GetDeviceCaps reports for screen and memory contexts; 1920 x 1080 until it is set.
void SetScreenSize(SIZE size);

/// How fine windows and the bitmaps made for them are from now on; plain until it is set.
void SetScreenFineness(Fineness fineness);
Fineness ScreenFineness();

/// The region behind a handle, valid until that is deleted; null for a bad handle.
Region* FindRegion(HRGN region);

/// The pixels of a bitmap; null for a bad handle.
std::shared_ptr<Surface> FindBitmapSurface(HBITMAP bitmap);

struct IconPicture {
    Surface pixels; ///< Top-down; the colours are not multiplied by their alpha.
    POINT hotSpot;  ///< In units.
    bool isCursor;
};

/// The handle is freed with DestroyIcon.
HICON CreateIconFromPicture(IconPicture picture);

/// Null for a bad handle.
std::shared_ptr<const IconPicture> FindIconPicture(HICON icon);

/// Lets cairo draw on a device context, in its logical coordinates and within its clipping. Keep it only for one
/// stretch of drawing: it does not follow later changes of origin, clipping or bitmap. After drawing through the
/// device context in between, call cairo_surface_mark_dirty.
class CairoContext {
public:
    /// With a bad handle, or a context without pixels, drawing shows nowhere.
    explicit CairoContext(HDC dc);
    ~CairoContext();

    CairoContext(const CairoContext&) = delete;
    CairoContext& operator=(const CairoContext&) = delete;

    cairo_t* Get() const { return m_cairo; }

private:
    std::shared_ptr<Surface> m_surface;
    cairo_t* m_cairo;
};

/// The installed family that stands in for a face such as "Tahoma", "Arial Cyr" or "serif". Case is ignored; an empty
/// name gives the dialog font's family, and any other is returned as it is. Both are UTF-8.
std::string MapFontFamily(std::string_view face);

bool SaveAsPng(const Surface& surface, const std::string& path);

} // namespace Platform
