#include "ui/search/rubrictree/MainSearchRub.h"

#include "platform/ribbon/ControlClasses.h"
#include "ui/search/rubrictree/ComboBoxTreePopupBar.h"
#include "ui/search/testing/SearchGroupFixture.h"

namespace {

constexpr int kPharmacies = 38;

struct RubricCombo : SearchGroupFixture {
    RubricCombo() {
        group.AddItem(
            std::make_shared<VeskSearchGroup::ItemInternal>(control, 100, ControlPlacement::FromCode(L"010")));
        Idle();
        combo.SetFocused(true);
    }

    void Type(std::wstring_view text) {
        drive.TypeText(text);
        Idle();
    }

    void Press(int key) {
        drive.TapKey(key);
        Idle();
    }

    void ClickItem(HTREEITEM item) {
        RECT rect{};
        ASSERT_TRUE(TreeView_GetItemRect(Tree().Handle(), item, &rect, TRUE));
        MapWindowRect(Tree().Handle(), nullptr, &rect);
        drive.Click({rect.left + 5, rect.top + 5});
        Idle();
    }

    VeskCustomTree& Tree() const { return combo.GetTreePopupWindow(); }
    bool HasChoice() const { return !combo.SearchCaption().empty(); }

    VeskSearchGroup& group = AddGroup();
    CXTPControlPtr control = MakeControlOfClass(L"MainSearchRub");
    MainSearchRub& combo = dynamic_cast<MainSearchRub&>(*control);
};

} // namespace

TEST_F(RubricCombo, TypingOpensTheTreeAndEnterSearchesForTheBestMatch) {
    Type(L"АПТ");
    EXPECT_TRUE(combo.IsPoppedUp());
    Press(VK_RETURN);
    EXPECT_FALSE(combo.IsPoppedUp());
    EXPECT_EQ(combo.GetEditText(), L"Аптеки");
    EXPECT_EQ(Criterion(L"vesk_rub:idx").intVal, kPharmacies);
    EXPECT_EQ(Caption(), L"Рубрика: Аптеки");

    combo.SetFocused(true);
    Type(L"я");
    EXPECT_FALSE(HasChoice());
}

TEST_F(RubricCombo, AClickChoosesALeafAndNoBranch) {
    Type(L"такси");
    ClickItem(
        TreeView_GetNextItem(Tree().Handle(), TreeView_GetNextItem(Tree().Handle(), nullptr, TVGN_ROOT), TVGN_NEXT));
    EXPECT_TRUE(combo.IsPoppedUp());
    EXPECT_FALSE(HasChoice());

    ClickItem(Tree().FindItemByText(L"такси", TVI_ROOT, true));
    EXPECT_FALSE(combo.IsPoppedUp());
    EXPECT_NE(Description().find(L"<criterion>рубрика \"Такси\"</criterion>"), std::wstring::npos);
}

TEST_F(RubricCombo, TheArrowsLeadIntoTheWholeTreeAndOutOfItAndNoLetterIsLost) {
    Press(VK_DOWN);
    ASSERT_TRUE(Tree().FindItemByText(L"Аптеки", TVI_ROOT, true));
    Press(VK_DOWN);
    EXPECT_EQ(GetFocus(), Tree().Handle());
    Press(VK_UP);
    EXPECT_EQ(GetFocus(), combo.GetHostedWindow());
    EXPECT_TRUE(combo.IsPoppedUp());

    Press(VK_DOWN);
    Type(L"каф");
    EXPECT_EQ(combo.GetEditText(), L"каф");
}

TEST_F(RubricCombo, AChoiceAfterEscapeDoesNotSearch) {
    Type(L"апт");
    Press(VK_ESCAPE);
    Press(VK_DOWN);
    Press(VK_RETURN);
    EXPECT_TRUE(HasChoice());
    EXPECT_FALSE(HasCriterion(L"vesk_rub:idx"));
}

TEST_F(RubricCombo, ExecutingTakesAnExactNameForAllCopiesAndWipesAnyOtherText) {
    const CXTPControlPtr copy = combo.Clone();
    Type(L"аптеки");
    combo.OnExecute();
    EXPECT_EQ(dynamic_cast<MainSearchRub&>(*copy).SearchCaption(), L"Рубрика: Аптеки");

    Type(L"х");
    combo.OnExecute();
    EXPECT_TRUE(combo.IsEmpty());
}
