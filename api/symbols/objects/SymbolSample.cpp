#include "api/symbols/Symbols.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "core/Exceptions.h"
#include "map/engine/device/MemoryBitmap.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/WinImage.h"
#include "platform/drawing/context/LentContext.h"

using namespace VeskCore;
using jqMap::MemoryBitmap;

namespace VeskUtil {

namespace {

constexpr LONG kLargestSample = 1024;
constexpr int kBitsPerPixel = 32;
constexpr std::uint32_t kColourBits = 0x00FFFFFF;
constexpr std::uint32_t kBlack = 0, kWhite = kColourBits;

void DrawOnGround(MemoryBitmap& bitmap, SIZE size, std::uint32_t ground, ISymbol& symbol) {
    if (!bitmap.Create(nullptr, size.cx, size.cy))
        throw Tesvil::exception("can't create a bitmap");
    std::ranges::fill(bitmap.GetPixels(), ground);
    const Platform::LentContext canvas(bitmap.GetDC());
    Tell(&symbol, &ISymbol::DrawSample, bitmap.GetDC(), MakeDevRect(0, 0, size.cx, size.cy));
    GdiFlush();
}

std::uint32_t OpaqueIfEqual(std::uint32_t onBlack, std::uint32_t onWhite) {
    const std::uint32_t colour = onWhite & kColourBits;
    return colour == (onBlack & kColourBits) ? colour | ~kColourBits : colour;
}

} // namespace

ComPtr<IRaster> CreateRasterSampleOfSymbol(SIZE size, ISymbol& symbol) {
    if (std::min(size.cx, size.cy) < 1 || std::max(size.cx, size.cy) > kLargestSample)
        throw Tesvil::exception("invalid size of a symbol's sample");

    MemoryBitmap onBlack, onWhite;
    DrawOnGround(onBlack, size, kBlack, symbol);
    DrawOnGround(onWhite, size, kWhite, symbol);

    const auto image = std::make_shared<fipWinImage>(size.cx, size.cy, kBitsPerPixel);
    std::ranges::transform(onBlack.GetPixels(), onWhite.GetPixels(),
                           reinterpret_cast<std::uint32_t*>(image->Row(0).data()), OpaqueIfEqual);
    return CreateRasterFromImage(image);
}

} // namespace VeskUtil
