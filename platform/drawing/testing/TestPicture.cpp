#include "platform/drawing/testing/TestPicture.h"

#include <algorithm>
#include <map>

namespace Testing {
namespace {

const std::map<char, DWORD> kPixels{{'.', 0xFFFFFF}, {'#', 0}, {'r', 0xFF0000}, {'b', 0x0000FF}};

char LetterOf(DWORD pixel) {
    const auto found = std::ranges::find(kPixels, pixel & 0xFFFFFF, [](const auto& entry) { return entry.second; });
    return found == kPixels.end() ? '?' : found->first;
}

} // namespace

TestPicture::TestPicture(int width, int height) : m_size{width, height}, m_dc(CreateCompatibleDC(nullptr)) {
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), width, height, 1, 32, BI_RGB}};
    void* bits = nullptr;
    m_bitmap = CreateDIBSection(m_dc, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    m_bits = static_cast<DWORD*>(bits);
    std::fill_n(m_bits, width * height, kPixels.at('.'));
    Use(m_bitmap);
}

TestPicture::TestPicture(const PictureRows& rows)
    : TestPicture(static_cast<int>(rows[0].size()), static_cast<int>(rows.size())) {
    for (int y = 0; y < m_size.cy; ++y) {
        for (int x = 0; x < m_size.cx; ++x)
            At(x, y) = kPixels.at(rows[y][x]);
    }
}

TestPicture::~TestPicture() {
    DeleteDC(m_dc);
    std::ranges::for_each(m_objects, DeleteObject);
}

void TestPicture::Use(HGDIOBJ object) {
    SelectObject(m_dc, object);
    m_objects.push_back(object);
}

PictureRows TestPicture::Rows() const {
    PictureRows rows(m_size.cy);
    for (int y = 0; y < m_size.cy; ++y) {
        for (int x = 0; x < m_size.cx; ++x)
            rows[y] += LetterOf(At(x, y));
    }
    return rows;
}

RECT TestPicture::Ink() const {
    RECT ink{};
    for (int y = 0; y < m_size.cy; ++y) {
        for (int x = 0; x < m_size.cx; ++x) {
            if (const RECT pixel{x, y, x + 1, y + 1}; (At(x, y) & 0xFFFFFF) != 0xFFFFFF)
                UnionRect(&ink, &ink, &pixel);
        }
    }
    return ink;
}

FinePicture::FinePicture(SIZE units, Platform::Fineness fineness)
    : TestPicture(static_cast<int>(fineness.ToPixels(units.cx)), static_cast<int>(fineness.ToPixels(units.cy))) {
    Platform::SetFineness(Handle(), fineness);
    SelectObject(*this, Handle());
}

} // namespace Testing
