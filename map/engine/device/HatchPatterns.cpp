#include "map/engine/device/HatchPatterns.h"

#include "map/engine/device/GdiObject.h"
#include "platform/drawing/Bitmaps.h"

namespace jqMap {

namespace {

constexpr int kSide = 8;
constexpr COLORREF kFailureColour = RGB(0, 255, 0);

/// One byte for each row, the top row first; its highest bit is the leftmost pixel.
constexpr std::uint64_t kPatterns[kHatchPatternCount] = {
    0xFFDDFF77FFDDFF77, 0xBBEEBBEEBBEEBBEE, 0xAA55AA55AA55AA55, 0x0055005500550055, 0x1144114411441144, // 1
    0x0044001100440011, 0x4000040040000400, 0x0000000000040000, 0x5555555555555555, 0x1111111111111111, // 6
    0x1010101010101010, 0x00FF00FF00FF00FF, 0x0000FF000000FF00, 0x00000000FF000000, 0x3333333333333333, // 11
    0x3030303030303030, 0x0000FFFF0000FFFF, 0x0000FFFF00000000, 0x4422118844221188, 0x8040201008040201, // 16
    0x8811224488112244, 0x0102040810204080, 0x663399CC663399CC, 0xC06030180C060381, 0x3366CC993366CC99, // 21
    0x03060C183060C081, 0x0018244242241800, 0xD8C606606C8D8118, 0x1080042002400801, 0x40FF040404FF4040, // 26
    0x4488000022110000, 0x22140808081422C9, 0xA3C78B11B87C3A11, 0x02AA502020AA0502, 0x4444448201102844, // 31
    0xFD85858585FD00FD, 0x0055004000440040, 0x02040E11E0408001, 0x0044A0110A440055, 0x0020500000020500, // 36
    0x0818244281601008, 0xF14040A01F04040A, 0x408001A255FF1020, 0x7CBBC4C7C7BB4C7C, 0x102854AA54281000, // 41
};

} // namespace

HBRUSH CreateHatchPatternBrush(int number) {
    BYTE paddedRows[kSide][2] = {};
    for (int row = 0; row < kSide; ++row)
        paddedRows[row][0] = static_cast<BYTE>(kPatterns[number - 1] >> kSide * (kSide - 1 - row));
    const GdiObject bitmap(CreateBitmap(kSide, kSide, 1, 1, paddedRows));
    return bitmap ? CreatePatternBrush(static_cast<HBITMAP>(bitmap.get())) : CreateSolidBrush(kFailureColour);
}

} // namespace jqMap
