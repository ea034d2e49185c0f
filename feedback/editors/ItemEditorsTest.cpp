#include "feedback/editors/ItemEditors.h"

#include "api/idl/HtmlView.h"
#include "api/util/ApiCall.h"
#include "core/drawing/WindowPainting.h"
#include "feedback/drafts/Draft.h"
#include "feedback/editors/RubricsEditDlg.h"
#include "feedback/editors/SubDialogPayment.h"
#include "feedback/testing/TownThread.h"
#include "platform/Rect.h"
#include "platform/windows/ListView.h"
#include "stat/files/testing/StatisticsFolder.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <gmock/gmock.h>

using namespace Feedback;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr int kComment = 1154;
constexpr int kLink = 1155;
constexpr int kFirstBox = 1156;
constexpr int kFax = 1139;
constexpr int kPayments = 1167;
constexpr int kRubrics = 1186;
constexpr int kDescription = 1234;

/// One editor at a time is open, and a user works it.
class ItemEditorsTest : public TownThread {
protected:
    ItemEditorsTest() {
        thread.Run([this] { context->GetFrame()->ActivateFrame(); });
    }

    void Start(std::function<void()> open) {
        thread.Start(std::move(open));
        thread.Run([this] { dialog = GetActiveWindow(); });
    }

    /// What the editor returns when the steps are done and OK is clicked.
    template <class Open>
    auto Edit(const Open& open, const std::function<void()>& steps) {
        decltype(open()) result;
        Start([&] { result = open(); });
        steps();
        Click(IDOK);
        EXPECT_FALSE(IsWindow(dialog));
        return result;
    }

    /// In place of what the field holds.
    void Type(int id, std::wstring_view text) {
        Click(id);
        drive.PressKey(VK_CONTROL);
        drive.TapKey('A');
        drive.ReleaseKey(VK_CONTROL);
        text.empty() ? drive.TapKey(VK_DELETE) : drive.TypeText(text);
    }

    HWND Item(int id) const { return GetDlgItem(dialog, id); }
    std::wstring Text(int id) const { return GetDlgItemTextW(dialog, id); }
    bool CanConfirm() const { return IsWindowEnabled(Item(IDOK)); }

    int FocusedId() {
        int id = 0;
        thread.Run([&] { id = GetDlgCtrlID(GetFocus()); });
        return id;
    }

