#include "platform/ribbon/CXTPPopupBar.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/fields/RibbonSearchControl.h"
#include "ui/search/testing/SearchGroupFixture.h"

namespace {

constexpr UINT kWhat = 32830;
constexpr UINT kWhere = 32831;

/// The least window, in which other groups leave the main search no room.
struct CollapsedGroup : SearchGroupFixture {
    CollapsedGroup() {
        for (const wchar_t* tag : {L"First", L"Second", L"Third"})
            AddPhoneField(
                Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag)->CreateGroupSearch(L"Группа", tag, L"0900"));
        drive.ResizeWindow(Frame().Handle(), {640, 480});
        Idle();
    }

    RibbonSearchControl& Field(UINT id) { return dynamic_cast<RibbonSearchControl&>(*group.FindControl(id)); }

    /// Opens the group with the keyboard in the field's copy.
    RibbonSearchControl& OpenAt(UINT id) {
        group.BringIntoView(&Field(id));
        Idle();
        return dynamic_cast<RibbonSearchControl&>(*IRibbonControlCloneController::GetClones(Field(id)).at(1));
    }

    void Press(int key) {
        drive.TapKey(key);
        Idle();
    }

    VeskMainSearchRibbonGroup& group = *context->GetMainSearchGroup();
};

} // namespace

TEST_F(CollapsedGroup, AFieldsCopySuggestsAndSearchesAndLeavesItsRowsToTheOriginal) {
    ASSERT_TRUE(group.IsCollapsed());
    VeskPopupCtrl& copy = OpenAt(kWhat).GetPopupCtrl();
    drive.TypeText(L"апт");
    drive.Advance(300);
    ASSERT_TRUE(copy.IsPopupVisible());
    EXPECT_EQ(Field(kWhat).GetPopupCtrl().GetText(), L"апт");
    EXPECT_EQ(Field(kWhat).GetPopupCtrl().GetItemCount(), copy.GetItemCount());

    const RECT list = RectOf(copy.GetWindows().list);
    drive.Click({list.left + 30, list.top + 10});
    Idle();
    EXPECT_EQ(Caption(), L"Основной поиск: Рубрика: Аптеки");
    EXPECT_EQ(IRibbonControlCloneController::GetClones(Field(kWhat)).size(), 1u);

    VeskPopupCtrl& next = OpenAt(kWhat).GetPopupCtrl();
    EXPECT_EQ(next.GetText(), L"Аптеки");
    EXPECT_EQ(next.GetSelectedIndex(), 0);
}

TEST_F(CollapsedGroup, TextsThatWereTypedJustNowCountThoughTheirCopiesGo) {
    OpenAt(kWhere);
    drive.TypeText(L"Брусничный пр");
    OpenAt(kWhat);
    drive.TypeText(L"апт");
    Press(VK_RETURN);

    EXPECT_TRUE(HasCriterion(L"vesk_addr:street:idx"));
    EXPECT_TRUE(HasCriterion(L"vesk_rub:idx"));
    EXPECT_EQ(Criterion(L"vesk_rub:autocompl").AsText(), L"апт");
}

TEST_F(CollapsedGroup, ATextThatWasLeftBehindIsSearchedForAndNotAnOlderRow) {
    OpenAt(kWhat);
    drive.TypeText(L"такси");
    Press(VK_RETURN);

    OpenAt(kWhat);
    drive.TypeText(L"апт");
    Frame().FocusView();
    Frame().OnFrameIdle();
    Search(group);
    EXPECT_EQ(Caption(), L"Основной поиск: Рубрика: Аптеки");
}

TEST_F(CollapsedGroup, TheCopyOfItsButtonWakesWithTheTextAndSearches) {
    const CXTPControls& copies = OpenAt(kWhat).GetParent()->GetControls();
    const CXTPControl& search = *copies.FindControl(ControlOf(group, L"Vesk.Search.Main.Search").GetID());
    drive.TypeText(L"апт");
    Idle();
    Click(search);
    EXPECT_EQ(Caption(), L"Основной поиск: Рубрика: Аптеки");
}

TEST_F(CollapsedGroup, EscapeClosesFirstTheListAndAtLastTheGroup) {
    VeskPopupCtrl& copy = OpenAt(kWhat).GetPopupCtrl();
    drive.TypeText(L"апт");
    drive.Advance(300);
    Press(VK_ESCAPE);
    EXPECT_FALSE(copy.IsPopupVisible());
    EXPECT_TRUE(copy.IsEditFocused());

    Press(VK_ESCAPE);
    Press(VK_ESCAPE);
    EXPECT_EQ(IRibbonControlCloneController::GetClones(Field(kWhat)).size(), 1u);
}

TEST_F(CollapsedGroup, WideningTheWindowBringsBackTheFieldWithWhatWasTypedInItsCopy) {
    OpenAt(kWhat);
    drive.TypeText(L"щъщъ");
    drive.ResizeWindow(Frame().Handle(), {1400, 700});
    Idle();

    EXPECT_FALSE(group.IsCollapsed());
    EXPECT_TRUE(IsWindowVisible(Field(kWhat).GetPopupCtrl().Handle()));
    EXPECT_EQ(Field(kWhat).GetPopupCtrl().GetText(), L"щъщъ");
}
