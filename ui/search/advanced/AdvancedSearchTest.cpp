#include "core/system/PostponedExec.h"
#include "platform/windows/Dialogs.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/advanced/SuggestingEditors.h"
#include "ui/search/testing/SearchGroupFixture.h"

namespace {

constexpr int kName = 1314;
constexpr int kRubric = 1316;
constexpr int kPhone = 1317;

struct AdvancedSearch : SearchGroupFixture {
    /// Opens the dialog, and returns when it has ended. The steps run inside its loop.
    void RunDialog(std::function<void(HWND dialog)> steps) {
        context->GetPostponedExec()->Post([&] { steps(FindWindowW(WC_DIALOG, L"Расширенный поиск")); });
        ControlOf(*context->GetMainSearchGroup(), L"Vesk.Search.Main.Advanced").Execute();
    }

    static void Type(HWND dialog, int id, std::wstring_view text) {
        SetFocus(GetDlgItem(dialog, id));
        for (const wchar_t letter : text)
            SendMessageW(GetFocus(), WM_CHAR, letter, 0);
    }

    static void Press(HWND dialog, int id) { SendMessageW(dialog, WM_COMMAND, id, 0); }
};

struct EditorWithoutTables final : SuggestingEditor {
    explicit EditorWithoutTables(const Site& site) : SuggestingEditor(site, 0, {"no_such_table"}, false) {}

    EditorKind GetKind() const override { return EditorKind::Location; }
    void RegisterResultKinds() override {}
};

struct NoDialog final : IEditorsCallback {
    void UpdateButtons() override {}
    void Search() override {}
};

} // namespace

TEST_F(AdvancedSearch, WritesTheCriteriaOfAllFieldsThoughNoListWasMade) {
    RunDialog([](HWND dialog) {
        Type(dialog, kName, L"<щъ&>");
        Type(dialog, kPhone, L"+7 (123) 753-91-92");
        Type(dialog, kRubric, L"апт");
        Press(dialog, IDOK);
    });

    EXPECT_EQ(Criterion(L"vesk_name").AsText(), L"<щъ&>");
    EXPECT_EQ(Criterion(L"vesk_phone").AsText(), L"71237539192");
    EXPECT_EQ(Criterion(L"vesk_rub:autocompl").AsText(), L"апт");
    EXPECT_EQ(Description(), L"<caption>Расширенный поиск</caption><description>Вы искали:</description>"
                             L"<criterion>\"&lt;щъ&amp;&gt;\"</criterion><criterion>рубрика \"Аптеки\"</criterion>"
                             L"<criterion>т. +7 (123) 753-91-92</criterion>");
}

TEST_F(AdvancedSearch, StaysOpenWhenItsOnlyTextGivesNoCriterion) {
    const std::wstring before = Caption();
    RunDialog([](HWND dialog) {
        Type(dialog, kPhone, L"- -");
        Press(dialog, IDOK);
        EXPECT_EQ(GetDlgItemTextW(dialog, kPhone), L"");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
        Press(dialog, IDCANCEL);
    });
    Idle();
    EXPECT_EQ(Caption(), before);
}

TEST_F(AdvancedSearch, EndsWithItsViewWhileAQueryIsPending) {
    RunDialog([this](HWND dialog) {
        Type(dialog, kRubric, L"апт");
        Frame().DestroyFrame();
    });
    drive.Advance(1000);
    EXPECT_EQ(FindWindowW(WC_DIALOG, nullptr), nullptr);
}

TEST_F(AdvancedSearch, AFieldWhoseTablesTheCityLacksIsDisabled) {
    const CallbackWindow placeholder(DefWindowProcW, {.style = WS_CHILD, .parent = Frame().Handle(), .id = kName});
    NoDialog dialog;
    const EditorWithoutTables editor({*context, dialog, placeholder.Handle()});

    ASSERT_NE(GetDlgItem(Frame().Handle(), kName), nullptr);
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(Frame().Handle(), kName)));
}