    void Click(int id) {
        const RECT rect = WindowRectOf(Item(id));
        drive.Click({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
        drive.Advance(GetDoubleClickTime() + 1);
    }

    void SavePicture(const std::string& name) const {
        if (const char* folder = std::getenv("VESK_PICTURES"))
            CaptureWindow(dialog).SavePng(std::string(folder) + "/" + name + ".png");
    }

    HWND dialog = nullptr;
};

} // namespace

// With VESK_PICTURES set to a folder, each editor is saved there, collapsed and expanded.
TEST_F(ItemEditorsTest, GrowsByTheFieldsOfItsItem) {
    const auto look = [&](const std::string& name, bool hasLink, const std::function<void()>& open) {
        SCOPED_TRACE(name);
        Start(open);
        SavePicture(name);
        EXPECT_EQ(IsWindowVisible(Item(kLink)), hasLink);
        if (hasLink) {
            const RECT before = WindowRectOf(dialog);
            Click(kLink);
            SavePicture(name + "-expanded");
            EXPECT_FALSE(IsWindowVisible(Item(kLink)));
            EXPECT_GT(Height(WindowRectOf(dialog)), Height(before));
            EXPECT_LT(WindowRectOf(Item(FocusedId())).bottom, WindowRectOf(Item(IDOK)).top);
        }
        drive.TapKey(VK_ESCAPE);
        EXPECT_FALSE(IsWindow(dialog));
    };
    look("organization", true, [] { EditOrganization({.caption = L"Кафе"}, false, false); });
    look("branch", true, [&] { EditBranch(*context, Branch{.address = L"Садовая, 5"}, false, false); });
    look("branch-new", false, [&] { EditBranch(*context, {}, true, true); });
    look("group", true, [] { EditContactGroup(ContactGroup{.caption = L"Зал"}, false, false); });
    look("hours", false, [] { EditHours({}); });
    look("payment", true, [&] { EditPaymentTypes(context->GetCity(), {}, true, false); });
    look("phone", true, [] { EditExistingContact({.value = L"22-33", .description = L"бар"}, false, false); });
    for (const int type : {0, 2, 3, 4, 5, 6})
        look("contact" + std::to_string(type), false, [=] { AddContact(static_cast<ContactType>(type)); });
}

TEST_F(ItemEditorsTest, ReturnsAnItemOnlyWhenItHasChanged) {
    const Contact phone{.value = L"22-33", .additional = L"4", .description = L"бар"};
    const auto open = [&] { return EditExistingContact(phone, false, true); };

    EXPECT_EQ(Edit(open, [] {}), std::nullopt);
    EXPECT_EQ(Edit(open, [&] { Type(kFirstBox, L"22-33"); }), std::nullopt);
    EXPECT_EQ(Edit(open, [&] { Type(kComment, L"Что-то здесь не так..."); }), std::nullopt);

    const Contact fax{.type = ContactType::Fax, .value = L"22-33 ", .additional = L"", .description = L"бар"};
    EXPECT_EQ(Edit(open,
                   [&] {
                       Type(kFirstBox, L"22-33 ");
                       Type(kFirstBox + 1, L"");
                       Click(kFax);
                   }),
              fax);

    std::optional<Contact> cancelled = phone;
    Start([&] { cancelled = open(); });
    Type(kComment, L"нет такого");
    Click(IDCANCEL);
    EXPECT_EQ(cancelled, std::nullopt);
}

TEST_F(ItemEditorsTest, TellsWhatIsTypedOnceAndWhenItIsCancelled) {
    std::vector<std::wstring> told;
    Start([&] { EditHours({}, [&](const Hours* typed) { told.push_back(typed ? typed->comment : L"(nothing)"); }); });
    drive.Advance(2 * kSavingInterval);
    Type(kComment, L"до 22");
    drive.Advance(2 * kSavingInterval);
    Click(IDCANCEL);
    EXPECT_THAT(told, ElementsAre(L"до 22", L"(nothing)"));
}

TEST_F(ItemEditorsTest, WhatIsTypedAtOnceBecomesTheComment) {
    const auto pressSpace = [&] {
        drive.PressKey(VK_SPACE, L" ");
        drive.ReleaseKey(VK_SPACE);
    };
    const auto edited = Edit([] { return EditExistingContact({.value = L"22-33"}, false, false); },
                             [&] {
                                 pressSpace();
                                 drive.TypeText(L"не");
                                 pressSpace();
                                 drive.TypeText(L"отвечает");
                             });
    EXPECT_EQ(edited, (Contact{.comment = L" не отвечает", .value = L"22-33"}));

    // A button that the user has gone to is pressed.
    Start([] { EditHours({}); });
    EXPECT_EQ(FocusedId(), kComment);
    drive.TapKey(VK_TAB);
    EXPECT_EQ(FocusedId(), IDCANCEL);
    pressSpace();
    EXPECT_FALSE(IsWindow(dialog));
}

TEST_F(ItemEditorsTest, AnAddressIsStoredAsTypedAndTheRestOfTheContactStays) {
    const Contact icq{.type = ContactType::Icq, .value = L"1234", .additional = L"x"};
    const auto edited = Edit([&] { return EditExistingContact(icq, false, false); },
                             [&] {
                                 EXPECT_EQ(GetWindowTextW(dialog), L"ICQ: 1234");
                                 Type(kComment, L"a\r\nb");
                                 Click(kLink);
                                 Type(kFirstBox, L" <5678>&");
                             });
    EXPECT_EQ(edited, (Contact{L"a\r\nb", ContactType::Icq, L" <5678>&", L"x", {}}));
}

TEST_F(ItemEditorsTest, OkWaitsForAText) {
    Start([] { EditHours({}); });
    EXPECT_FALSE(CanConfirm());
    Type(kComment, L"с 9 до 18");
    EXPECT_TRUE(CanConfirm());
    Type(kComment, L"");
    EXPECT_FALSE(CanConfirm());
    drive.TapKey(VK_ESCAPE);

    Start([] { AddContact(ContactType::Phone); });
    EXPECT_EQ(Text(IDOK), L"Добавить");
    Click(kFax);
    EXPECT_FALSE(CanConfirm());
    drive.TapKey(VK_RETURN);
    EXPECT_TRUE(IsWindow(dialog));
    Type(kFirstBox + 2, L"приёмная");
    EXPECT_TRUE(CanConfirm());
    drive.TapKey(VK_ESCAPE);
}

TEST_F(ItemEditorsTest, TabLeadsThroughTheFieldsToTheButtons) {
    Start([&] { EditBranch(*context, {}, true, true); });
    Type(kFirstBox + 1, L"2 этаж");
    Click(kComment);
    std::vector<int> ids;
    for (int i = 0; i < 6; ++i) {
        drive.TapKey(VK_TAB);
        ids.push_back(FocusedId());
    }
    EXPECT_THAT(ids, ElementsAre(testing::_, kFirstBox + 1, kFirstBox + 2, IDOK, IDCANCEL, kComment));
    drive.TapKey(VK_ESCAPE);
}

TEST_F(ItemEditorsTest, ABranchTakesASuggestionOrAnyOtherText) {
    const auto open = [&] { return EditBranch(*context, {}, true, true); };
    const auto suggested = Edit(open, [&] {
        Type(kFirstBox, L"Базар");
        EXPECT_TRUE(CanConfirm());
        drive.Advance(1000);
        SavePicture("branch-suggestions");
        drive.TapKey(VK_DOWN);
        drive.TapKey(VK_RETURN);
        EXPECT_TRUE(IsWindow(dialog));
    });
    ASSERT_TRUE(suggested);
    EXPECT_EQ(suggested->address, L"Базарная улица");

    Branch odd{.address = L" Садовая,  5\u00A0а ", .description = L"\"двор\""};
    const auto commented =
        Edit([&] { return EditBranch(*context, odd, false, false); }, [&] { Type(kComment, L"снесли"); });
    odd.comment = L"снесли";
    EXPECT_EQ(commented, odd);

    const auto typed = Edit(open, [&] {
        Type(kFirstBox, L"Базар");
        drive.Advance(1000);
        drive.TapKey(VK_TAB);
        drive.TypeText(L"5");
        drive.Advance(1000);
    });
    EXPECT_EQ(typed, (Branch{.address = L"Базар", .office = L"5"}));
}

TEST_F(ItemEditorsTest, PaymentTypesOfOtherCitiesSurvive) {
    const PaymentTypeList types = MakePaymentTypeList(context->GetCity());
    ASSERT_GE(types.size(), 2u);
    const PaymentTypes item{.types = {L"barter", types[1].code, types[0].code}};
    const auto open = [&] { return EditPaymentTypes(context->GetCity(), item, false, true); };
    const auto check = [&](int row, bool checked) {
        thread.Run([&] { ListView_SetCheckState(Item(kPayments), row, checked); });
    };

    EXPECT_EQ(Edit(open,
                   [&] {
                       EXPECT_TRUE(ListView_GetCheckState(Item(kPayments), 1));
                       Type(kComment, L"и картой");
                   }),
              (PaymentTypes{L"и картой", item.types}));
    EXPECT_EQ(Edit(open,
                   [&] {
                       check(0, false);
                       check(1, false);
                   }),
              (PaymentTypes{.types = {L"barter"}}));
}

TEST_F(ItemEditorsTest, ARubricIsListedOnce) {
    const auto choose = [&](const std::vector<OrganizationRubric>& listed) {
        std::optional<OrganizationRubric> chosen;
        Start([&] { chosen = PickRubric(*context, listed); });
        drive.TypeText(L"аптеки");
        drive.Advance(1000);
        drive.TapKey(VK_RETURN);
        EXPECT_EQ(IsWindow(dialog), !listed.empty());
        drive.TapKey(VK_ESCAPE);
        return chosen;
    };
    const auto rubric = choose({});
    ASSERT_TRUE(rubric);
    EXPECT_EQ(rubric->name, L"Аптеки");
    EXPECT_NE(rubric->stable_id, 0);
    EXPECT_EQ(choose({*rubric}), std::nullopt);
    // In another edition of the city it was in another row.
    EXPECT_EQ(choose({{.stable_id = rubric->stable_id, .index = rubric->index + 1}}), std::nullopt);
}

TEST_F(ItemEditorsTest, TheRubricEditorHearsOfClicksOnItsListAndKeepsADescription) {
    std::vector<std::pair<std::wstring, ControllerActionType>> actions;
    const auto edit = [&](const std::wstring& description, const std::function<void()>& steps) {
        return Edit(
            [&] {
                RubricsEditDlg editor(*context, description);
                Tell(editor.GetHTMLView(), &VeskCore::IVeskHTMLViewControl::put_Content,
                     L"<div id='add' actions='a' style='height:60px'>Добавить</div>");
                editor.SetActionCallback(
                    [&](const std::wstring& id, ControllerActionType action) { actions.emplace_back(id, action); });
                return editor.DoModal() == IDOK ? std::optional(editor.GetDescription()) : std::nullopt;
            },
            steps);
    };

    EXPECT_EQ(edit({},
                   [&] {
                       SavePicture("rubrics");
                       const RECT list = WindowRectOf(Item(kRubrics));
                       drive.Click({list.left + 20, list.top + 20});
                   }),
              L"");
    EXPECT_THAT(actions, ElementsAre(testing::Pair(L"add", ControllerActionType::Add)));
    EXPECT_EQ(edit(L"пекарня", [&] { Type(kDescription, L"пекарня и кафе"); }), L"пекарня и кафе");
}

TEST_F(ItemEditorsTest, ADeletedRubricIsCountedAsSuch) {
    Testing::ClearStatistics();
    std::vector<ControllerActionType> actions;
    Start([&] {
        RubricsEditDlg editor(*context, {});
        Tell(editor.GetHTMLView(), &VeskCore::IVeskHTMLViewControl::put_Content,
             L"<div id='bakery' actions='rd' style='height:60px'>Пекарни</div>");
        editor.SetActionCallback([&](const std::wstring&, ControllerActionType action) { actions.push_back(action); });
        editor.DoModal();
    });
    const RECT list = WindowRectOf(Item(kRubrics));
    drive.Click({list.left + 20, list.top + 20});
    drive.TapKey(VK_UP); // to the last line
    drive.TapKey(VK_RETURN);
    Click(IDCANCEL);
    EXPECT_THAT(actions, ElementsAre(ControllerActionType::Delete));

    thread.Run([&] { context.reset(); });
    EXPECT_THAT(Testing::ReadStatistics(), Contains(HasSubstr("Feedback.CtrlCmd.Mod.Del")));
}

TEST_F(ItemEditorsTest, ABranchEditorEndsWithItsViewAndKeepsTheText) {
    std::optional<Branch> branch;
    Start([&] { branch = EditBranch(*context, {}, true, true); });
    Type(kFirstBox, L"Базар");
    thread.Run([&] { context->GetFrame()->DestroyFrame(); });
    drive.Advance(1000);
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_EQ(branch, (Branch{.address = L"Базар"}));
}

TEST_F(ItemEditorsTest, ARubricEditorEndsWithItsView) {
    INT_PTR result = IDOK;
    Start([&] { result = RubricsEditDlg(*context, {}).DoModal(); });
    thread.Run([&] { context->GetFrame()->DestroyFrame(); });
    drive.Settle();
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_EQ(result, IDCANCEL);
}
