#include "ui/frame/theme/ThemeBitmap.h"

#include "core/Exceptions.h"
#include "core/drawing/LoadImage.h"
#include "platform/Rect.h"
#include "platform/drawing/Blits.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"

#include <array>

namespace {

/// The edges of the three bands along one axis. Margins that do not fit shrink in proportion.
std::array<LONG, 4> Bands(LONG from, LONG to, LONG before, LONG after) {
    const LONG length = std::max<LONG>(to - from, 0);
    if (before + after > length) {
        before = before * length / (before + after);
        after = length - before;
    }
    return {from, from + before, from + length - after, from + length};
}

/// Calls copy(target cell, source cell) for each of the nine that has pixels on both sides.
template <class Copy>
void ForEachCell(SIZE source, const RECT& target, const RECT& margins, Copy copy) {
    const auto fromX = Bands(0, source.cx, margins.left, margins.right);
    const auto fromY = Bands(0, source.cy, margins.top, margins.bottom);
    const auto toX = Bands(target.left, target.right, margins.left, margins.right);
    const auto toY = Bands(target.top, target.bottom, margins.top, margins.bottom);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const RECT to{toX[column], toY[row], toX[column + 1], toY[row + 1]};
            const RECT from{fromX[column], fromY[row], fromX[column + 1], fromY[row + 1]};
            if (!IsRectEmpty(&to) && !IsRectEmpty(&from))
                copy(to, from);
        }
}

} // namespace

std::shared_ptr<fipWinImage> LoadPngResource(const wchar_t* name) {
    auto picture = LoadImageFromMemory(Platform::ResourceBytes(nullptr, name, L"PNG"));
    if (!picture)
        throw Tesvil::exception("picture resource is absent");
    return picture;
}

std::shared_ptr<fipWinImage> StretchNineGrid(const fipWinImage& picture, SIZE size, const RECT& margins) {
    fipWinImage source = picture;
    source.convertTo32Bits();
    const auto result = std::make_shared<fipWinImage>(std::max(size.cx, 0), std::max(size.cy, 0), 32);
    if (!source.isValid() || !result->isValid())
        throw Tesvil::exception("can't stretch picture");

    ForEachCell(source.getSize(), {0, 0, size.cx, size.cy}, margins, [&](const RECT& to, const RECT& from) {
        for (LONG y = 0; y < Height(to); ++y) {
            const LONG sourceY = from.top + y * Height(from) / Height(to);
            const RGBQUAD* read = &source.Pixels(source.getHeight() - 1 - sourceY)[from.left];
            RGBQUAD* write = &result->Pixels(size.cy - 1 - to.top - y)[to.left];
            for (LONG x = 0; x < Width(to); ++x)
                write[x] = read[x * Width(from) / Width(to)];
        }
    });
    return result;
}

ThemeBitmap::ThemeBitmap(const fipWinImage& picture) : m_bitmap(picture.createBitmap()), m_size(picture.getSize()) {}

ThemeBitmap::ThemeBitmap(const wchar_t* name) : ThemeBitmap(*LoadPngResource(name)) {}

void ThemeBitmap::Draw(HDC dc, POINT corner) const {
    Draw(dc, {corner.x, corner.y, corner.x + m_size.cx, corner.y + m_size.cy}, {0, 0, m_size.cx, m_size.cy});
}

void ThemeBitmap::Draw(HDC dc, const RECT& target, const RECT& part) const {
    constexpr BLENDFUNCTION kByOwnAlpha{AC_SRC_OVER, 0, 0xFF, AC_SRC_ALPHA};
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, m_bitmap.get());
    AlphaBlend(dc, target.left, target.top, Width(target), Height(target), source, part.left, part.top, Width(part),
               Height(part), kByOwnAlpha);
    DeleteDC(source);
}

void ThemeBitmap::DrawNineGrid(HDC dc, const RECT& target, const RECT& margins) const {
    ForEachCell(m_size, target, margins, [&](const RECT& to, const RECT& from) { Draw(dc, to, from); });
}
