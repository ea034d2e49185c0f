#include "platform/drawing/fonts/TextBlock.h"
#include "platform/drawing/fonts/TextLine.h"
#include "platform/drawing/testing/TestPicture.h"

#include <gtest/gtest.h>

using namespace Testing;

namespace {

LOGFONTW Font(std::wstring_view face, int height, int escapement = 0) {
    LOGFONTW font{.lfHeight = height, .lfEscapement = escapement};
    face.copy(font.lfFaceName, LF_FACESIZE - 1);
    return font;
}

class Text : public ::testing::Test {
protected:
    Text() { Use(Font(L"Arial Cyr", -20)); }

    void Use(const LOGFONTW& font) { m_picture.Use(CreateFontIndirectW(&font)); }
    void Clear() { PatBlt(m_picture, 0, 0, 200, 200, WHITENESS); }

    SIZE Extent(std::wstring_view text) {
        SIZE size{};
        GetTextExtentPoint32W(m_picture, text.data(), static_cast<int>(text.size()), &size);
        return size;
    }

    RECT InkOf(std::wstring_view text) {
        Clear();
        TextOutW(m_picture, 100, 100, text.data(), static_cast<int>(text.size()));
        return m_picture.Ink();
    }

    TestPicture m_picture{200, 200};
};

TEST_F(Text, MeasuresFollowTheFont) {
    const SIZE word = Extent(L"Щит");
    EXPECT_GT(word.cy, 20);
    EXPECT_EQ(Extent(L"\xD83D\xDE00").cx, Extent(L"\x1F600").cx);

    LOGFONTW font = Font(L"Arial Cyr", -20);
    font.lfWeight = FW_BOLD;
    Use(font);
    EXPECT_GT(Extent(L"Щит").cx, word.cx);
    Use(Font(L"No such face", 20));
    EXPECT_EQ(Extent(L"Щит").cy, 20);
    EXPECT_LT(Extent(L"Щит").cx, word.cx);
    Use(Font(L"courier new", -20));
    EXPECT_EQ(Extent(L"Щ").cx, Extent(L"i").cx);
}

TEST_F(Text, LettersAreSpacedAsDesignedUnlessWholePixelsAreAskedFor) {
    constexpr std::wstring_view kText = L"Телефон: Город, ул. Ленина, г. Томск";
    LOGFONTW font = Font(L"Arial", -12);
    Use(font);
    EXPECT_EQ(Extent(kText).cx, 205); // As in a browser; 210 without kerning.

    font.lfQuality = ANTIALIASED_QUALITY;
    Use(font);
    int sum = 0;
    for (const wchar_t& letter : kText)
        sum += Extent({&letter, 1}).cx;
    EXPECT_EQ(Extent(kText).cx, sum);
}

TEST_F(Text, AlignmentPlacesTheOpaqueCell) {
    TEXTMETRICW metrics;
    GetTextMetricsW(m_picture, &metrics);
    const auto [width, height] = Extent(L"нон");
    const std::pair<UINT, POINT> cases[] = {{TA_LEFT | TA_TOP, {100, 100}},
                                            {TA_CENTER | TA_BASELINE, {100 - width / 2, 100 - metrics.tmAscent}},
                                            {TA_RIGHT | TA_BOTTOM, {100 - width, 100 - height}}};
    SetBkColor(m_picture, kRed);
    for (const auto& [align, corner] : cases) {
        SetTextAlign(m_picture, align);
        EXPECT_EQ(InkOf(L"нон"), (RECT{corner.x, corner.y, corner.x + width, corner.y + height})) << align;
    }
}

TEST_F(Text, EscapementTurnsCounterClockwiseAboutTheBaseline) {
    SetTextAlign(m_picture, TA_BASELINE);
    const RECT upright = InkOf(L"ННН");
    EXPECT_EQ(upright.bottom, 100);
    for (const int escapement : {900, -2700}) {
        Use(Font(L"Arial Cyr", -20, escapement));
        const RECT turned = InkOf(L"ННН");
        EXPECT_NEAR(turned.top, 200 - upright.right, 2);
        EXPECT_NEAR(turned.left, upright.top, 1);
        EXPECT_EQ(turned.right, 100);
    }
}

TEST_F(Text, AStrokedPathIsAHaloAroundTheLetters) {
    Use(Font(L"Arial", -20, 300));
    SetBkMode(m_picture, TRANSPARENT);
    RECT expected = InkOf(L"Ж");
    InflateRect(&expected, 3, 3);
    Clear();
    m_picture.Use(CreatePen(PS_SOLID, 6, kRed));
    for (const wchar_t* letter : {L" ", L"Ж"}) {
        BeginPath(m_picture);
        ExtTextOutW(m_picture, 100, 100, 0, nullptr, letter, 1, nullptr);
        EndPath(m_picture);
        EXPECT_EQ(GetPath(m_picture, nullptr, nullptr, 0) > 0, *letter != L' ');
        EXPECT_EQ(m_picture.Ink(), RECT{});
        StrokePath(m_picture);
    }
    for (const auto edge : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
        EXPECT_NEAR(m_picture.Ink().*edge, expected.*edge, 1);
    EXPECT_EQ(GetPixel(m_picture, (expected.left + expected.right) / 2, (expected.top + expected.bottom) / 2), kRed);
}

TEST_F(Text, OddFontsAreHarmless) {
    for (const int size : {INT32_MIN, -1, 0, 1, INT32_MAX}) {
        LOGFONTW font{size, size, size};
        std::ranges::fill(font.lfFaceName, L'ы');
        Use(font);
        EXPECT_GT(Extent(L"Я").cy, 0);
        InkOf(L"Я\xD800\t");
    }
}

TEST_F(Text, DrawTextMeasuresAlignsAndClips) {
    const auto [width, height] = Extent(L"один");
    RECT fitted{10, 10, 10 + width + 5, 11};
    EXPECT_EQ(DrawTextW(m_picture, L"один два", -1, &fitted, DT_CALCRECT | DT_WORDBREAK), 2 * height);
    EXPECT_EQ(fitted, (RECT{10, 10, 10 + width, 10 + 2 * height}));
    EXPECT_EQ(m_picture.Ink(), RECT{});

    SetBkColor(m_picture, kRed);
    const auto inkIn = [this](RECT rect, UINT format) {
        Clear();
        DrawTextW(m_picture, L"один", -1, &rect, format | DT_SINGLELINE);
        return m_picture.Ink();
    };
    EXPECT_EQ(inkIn({0, 0, width + 20, height + 10}, DT_CENTER | DT_VCENTER), (RECT{10, 5, width + 10, height + 5}));
    EXPECT_EQ(inkIn({0, 0, 99, 99}, DT_RIGHT | DT_BOTTOM), (RECT{99 - width, 99 - height, 99, 99}));
    EXPECT_EQ(inkIn({5, 5, 18, 19}, 0), (RECT{5, 5, 18, 19}));
    EXPECT_EQ(inkIn({5, 5, 18, 19}, DT_NOCLIP), (RECT{5, 5, 5 + width, 5 + height}));
}

TEST(TextBlock, BreaksLinesSixLettersWide) {
    struct Case {
        std::wstring text;
        UINT format;
        std::wstring lines; ///< Each ends with "|"; "_" stands before the underlined letter.
    };
    const Case cases[] = {
        {L"", 0, L"|"},
        {L"раз два\r\n\nтри", 0, L"раз два||три|"},
        {L"ул мир  дом 1", DT_WORDBREAK, L"ул мир|дом 1|"},
        {L"я проспекты да", DT_WORDBREAK, L"я|проспекты|да|"},
        {L"я проспекты да", DT_WORDBREAK | DT_EDITCONTROL, L"я|проспе|кты да|"},
        {L"проспект", DT_SINGLELINE | DT_END_ELLIPSIS, L"про...|"},
        {L"а&&б в &где", DT_WORDBREAK, L"а&б в|_где|"},
        {L"а&б", DT_NOPREFIX, L"а&б|"},
        {L"а&б", DT_HIDEPREFIX, L"аб|"},
        {L"да\tнет", DT_EXPANDTABS, L"да      нет|"},
    };
    const auto face = Platform::FontFace::Find(Font(L"Courier New", -20));
    for (const Case& test : cases) {
        std::wstring lines;
        for (auto line :
             Platform::BreakIntoLines(*face, test.text, Platform::TextWidth(*face, L"жжжжжж"), test.format)) {
            if (line.mnemonic < line.text.size())
                line.text.insert(line.mnemonic, L"_");
            lines += line.text + L"|";
        }
        EXPECT_EQ(lines, test.lines);
    }
}

} // namespace
