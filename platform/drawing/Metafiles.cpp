#include "platform/drawing/Metafiles.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/drawing/vector/RecordedLetters.h"

using namespace Platform;

namespace {

constexpr int kHundredthsPerInch = 2540;

/// Far too little to be seen. It keeps cairo from rounding a plain scale to 1/256 where it replays shapes, which would
/// then miss their texts by some millimetres of a page.
constexpr double kLeastShear = 1e-9;

struct Metafile {
    std::shared_ptr<cairo_surface_t> recording;
    RECT bounds; ///< The frame, in the recording's pixels.
};

RECT Converted(const RECT& rect, int from, int to) {
    return {MulDiv(rect.left, to, from), MulDiv(rect.top, to, from), MulDiv(rect.right, to, from),
            MulDiv(rect.bottom, to, from)};
}

} // namespace

HDC CreateEnhMetaFileW(HDC reference, const RECT* frame) {
    const HDC dc = CreateCompatibleDC(reference);
    if (!dc)
        return nullptr;
    const RECT bounds = Converted(*frame, kHundredthsPerInch, GetDeviceCaps(dc, LOGPIXELSX));
    if (IsRectEmpty(&bounds)) {
        DeleteDC(dc);
        return Refuse<HDC>(ERROR_INVALID_PARAMETER);
    }

    const cairo_rectangle_t extents{0, 0, static_cast<double>(Width(bounds)), static_cast<double>(Height(bounds))};
    CairoSurface recording(cairo_recording_surface_create(CAIRO_CONTENT_COLOR_ALPHA, &extents));
    FindContext(dc)->AttachSheet(VectorSheet{.surface = std::move(recording), .offset = {-bounds.left, -bounds.top}},
                                 bounds);
    return dc;
}

HENHMETAFILE CloseEnhMetaFile(HDC dc) {
    const DeviceContext* context = FindContext(dc);
    if (!context || !context->Sheet() || context->document)
        return Refuse<HENHMETAFILE>(ERROR_INVALID_HANDLE);

    const RECT bounds = context->Visible().Bounds();
    Metafile metafile{context->Sheet()->surface, bounds};
    DeleteDC(dc);
    return AddObject<HENHMETAFILE>(std::move(metafile));
}

BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE handle, const RECT* rect) {
    const DeviceContext* context = FindContext(dc);
    const Metafile* metafile = FindObject<Metafile>(handle);
    if (!context || !metafile)
        return FALSE;
    if (IsRectEmpty(rect))
        return TRUE;

    const RECT target = Shifted(*rect, context->Origin());
    const Cairo cairo = CreateCairo(*context);
    ClipToRegion(cairo.get(), target);
    const cairo_matrix_t stretch{static_cast<double>(Width(target)) / Width(metafile->bounds),
                                 0,
                                 kLeastShear,
                                 static_cast<double>(Height(target)) / Height(metafile->bounds),
                                 static_cast<double>(target.left),
                                 static_cast<double>(target.top)};
    cairo_transform(cairo.get(), &stretch);
    cairo_set_source_surface(cairo.get(), metafile->recording.get(), 0, 0);
    PlayLetters(*context, cairo.get(), metafile->recording.get(), [&] { cairo_paint(cairo.get()); });
    return cairo_status(cairo.get()) == CAIRO_STATUS_SUCCESS || Refuse(ERROR_NOT_ENOUGH_MEMORY);
}

BOOL DeleteEnhMetaFile(HENHMETAFILE metafile) {
    return FindObject<Metafile>(metafile) && RemoveObject(metafile);
}
