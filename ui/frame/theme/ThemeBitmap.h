#pragma once

#include "map/engine/device/GdiObject.h"
#include "platform/Types.h"

#include <memory>

class fipWinImage;

/// The program's PNG resource of that name or number. Throws Tesvil::exception when there is none.
std::shared_ptr<fipWinImage> LoadPngResource(const wchar_t* name);

/// A new 32-bit picture of that size. The corners of the margins keep their pixels, edges and middle are stretched.
std::shared_ptr<fipWinImage> StretchNineGrid(const fipWinImage& picture, SIZE size, const RECT& margins);

/// A picture that is ready to be blended onto device contexts many times.
class ThemeBitmap {
public:
    explicit ThemeBitmap(const fipWinImage& picture);
    /// Of the PNG resource.
    explicit ThemeBitmap(const wchar_t* name);

    SIZE GetSize() const { return m_size; }

    void Draw(HDC dc, POINT corner) const;
    /// Stretches a part of the picture into the target.
    void Draw(HDC dc, const RECT& target, const RECT& part) const;
    void DrawNineGrid(HDC dc, const RECT& target, const RECT& margins) const;

private:
    jqMap::GdiObject m_bitmap;
    SIZE m_size;
};
