#include "map/engine/symbols/Symbols.h"

#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/JQMemoryStream.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes Written(const Symbol& symbol) {
    jqcmp::JQMemoryOutputStream out;
    symbol.Write(out);
    EXPECT_EQ(out.GetBytes().size(), symbol.SerializedSize());
    return out.GetBytes();
}

template <class Kind>
Kind ReadAll(const Bytes& bytes) {
    jqcmp::JQMemoryInputStream in(bytes);
    Kind symbol;
    symbol.Read(in);
    EXPECT_EQ(in.BytesLeft(), 0u);
    return symbol;
}

TEST(Symbols, OnlyASolidLineKeepsItsCasing) {
    const Bytes cased = {16, 0, 3, 0, 0, 0, 1, 2, 3, 0, 44, 4, 5, 6, 0, 1};
    EXPECT_EQ(Written(EdgedLineSymbol(PS_SOLID, 3, RGB(1, 2, 3), {300, RGB(4, 5, 6), true})), cased);
    EXPECT_EQ(ReadAll<EdgedLineSymbol>(cased).GetEdge(), (SymbolEdge{44, RGB(4, 5, 6), true}));
    EXPECT_TRUE(ReadAll<EdgedLineSymbol>(cased).HasEdge());
    EXPECT_EQ(Written(EdgedLineSymbol(PS_DOT, -2, 0, {2})), (Bytes{2, 0, 0xFE, 0xFF, 0, 0, 0, 0, 0, 0}));
}

TEST(Symbols, ACompositeLineBecomesItsLastPen) {
    Bytes bytes = {7,  0, 0,   0, 0, 0, 0, 0, 0, 0, 3, 0,                //
                   14, 0, 'M', 0, 0, 9, 0, 0, 0, 1, 1, 1, 0, 9, 9, 9, 9, //
                   14, 0, 'M', 1, 0, 5, 0, 0, 0, 7, 0, 0, 0, 9, 9, 9, 9, //
                   2,  0, 'X', 9, 9};
    EXPECT_EQ(Written(ReadAll<EdgedLineSymbol>(bytes)), (Bytes{1, 0, 5, 0, 0, 0, 7, 0, 0, 0}));
    bytes.pop_back();
    EXPECT_THROW(ReadAll<EdgedLineSymbol>(bytes), jqcmp::JqException);
    EXPECT_EQ(Written(ReadAll<EdgedLineSymbol>({7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF})), Bytes(10));
}

TEST(Symbols, AnAreaTellsItsEdgeInTheBrushStyle) {
    const Bytes bytes = {1, 1, 2, 3, 0, 19, 0, 4, 5, 6, 0, 0xFF, 0xFF, 8, 1, 0, 0, 9, 0, 0, 0, 2, 7, 0, 0, 0, 0};
    const auto area = ReadAll<EdgedAreaSymbol>(bytes);
    const AreaFill& fill = area.GetFill();
    EXPECT_EQ(std::tuple(fill.transparent, fill.background, fill.outlineCode), std::tuple(true, RGB(1, 2, 3), 264));
    EXPECT_EQ(std::tuple(fill.brush.lbStyle, fill.brush.lbColor, fill.brush.lbHatch),
              std::tuple(3u, RGB(4, 5, 6), -1L));
    EXPECT_EQ(area.GetEdge(), (SymbolEdge{2, 7, false}));
    EXPECT_EQ(Written(area), bytes);
}

TEST(Symbols, AFontTellsItsHaloInTheStrikeOutByte) {
    EdgedFontSymbol symbol(L"", -12, 0, {2}, FW_BOLD);
    LOGFONTW font = symbol.GetLogFont();
    font.lfStrikeOut = 1;
    std::ranges::fill(font.lfFaceName, L'Я');
    symbol.SetLogFont(font);

    const Bytes bytes = Written(symbol);
    ASSERT_EQ(bytes.size(), 56u);
    EXPECT_EQ((Bytes{bytes[0], bytes[1], bytes[8], bytes[9], bytes[12], bytes[18], bytes[49], bytes[50]}),
              (Bytes{0xF4, 0xFF, 0xBC, 2, 0x11, 0xDF, 0xDF, 2}));
    const auto read = ReadAll<EdgedFontSymbol>(bytes);
    EXPECT_EQ(std::tuple(read.GetLogFont().lfHeight, read.GetLogFont().lfStrikeOut, read.GetEdge().width),
              std::tuple(-12, BYTE(1), 2));
    EXPECT_EQ(read.GetLogFont().lfFaceName, std::wstring(31, L'Я'));
}

} // namespace
} // namespace jqMap
