#pragma once

#include "platform/drawing/Fineness.h"
#include "platform/drawing/Text.h"

#include <string>
#include <vector>

namespace Testing {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kBlack = RGB(0, 0, 0);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

/// One text for each row: "." is white, "#" black, "r" red, "b" blue and "?" any other colour.
using PictureRows = std::vector<std::string>;

/// A memory context with a white bottom-up DIB section.
class TestPicture {
public:
    TestPicture(int width, int height);
    explicit TestPicture(const PictureRows& rows);
    ~TestPicture();

    TestPicture(const TestPicture&) = delete;
    TestPicture& operator=(const TestPicture&) = delete;

    operator HDC() const { return m_dc; }
    HBITMAP Handle() const { return m_bitmap; }

    /// Selects the object and deletes it with the picture.
    void Use(HGDIOBJ object);

    /// Straight from memory.
    DWORD& At(int x, int y) const { return m_bits[(m_size.cy - 1 - y) * m_size.cx + x]; }

    PictureRows Rows() const;

    /// The bounds of all that is not white.
    RECT Ink() const;

private:
    SIZE m_size;
    HDC m_dc;
    HBITMAP m_bitmap;
    DWORD* m_bits;
    std::vector<HGDIOBJ> m_objects;
};

/// Of so many units, with a finer screen's pixels.
class FinePicture : public TestPicture {
public:
    FinePicture(SIZE units, Platform::Fineness fineness);
};

} // namespace Testing
