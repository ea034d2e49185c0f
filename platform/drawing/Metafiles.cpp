#include "platform/drawing/Metafiles.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/drawing/vector/PaperGround.h"
#include "platform/drawing/vector/RecordedLetters.h"

using namespace Platform;

namespace {

constexpr int kHundredthsPerInch = 2540;

/// Far too little to be seen. It keeps cairo from rounding a plain scale to 1/256 where it replays shapes, which would
/// then miss their texts by some millimetres of a page.
constexpr double kLeastShear = 1e-9;

/// Cairo puts letters on whole pixels, which parts and crowds those of text that is played smaller. So that is drawn on
/// pixels that are this many times as narrow.
constexpr int kFineness = 4;

struct Metafile {
    std::shared_ptr<cairo_surface_t> recording;
    RECT bounds; ///< The frame, in the recording's pixels.
};

RECT Converted(const RECT& rect, int from, int to) {
    return {MulDiv(rect.left, to, from), MulDiv(rect.top, to, from), MulDiv(rect.right, to, from),
            MulDiv(rect.bottom, to, from)};
}

/// Each pixel is the mean of those that lie side by side in its place.
CairoSurface Narrowed(cairo_surface_t* fine, int width, int height) {
    CairoSurface picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    if (cairo_surface_status(picture.get()) != CAIRO_STATUS_SUCCESS)
        return picture;
    cairo_surface_flush(fine);
    for (int y = 0; y < height; ++y) {
        const BYTE* from = cairo_image_surface_get_data(fine) + y * cairo_image_surface_get_stride(fine);
        BYTE* to = cairo_image_surface_get_data(picture.get()) + y * cairo_image_surface_get_stride(picture.get());
        for (int x = 0; x < width; ++x, from += 4 * kFineness) {
            for (int channel = 0; channel < 4; ++channel) {
                int sum = kFineness / 2;
                for (int part = 0; part < kFineness; ++part)
                    sum += from[4 * part + channel];
                *to++ = static_cast<BYTE>(sum / kFineness);
            }
        }
    }
    cairo_surface_mark_dirty(picture.get());
    return picture;
}

/// Within the clip of `cairo`, which draws on pixels.
void PaintFinely(cairo_t* cairo, cairo_surface_t* recording) {
    cairo_matrix_t stretch;
    cairo_get_matrix(cairo, &stretch);
    cairo_identity_matrix(cairo);
    double left = 0, top = 0, right = 0, bottom = 0;
    cairo_clip_extents(cairo, &left, &top, &right, &bottom);
    const int width = static_cast<int>(right - left), height = static_cast<int>(bottom - top);
    if (width <= 0 || height <= 0)
        return;

    const CairoSurface fine(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width * kFineness, height));
    const Cairo onFine(cairo_create(fine.get()));
    cairo_scale(onFine.get(), kFineness, 1);
    cairo_translate(onFine.get(), -left, -top);
    cairo_transform(onFine.get(), &stretch);
    cairo_set_source_surface(onFine.get(), recording, 0, 0);
    cairo_paint(onFine.get());
    if (cairo_status(onFine.get()) == CAIRO_STATUS_SUCCESS) {
        cairo_set_source_surface(cairo, Narrowed(fine.get(), width, height).get(), left, top);
    } else { // Too wide a picture, for one.
        cairo_set_matrix(cairo, &stretch);
        cairo_set_source_surface(cairo, recording, 0, 0);
    }
    cairo_paint(cairo);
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
    if (FindContext(dc)->page)
        PaperGround::Begin(recording.get());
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

    const RECT target = context->ToSurface(*rect);
    const Cairo cairo = CreateCairo(*context);
    ClipToRegion(cairo.get(), target);
    const cairo_matrix_t stretch{static_cast<double>(Width(target)) / Width(metafile->bounds),
                                 0,
                                 kLeastShear,
                                 static_cast<double>(Height(target)) / Height(metafile->bounds),
                                 static_cast<double>(target.left),
                                 static_cast<double>(target.top)};
    cairo_transform(cairo.get(), &stretch);
    cairo_surface_t* recording = metafile->recording.get();
    PlayLetters(*context, cairo.get(), recording, [&] {
        if (!context->Sheet() && stretch.xx < 1)
            return PaintFinely(cairo.get(), recording);
        cairo_set_source_surface(cairo.get(), recording, 0, 0);
        cairo_paint(cairo.get());
    });
    return cairo_status(cairo.get()) == CAIRO_STATUS_SUCCESS || Refuse(ERROR_NOT_ENOUGH_MEMORY);
}

BOOL DeleteEnhMetaFile(HENHMETAFILE metafile) {
    return FindObject<Metafile>(metafile) && RemoveObject(metafile);
}
