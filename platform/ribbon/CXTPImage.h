#pragma once

#include "platform/drawing/Icons.h"

#include <memory>
#include <span>

class CXTPImage;
using CXTPImagePtr = std::shared_ptr<const CXTPImage>;

/// A picture with transparent parts. It never changes.
class CXTPImage {
public:
    /// From the bytes of a PNG, GIF, JPEG, BMP or ICO file; null when they do not decode.
    static CXTPImagePtr Decode(std::span<const BYTE> file);

    /// From a module's resource of the type "PNG"; null when there is none.
    static CXTPImagePtr FromResource(HMODULE module, UINT resource);

    /// The pixels are 0xAARRGGBB, row by row from the top, with colours that are not multiplied by their alpha. Null
    /// when their number does not fit the size.
    static CXTPImagePtr FromPixels(SIZE size, std::span<const DWORD> pixels);

    /// A copy; null for a bad handle.
    static CXTPImagePtr FromIcon(HICON icon);

    ~CXTPImage();
    CXTPImage(const CXTPImage&) = delete;
    CXTPImage& operator=(const CXTPImage&) = delete;

    SIZE GetSize() const { return m_size; }

    /// In the middle of the rectangle, shrunk in proportion when it is larger. A disabled picture is 40 % opaque.
    void Draw(HDC dc, const RECT& rect, bool enabled = true) const;

private:
    /// Takes over a reference to the drawing library's surface.
    CXTPImage(SIZE size, void* surface);

    SIZE m_size;
    void* m_surface;
};
