#include "print/preview/VeskPrintPreviewComments.h"

#include "core/drawing/WindowPainting.h"
#include "print/document/PrintElementSet.h"
#include "print/testing/PreviewFixture.h"

namespace {

constexpr int kSet = 1064;
constexpr int kClear = 1065;
constexpr int kClose = 1066;
constexpr int kEdit = 1067;
constexpr int kLabel = 1068;

class VeskPrintPreviewCommentsTest : public PreviewFixture {
protected:
    VeskPrintPreviewCommentsTest() {
        Preview().ShowComments(true);
        Idle();
    }

    VeskPrintPreviewComments& Comments() const { return Preview().GetComments(); }

    void Press(int button) {
        const RECT rect = RectOf(GetDlgItem(Comments().Handle(), button));
        drive.Click({rect.left + 10, rect.top + 10});
        Idle();
    }

    void Write(std::wstring_view text) {
        const RECT rect = RectOf(GetDlgItem(Comments().Handle(), kEdit));
        drive.Click({rect.left + 10, rect.top + 10});
        for (const wchar_t character : text)
            character == L'\n' ? drive.TapKey(VK_RETURN) : drive.TypeText({&character, 1});
    }

    bool IsPrinted() const {
        const PrintElementSet& elements = context->GetPrintContext().GetElementSet();
        return elements.IsIncluded(elements.GetCommentElement());
    }
};

TEST_F(VeskPrintPreviewCommentsTest, TheCommentIsPrintedOnceItIsSet) {
    SavePicture("comments-empty.png");
    Write(L"Ёлка <b> & К°\nи \"пальма\"");
    EXPECT_FALSE(Comments().IsCommentSet());
    Press(kSet);
    SavePicture("comments-set.png");
    EXPECT_TRUE(IsPrinted());
    EXPECT_EQ(Comments().GetCommentText(), L"Ёлка &lt;b&gt; &amp; К°<br>и &quot;пальма&quot;");

    Press(kClear);
    EXPECT_FALSE(IsPrinted() || Comments().IsCommentSet());
    EXPECT_EQ(GetDlgItemTextW(Comments().Handle(), kEdit), L"");

    Write(L"ель");
    Press(kSet);
    SetDlgItemTextW(Comments().Handle(), kEdit, L"");
    Press(kSet);
    EXPECT_FALSE(IsPrinted() || Comments().IsCommentSet());
}

TEST_F(VeskPrintPreviewCommentsTest, TheBarOpensAgainWithTheNextPreview) {
    const LONG below = RectOf(View().Handle()).top;
    EXPECT_EQ(below, RectOf(Comments().Handle()).bottom);
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    Preview().ShowComments(false);
    SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
    EXPECT_EQ(RectOf(View().Handle()).top, below);

    Press(kClose);
    EXPECT_FALSE(Preview().AreCommentsShown());
    EXPECT_EQ(RectOf(View().Handle()).top, RectOf(Preview().Handle()).top);
}

TEST_F(VeskPrintPreviewCommentsTest, KeysLeadThroughItAndShortcutsGoOn) {
    const HWND edit = GetDlgItem(Comments().Handle(), kEdit);
    SetFocus(edit);
    const auto isTaken = [&](int key) {
        MSG press{GetFocus(), WM_KEYDOWN, static_cast<WPARAM>(key)};
        return Comments().PreTranslateMessage(&press);
    };
    EXPECT_FALSE(isTaken(VK_F1) || isTaken('P'));
    EXPECT_TRUE(isTaken(VK_TAB));
    EXPECT_EQ(GetFocus(), GetDlgItem(Comments().Handle(), kSet));
    EXPECT_TRUE(isTaken(VK_ESCAPE));
    EXPECT_FALSE(Preview().AreCommentsShown());
}

TEST_F(VeskPrintPreviewCommentsTest, TheLabelGivesWayToTheField) {
    const HWND bar = Comments().Handle();
    const int label = Width(RectOf(GetDlgItem(bar, kLabel))), button = Width(RectOf(GetDlgItem(bar, kSet)));
    const int narrowest = 90 + 230 + label + button;
    for (const int width : {narrowest + 300, narrowest, narrowest - 1, button + 200}) {
        SCOPED_TRACE(width);
        const RECT place = RectInParent(bar);
        MoveWindowTo(bar, {0, 0, width, place.bottom});
        drive.Settle();
        SavePicture("comments-" + std::to_string(width) + ".png");

        const RECT edit = RectInParent(GetDlgItem(bar, kEdit));
        const bool hasLabel = width >= narrowest;
        EXPECT_EQ(IsWindowVisible(GetDlgItem(bar, kLabel)), hasLabel);
        EXPECT_EQ(edit, (RECT{hasLabel ? label + 60 : 30, 5, width - button - 60, place.bottom - 5}));
        EXPECT_EQ(RectInParent(GetDlgItem(bar, kClose)),
                  (RECT{width - button - 30, place.bottom - 5 - Height(RectOf(GetDlgItem(bar, kClose))), width - 30,
                        place.bottom - 5}));
    }
}

} // namespace
