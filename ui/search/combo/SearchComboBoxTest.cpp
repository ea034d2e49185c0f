#include "platform/ribbon/ControlClasses.h"
#include "platform/windows/ListBox.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/search/combo/SearchComboSubStrBase.h"
#include "ui/search/testing/SearchGroupFixture.h"

namespace {

/// Offers the fruits whose names hold the text.
class FruitCombo : public SearchComboSubStrBase {
public:
    int refills = 0;

private:
    void RefillItems() override {
        ++refills;
        GetList().ResetContent();
        for (const std::wstring fruit : {L"айва", L"груша", L"слива"})
            if (fruit.find(GetEditText()) != fruit.npos)
                AddToHistory(fruit);
    }
};

struct SearchCombo : SearchGroupFixture {
    template <class Combo = SearchComboBox>
    Combo& Add(const CXTPControlPtr& control) {
        group.AddItem(
            std::make_shared<VeskSearchGroup::ItemInternal>(control, 100, ControlPlacement::FromCode(L"010")));
        Idle();
        return dynamic_cast<Combo&>(*control);
    }

    void TypeInto(SearchComboBox& combo, std::wstring_view text) {
        combo.SetFocused(true);
        drive.TypeText(text);
        Idle();
    }

    void Press(int key) {
        drive.TapKey(key);
        Idle();
    }

    VeskSearchGroup& group = AddGroup();
};

} // namespace

TEST_F(SearchCombo, EnterSearchesForAPhoneWithoutItsSpacesAndRemembersItOnce) {
    SearchComboBox& phone = Add(MakeControlOfClass(L"SearchPhone"));
    TypeInto(phone, L"753 91 92");
    Press(VK_RETURN);
    EXPECT_EQ(Criterion(L"vesk_phone").AsText(), L"7539192");
    EXPECT_EQ(Caption(), L"Телефон: 753 91 92");

    Search(group);
    ASSERT_EQ(phone.GetList().GetCount(), 1);
    EXPECT_EQ(phone.GetList().GetItemText(0), L"753 91 92");
}

TEST_F(SearchCombo, AnAddressOfOneCharacterIsWipedAndALongerOneEscaped) {
    SearchComboBox& site = Add(MakeControlOfClass(L"MainSearchSite"));
    TypeInto(site, L"a");
    EXPECT_TRUE(group.IsSearchEnabled());
    Press(VK_RETURN);
    EXPECT_TRUE(site.IsEmpty());
    EXPECT_FALSE(HasCriterion(L"vesk_eaddr"));

    TypeInto(site, L"a<b");
    Press(VK_RETURN);
    EXPECT_EQ(Criterion(L"vesk_eaddr").AsText(), L"a<b");
    EXPECT_EQ(Description(), L"<criterion>a&lt;b</criterion>");
}

TEST_F(SearchCombo, CopiesShareTheTextAndSearchInTheGroup) {
    SearchComboBox& site = Add(MakeControlOfClass(L"MainSearchSite"));
    auto& copy = dynamic_cast<SearchComboBox&>(AddGroup(L"Other").GetControls().Add(site.Clone()));
    Idle();

    TypeInto(copy, L"ru");
    EXPECT_EQ(site.GetEditText(), L"ru");
    Press(VK_RETURN);
    EXPECT_EQ(Criterion(L"vesk_eaddr").AsText(), L"ru");

    group.ClearAll();
    EXPECT_TRUE(copy.IsEmpty());
}

TEST_F(SearchCombo, OnlyAnEntryThatIsCutHasATooltip) {
    SearchComboBox& site = Add(MakeControlOfClass(L"MainSearchSite"));
    site.GetList().InsertString(0, L"ru");
    site.GetList().InsertString(1, std::wstring(100, L'w'));
    TypeInto(site, {});
    Press(VK_DOWN);

    const auto showsTipOver = [&](int entry) {
        const HWND list = site.GetList().GetListBox();
        RECT rect{};
        SendMessageW(list, LB_GETITEMRECT, entry, reinterpret_cast<LPARAM>(&rect));
        const POINT point{rect.left + 20, rect.top + 5};
        drive.MoveMouse({RectOf(list).left + point.x, RectOf(list).top + point.y});
        MSG move{.hwnd = list, .message = WM_MOUSEMOVE, .wParam = 0, .lParam = MAKELPARAM(point.x, point.y)};
        Frame().PreTranslateMessage(move);
        drive.Advance(600);
        return context->GetCommandBars().GetToolTipContext().IsTipShown();
    };
    EXPECT_FALSE(showsTipOver(0));
    EXPECT_TRUE(showsTipOver(1));
}

TEST_F(SearchCombo, TypingRefillsAndOpensTheListButChoosingDoesNot) {
    auto& fruits = Add<FruitCombo>(MakeControl<RibbonControlCloneController<FruitCombo>>());
    TypeInto(fruits, L"ва");
    EXPECT_EQ(fruits.refills, 1);
    EXPECT_TRUE(fruits.IsPoppedUp());
    EXPECT_EQ(fruits.GetList().GetCount(), 2);

    fruits.Pick(1);
    Idle();
    EXPECT_EQ(fruits.GetEditText(), L"слива");
    EXPECT_EQ(fruits.refills, 1);
    EXPECT_FALSE(fruits.IsPoppedUp());

    TypeInto(fruits, L"ъ");
    EXPECT_EQ(fruits.refills, 2);
    EXPECT_FALSE(fruits.IsPoppedUp());
}
