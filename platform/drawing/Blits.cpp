#include "platform/drawing/Blits.h"

#include "platform/PluginCalls.h"
#include "platform/Rect.h"
#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/context/DibFormat.h"
#include "platform/drawing/context/Pictures.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/drawing/vector/VectorCanvas.h"

using namespace Platform;

namespace {

/// A raster operation's truth table, indexed by the bits of brush, source and target.
class RasterOperation {
public:
    explicit RasterOperation(DWORD code) : m_table(static_cast<BYTE>(HIWORD(code))) {}

    bool UsesSource() const { return ((m_table >> 2 ^ m_table) & 0x33) != 0; }
    bool UsesBrush() const { return ((m_table >> 4 ^ m_table) & 0x0F) != 0; }

    /// The mix mode that does the same, when no source is used.
    int AsMix() const { return ((m_table & 0x03) | (m_table >> 2 & 0x0C)) + 1; }

    Pixel operator()(Pixel brush, Pixel source, Pixel target) const {
        const auto choose = [](Pixel bits, Pixel ifClear, Pixel ifSet) { return (~bits & ifClear) | (bits & ifSet); };
        const auto entry = [this](int index) { return m_table >> index & 1 ? kColourBits : 0; };
        const auto half = [&](int first) {
            return choose(source, choose(target, entry(first), entry(first + 1)),
                          choose(target, entry(first + 2), entry(first + 3)));
        };
        return choose(brush, half(0), half(4));
    }

private:
    BYTE m_table;
};

/// `combine(target, source)` gives each pixel.
template <class Combine>
RowOperation EachPixel(Combine combine) {
    return [combine](Pixel* target, const Pixel* source, const Span& span) {
        std::transform(target, target + (span.right - span.left), source, target, combine);
    };
}

RowOperation RowOperationFor(DeviceContext& context, DWORD code) {
    if (code == SRCCOPY)
        return CopyRow;
    const RasterOperation operation(code);
    if (!operation.UsesBrush())
        return EachPixel([operation](Pixel target, Pixel source) { return operation(0, source, target); });
    const auto brush = context.BrushPaint(context.state.brush.value, R2_COPYPEN);
    return [operation, brush](Pixel* target, const Pixel* source, const Span& span) {
        for (int i = 0; brush && i < span.right - span.left; ++i) {
            if (const auto colour = brush->At(span.left + i, span.y))
                target[i] = operation(*colour, source[i], target[i]);
        }
    };
}

/// Passes on source pixels of one colour as `match` and all others as `other`.
RowOperation Thresholded(RowOperation operation, Pixel key, Pixel match, Pixel other) {
    return [=, row = std::vector<Pixel>()](Pixel* target, const Pixel* source, const Span& span) mutable {
        row.resize(span.right - span.left);
        for (std::size_t i = 0; i < row.size(); ++i)
            row[i] = (source[i] & kColourBits) == key ? match : other;
        operation(target, row.data(), span);
    };
}

RowOperation WithDepthConversion(RowOperation operation, const DeviceContext& target, const DeviceContext& source) {
    if (source.IsMonochrome() == target.IsMonochrome())
        return operation;
    if (target.IsMonochrome())
        return Thresholded(operation, ToPixel(source.state.backgroundColour), kColourBits, 0);
    return Thresholded(operation, 0, ToPixel(target.state.textColour), ToPixel(target.state.backgroundColour));
}

/// Nothing for an operation that cairo cannot do.
std::optional<PictureLook> LookOf(DWORD operation) {
    switch (operation) {
    case SRCCOPY: return PictureLook{.mix = R2_COPYPEN};
    case SRCAND: return PictureLook{.mix = R2_MASKPEN};
    case SRCPAINT: return PictureLook{.mix = R2_MERGEPEN};
    case SRCINVERT: return PictureLook{.mix = R2_XORPEN};
    default: return std::nullopt;
    }
}

/// What a blit does, for each of the two back ends.
struct Operation {
    RowOperation onRows;
    std::optional<PictureLook> look;
    bool mayAverage = false;
    bool showsAlpha = false;
};

BOOL DrawOnVectors(const DeviceContext& target, const Transfer& transfer, std::optional<PictureLook> look,
                   bool isMonochrome) {
    if (!look)
        return Refuse(ERROR_NOT_SUPPORTED);
    if (isMonochrome) {
        look->toPremultiplied = [&state = target.state, next = look->toPremultiplied](Pixel pixel) {
            return next(ToPixel(pixel & kColourBits ? state.backgroundColour : state.textColour));
        };
    }
    VectorCanvas(target).Draw(transfer, *look);
    return TRUE;
}

/// The source's pixels for an area of the target that is as large. Where a unit is no whole number of pixels, they go
/// as far as those of any other part, or a picture that is brought over in parts would not fit together.
Area PixelsFor(const DeviceContext& target, const Area& to, const DeviceContext& source, const Area& from) {
    const Fineness fineness = target.GetFineness();
    if (fineness.IsPlain() || source.Pixels() == target.Pixels())
        return OnSurface(source, from);
    const Point way = to.corner + target.Origin() - from.corner - source.Origin();
    Area pixels = OnSurface(target, to);
    pixels.corner = pixels.corner - Point{fineness.ToPixels(way.x), fineness.ToPixels(way.y)};
    // The source may be a pixel short. Then its last ones are repeated.
    pixels.width -= pixels.corner.x + pixels.width == source.Pixels()->Width() + 1;
    pixels.height -= pixels.corner.y + pixels.height == source.Pixels()->Height() + 1;
    return pixels;
}

/// The areas are in logical coordinates.
BOOL Blit(HDC targetDC, const Area& to, HDC sourceDC, const Area& from, const Operation& operation) {
    const DeviceContext* target = FindContext(targetDC);
    const DeviceContext* source = FindContext(sourceDC);
    if (!target || !source)
        return FALSE;
    if (source->DrawsVectors())
        return Refuse(ERROR_NOT_SUPPORTED);
    if (!source->Pixels() || target->Clip().IsEmpty())
        return TRUE;

    // A picture that is finer than its target shrinks even where the caller sees no change of size.
    const bool keepsSize = from.width == to.width && from.height == to.height;
    const bool isAsFine = source->GetFineness() == target->GetFineness();
    const bool keepsPixels = keepsSize && isAsFine;
    const bool averages = operation.mayAverage && !source->IsMonochrome() && !keepsPixels &&
                          (target->state.stretchMode == HALFTONE || keepsSize);
    const Transfer transfer{*source->Pixels(),
                            keepsPixels ? PixelsFor(*target, to, *source, from) : OnSurface(*source, from),
                            OnSurface(*target, to), averages, keepsPixels};
    if (operation.showsAlpha && DrawFinely(*target, transfer, true, *operation.look))
        return TRUE;
    if (target->DrawsVectors() || (operation.showsAlpha && MustEnlarge(*target, transfer)))
        return DrawOnVectors(*target, transfer, operation.look, source->IsMonochrome());
    transfer.Run(*target->Pixels(), target->Clip(), WithDepthConversion(operation.onRows, *target, *source));
    return TRUE;
}

/// A source whose colours exceed its alpha must not spill into the next channel.
Pixel SaturatedSum(Pixel a, Pixel b) {
    const auto sumTwo = [](Pixel x, Pixel y) {
        const Pixel sum = (x & kEvenBytes) + (y & kEvenBytes);
        return (sum | (sum >> 8 & 0x00010001) * 0xFF) & kEvenBytes;
    };
    return sumTwo(a, b) | sumTwo(a >> 8, b >> 8) << 8;
}

/// Most pixels of a picture are clear or opaque.
constexpr auto kBlendedByOwnAlpha = [](Pixel under, Pixel over) {
    if (AlphaOf(over) == kOpaque)
        return over;
    return over ? SaturatedSum(over, Scaled(under, kOpaque - AlphaOf(over))) : under;
};

} // namespace

BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD code) {
    DeviceContext* context = FindContext(dc);
    const RasterOperation operation(code);
    if (!context)
        return FALSE;
    if (operation.UsesSource())
        return Refuse(ERROR_INVALID_PARAMETER);
    const auto paint = operation.UsesBrush() ? context->BrushPaint(context->state.brush.value, operation.AsMix())
                                             : Paint{.mix = operation.AsMix()};
    if (paint)
        context->FillRect(RectOf(OnSurface(*context, {{x, y}, width, height})), *paint);
    return TRUE;
}

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD operation) {
    return StretchBlt(dc, x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD operation) {
    if (!RasterOperation(operation).UsesSource())
        return PatBlt(dc, x, y, width, height, operation);
    DeviceContext* context = FindContext(dc);
    return context && Blit(dc, {{x, y}, width, height}, source, {{sourceX, sourceY}, sourceWidth, sourceHeight},
                           {RowOperationFor(*context, operation), LookOf(operation), true});
}

int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO* info, UINT usage, DWORD operation) {
    DeviceContext* context = FindContext(dc);
    const auto format = DibFormat::From(info, usage);
    if (!context || !format || !bits)
        return 0;
    const HBITMAP bitmap = CreateDIBitmap(dc, &info->bmiHeader, CBM_INIT, bits, info, usage);
    const Bitmap* decoded = bitmap ? FindObject<Bitmap>(bitmap) : nullptr;
    if (!decoded)
        return 0;
    const Coordinate farRow = Coordinate{sourceY} + sourceHeight + (sourceHeight < 0 ? 1 : -1);
    const Coordinate top = format->IsBottomUp() ? format->Height() - 1 - farRow : sourceY;
    const Transfer transfer{*decoded->pixels,
                            {{sourceX, top}, sourceWidth, sourceHeight},
                            OnSurface(*context, {{x, y}, width, height}),
                            context->state.stretchMode == HALFTONE};
    bool drawn = true;
    if (context->DrawsVectors())
        drawn = DrawOnVectors(*context, transfer, LookOf(operation), false);
    else if (context->Pixels())
        transfer.Run(*context->Pixels(), context->Clip(), RowOperationFor(*context, operation));
    DeleteObject(bitmap);
    return drawn ? format->Height() : 0;
}

BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, COLORREF transparent) {
    const auto keyed = [key = ToPixel(transparent)](Pixel under, Pixel over) {
        return (over & kColourBits) == key ? under : over;
    };
    const PictureLook look{[keyed](Pixel pixel) { return keyed(0, Opaque(pixel)); }};
    return Blit(dc, {{x, y}, width, height}, source, {{sourceX, sourceY}, sourceWidth, sourceHeight},
                {EachPixel(keyed), look});
}

BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, BLENDFUNCTION blend) {
    if (blend.BlendOp != AC_SRC_OVER)
        return Refuse(ERROR_INVALID_PARAMETER);
    const bool isPlain = blend.AlphaFormat & AC_SRC_ALPHA && blend.SourceConstantAlpha == kOpaque;
    const auto blended = [blend](Pixel under, Pixel over) {
        const Pixel faded = Scaled(over, blend.SourceConstantAlpha);
        const unsigned alpha = blend.AlphaFormat & AC_SRC_ALPHA ? AlphaOf(faded) : blend.SourceConstantAlpha;
        return SaturatedSum(faded, Scaled(under, kOpaque - alpha));
    };
    const PictureLook look{[blend](Pixel pixel) {
        return Scaled(blend.AlphaFormat & AC_SRC_ALPHA ? pixel : Opaque(pixel), blend.SourceConstantAlpha);
    }};
    return Blit(dc, {{x, y}, width, height}, source, {{sourceX, sourceY}, sourceWidth, sourceHeight},
                {.onRows = isPlain ? EachPixel(kBlendedByOwnAlpha) : EachPixel(blended),
                 .look = look,
                 .showsAlpha = (blend.AlphaFormat & AC_SRC_ALPHA) != 0});
}
