#include "core/drawing/Paragraph.h"

#include "core/drawing/DCFontScope.h"
#include "core/drawing/OffscreenDC.h"
#include "platform/Rect.h"

#include <gtest/gtest.h>

using VeskCommon::CParagraph;

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr RECT kPage{100, 50, 400, 150};

class Paragraph : public testing::Test {
protected:
    Paragraph() { SelectObject(m_dc, GetStockObject(DEFAULT_GUI_FONT)); }

    int WidthOf(std::wstring_view text) const {
        SIZE size{};
        GetTextExtentPoint32W(m_dc, text.data(), static_cast<int>(text.size()), &size);
        return size.cx;
    }

    /// Each line ends with "|".
    std::wstring Broken(std::wstring_view text, int width, int indent = 0, int mode = CParagraph::WholeWords) const {
        CParagraph paragraph(text, {}, mode);
        paragraph.Layout(m_dc, width, indent, CParagraph::Left);
        std::wstring result;
        for (const auto& line : paragraph.Lines()) {
            for (const auto& run : line.runs)
                result += run.text;
            result += L'|';
        }
        return result;
    }

    RECT InkIn(int top, int bottom) const {
        RECT ink{};
        for (int y = top; y < bottom; ++y)
            for (int x = kPage.left; x < kPage.right; ++x)
                if (const RECT pixel{x, y, x + 1, y + 1}; GetPixel(m_dc, x, y) != kWhite)
                    UnionRect(&ink, &ink, &pixel);
        return ink;
    }

    OffscreenDC m_dc{nullptr, kPage};
};

TEST_F(Paragraph, MarkupBecomesRunsOfEqualStyle) {
    const CParagraph paragraph(L"a\\_b\\p\\i/i1/2\\\\i\\x\\uc\\n/", {0, DCFontScope::Bold}, CParagraph::WholeWords);
    std::vector<std::pair<unsigned, std::wstring>> runs;
    for (const auto& run : paragraph.Runs())
        runs.emplace_back(run.style.bits, run.text);
    EXPECT_EQ(runs,
              (decltype(runs){{DCFontScope::Bold, L"a\1b"}, {0, L"1/2\\i\\x"}, {DCFontScope::Underline, L"c\n"}}));
}

TEST_F(Paragraph, BreaksAtSpacesLineBreaksAndSyllables) {
    // All digits are of one width, but some fonts put "11" closer together.
    const int two = WidthOf(L"00 00");
    EXPECT_EQ(Broken(L"66 22   33 44 55", two), L"66 22|33 44|55|");
    EXPECT_EQ(Broken(L"66 22 33", two - 1), L"66|22|33|");
    EXPECT_EQ(Broken(L"66 \\u22/u 33", two), L"66 22|33|");
    EXPECT_EQ(Broken(L"66 22\\_33", two), L"66|22 33|");
    EXPECT_EQ(Broken(L"\\n66\\n\\n22\\n", two), L"|66||22|");
    EXPECT_EQ(Broken(L"66 22", 1), L"|66|22|");
    EXPECT_EQ(Broken(L"66 22 33", two, 1), L"66|22 33|");
    EXPECT_EQ(Broken(L"66 22 33 44", two, -1), L"66 22|33|44|");
    EXPECT_EQ(Broken(L"0 молоко", WidthOf(L"0 моло-"), 0, CParagraph::Hyphenated), L"0 моло-|ко|");
    EXPECT_EQ(Broken(L"0 молоко", WidthOf(L"0 моло-")), L"0|молоко|");
}

TEST_F(Paragraph, DrawsItsLinesWhereAlignmentAndIndentSay) {
    const int word = WidthOf(L"ШШ");
    const int room = Width(kPage) - word;
    const struct {
        int alignment, indent, first, second;
    } cases[] = {{CParagraph::Left, 20, 20, 0},
                 {CParagraph::Left, -20, 0, 20},
                 {CParagraph::Right, 20, room, room},
                 {CParagraph::Centred, 20, 20 + (room - 20) / 2, room / 2},
                 {7, 20, 0, 0}};
    for (const auto& [alignment, indent, first, second] : cases) {
        FillRect(m_dc, &kPage, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        SetBkColor(m_dc, 0);
        CParagraph paragraph(L"ШШ\\nШШ", {RGB(255, 0, 0)}, CParagraph::WholeWords);
        const int line = paragraph.Layout(m_dc, Width(kPage), indent, alignment) / 2;
        paragraph.Draw(m_dc, kPage);
        EXPECT_NEAR(InkIn(kPage.top, kPage.top + line).left, kPage.left + first, 2) << alignment;
        EXPECT_NEAR(InkIn(kPage.top + line, kPage.top + 2 * line).left, kPage.left + second, 2) << alignment;
        EXPECT_NEAR(InkIn(kPage.top, kPage.top + line).bottom, kPage.top + paragraph.GetAscent(), 1);
        EXPECT_EQ(InkIn(kPage.top + 2 * line, kPage.bottom), RECT{});
        EXPECT_EQ(SetBkMode(m_dc, OPAQUE), OPAQUE);
    }
}

TEST(DCFontScope, ChangesOnlyWhatIsAskedAndLeavesNothingBehind) {
    const OffscreenDC dc(nullptr, {0, 0, 1, 1});
    LOGFONTW font{.lfWeight = FW_SEMIBOLD};
    const HFONT base = CreateFontIndirectW(&font);
    SelectObject(dc, base);
    std::vector<HGDIOBJ> made;
    {
        DCFontScope scope(dc);
        scope.SetTextColor(1);
        scope.SetTextColor(2);
        scope.SetStyle(DCFontScope::Bold | 16);
        EXPECT_EQ(GetCurrentObject(scope.Apply(), OBJ_FONT), base);
        scope.AddStyle(DCFontScope::Italic);
        GetObjectW(made.emplace_back(GetCurrentObject(scope.Apply(), OBJ_FONT)), sizeof font, &font);
        EXPECT_TRUE(font.lfItalic && font.lfWeight == FW_SEMIBOLD);
        scope.RemoveStyle(DCFontScope::Bold);
        GetObjectW(made.emplace_back(GetCurrentObject(scope.Apply(), OBJ_FONT)), sizeof font, &font);
        EXPECT_TRUE(font.lfItalic && font.lfWeight == FW_NORMAL);
    }
    EXPECT_EQ(GetCurrentObject(dc, OBJ_FONT), base);
    EXPECT_EQ(GetTextColor(dc), 0u);
    for (const HGDIOBJ own : made)
        EXPECT_EQ(GetObjectW(own, sizeof font, &font), 0);
    DeleteObject(base);
}

} // namespace
