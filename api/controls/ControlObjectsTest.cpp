#include "api/controls/CreateVeskControlObject.h"
#include "api/controls/fields/XTPControlWrapper.h"
#include "api/controls/ribbon/RibbonObjects.h"
#include "api/idl/ComboBoxes.h"
#include "api/idl/Menus.h"
#include "platform/objects/Additions.h"
#include "platform/ribbon/CXTPControlEdit.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/sync/Visit.h"
#include "ui/frame/testing/FrameFixture.h"

using namespace VeskCore;
using testing::ElementsAre;
using testing::Pair;

namespace {

class Container final : public ExtendedObject<TestCommand, IContainerControl> {
public:
    explicit Container(ComPtr<IVeskControl> control)
        : ExtendedObject<TestCommand, IContainerControl>(L"Test.Control", L"1"), m_control(std::move(control)) {}

    HRESULT get_InternalControl(IUnknown** control) override {
        return ApiResult(control, [&] { return m_control; });
    }

private:
    ComPtr<IVeskControl> m_control;
};

/// Always suggests "Abc" and twice "Abd", with the values 0 to 2.
class Suggester final : public Object<IAutoSuggestionComboBoxController, VeskControlAutoSuggestionComboBoxEventsSink> {
public:
    HRESULT get_MinSymbolsCount(LONG* count) override {
        return ApiResult(count, [] { return 2; });
    }

    HRESULT FillCombo(BSTR text, IAutoSuggestionComboBoxFiller* filler) override {
        asked.emplace_back(BstrView(text));
        for (const LONG value : {0, 1, 2})
            Tell(filler, &IAutoSuggestionComboBoxFiller::AddString, value == 0 ? L"Abc" : L"Abd", value);
        return answer;
    }

    void OnSelChanged(VARIANT data) override {
        picked.push_back(data.lVal);
        duringEvent();
    }

    HRESULT answer = S_OK;
    std::vector<std::wstring> asked;
    std::vector<LONG> picked;
    std::function<void()> duringEvent = [] {};
};

/// Notes the state of each entry that it is to draw, and fails.
class BrokenDrawer final : public Object<IListBoxItemDrawer> {
public:
    HRESULT DrawItem(IListBoxItemDrawInfo* info) override {
        states[Ask(info, &IListBoxItemDrawInfo::get_ItemData).lVal] = Ask(info, &IListBoxItemDrawInfo::get_ItemState);
        return E_FAIL;
    }

    /// By item data.
    std::map<LONG, LONG> states;
};

class ControlObjects : public FrameFixture {
protected:
    ControlObjects() { ribbon = Ribbon().GetWrapper(); }

    ComPtr<IRibbonTab> SearchTab() const { return Ask(ribbon, &IRibbonBar::get_Tab, VeskMainRibbonBar::kSearchTabTag); }

    /// Makes `control`, and shows it in `group` through `container`.
    void Place(VeskControlType type) {
        group =
            Ask(SearchTab(), &IRibbonTab::CreateGroup, RibbonGroupTypeSimple, L"Test", L"0", L"Test").As<IControlSet>();
        control =
            CreateVeskControlObject(context->GetMessageLoopImitation(), *context->GetDependentObjects(true), type);
        container = MakeObject<Container>(control).As<IUnknown>();
        Tell(group, &IControlSet::AddControl, container);
        MoveWindow(Frame().Handle(), 0, 0, 1900, 768, TRUE);
        Idle();
    }

    void PlaceSuggestingBox() {
        Place(VeskControlTypeAutoSuggestionComboBox);
        Tell(control.As<IVeskControlAutoSuggestionComboBox>(),
             &IVeskControlAutoSuggestionComboBox::SetAutoSuggestionController, suggester);
        DWORD cookie = 0;
        AtlAdvise(control.Get(), suggester.As<IUnknown>().Get(), _IVeskControlAutoSuggestionComboBoxEvents::kIid,
                  &cookie);
        Tell(control, &IVeskControl::put_Focused, VARIANT_TRUE);
    }

    /// So that the ribbon lets go of its control, and gets a new one.
    void PlaceAgain() {
        Tell(group, &IControlSet::RemoveControl, container);
        Tell(group, &IControlSet::AddControl, container);
        Idle();
    }

    void Type(const wchar_t* text) {
        drive.TypeText(text);
        Idle();
    }

    bool IsListShown() const {
        return IsWindowVisible(control.As<Private::IVeskXTPControlInternal>()->GetControl()->GetCommandBar()->Handle());
    }

    std::wstring Text() const {
        return Ask(control.As<IVeskControlEditTextHolder>(), &IVeskControlEditTextHolder::get_EditText);
    }

    ComPtr<IRibbonBar> ribbon;
    ComPtr<IControlSet> group;
    ComPtr<IVeskControl> control;
    ComPtr<IUnknown> container;
    ComPtr<Suggester> suggester = MakeObject<Suggester>();
};

} // namespace

TEST_F(ControlObjects, TheRibbonChecksArgumentsBeforeItsOwnEnd) {
    const auto tab = SearchTab();
    const Bstr name(L"Test");
    ComPtr<IRibbonGroup> made;
    const auto create = [&](RibbonGroupType type, BSTR tag) {
        return tab->CreateGroup(type, tag, name.Get(), name.Get(), made.Receive());
    };

    EXPECT_EQ(create(static_cast<RibbonGroupType>(4), name.Get()), S_FALSE);
    EXPECT_EQ(create(RibbonGroupTypeSearch, name.Get()), S_OK);
    const auto search = made.As<ISearchRibbonGroup>();
    EXPECT_EQ(create(RibbonGroupTypeEx, name.Get()), E_FAIL);
    EXPECT_EQ(tab->get_Group(name.Get(), made.Receive()), S_FALSE);

    context.reset();
    EXPECT_EQ(create(RibbonGroupTypeSimple, nullptr), E_INVALIDARG);
    EXPECT_EQ(create(RibbonGroupTypeSimple, name.Get()), E_FAIL);
    EXPECT_EQ(search->DoSearch(), E_FAIL);
}

TEST_F(ControlObjects, AnEmptyTabOrGroupIsItsMakersUntilHeEnds) {
    ComPtr<IRibbonTab> tab;
    ComPtr<IRibbonGroup> group;
    const auto createTab = [&](const wchar_t* code, const wchar_t* name) {
        return ribbon->CreateTab(Bstr(L"T").Get(), Bstr(code).Get(), Bstr(name).Get(), tab.Receive());
    };
    const auto createGroup = [&](const wchar_t* tag, RibbonGroupType type, const wchar_t* name) {
        return tab->CreateGroup(type, Bstr(tag).Get(), Bstr(name).Get(), Bstr(name).Get(), group.Receive());
    };
    const auto command = MakeObject<TestCommand>(L"command", L"1");
    Platform::Additions ofFirst;
    {
        const Platform::VisitScope first({.ofClient = &ofFirst});
        EXPECT_EQ(createTab(L"9", L"first"), S_OK);
        EXPECT_EQ(createGroup(L"empty", RibbonGroupTypeSimple, L"first"), S_OK);
        EXPECT_EQ(createGroup(L"used", RibbonGroupTypeSimple, L"first"), S_OK);
        EXPECT_EQ(createGroup(L"empty", RibbonGroupTypeSimple, L"second"), E_FAIL);
        EXPECT_EQ(createTab(L"9", L"second"), E_FAIL);
    }
    ofFirst.TakeBack();

    // A neighbour has something there.
    tab = Ask(ribbon, &IRibbonBar::get_Tab, L"T");
    Ribbon().TabByTag(L"T")->GroupByTag(L"used")->AddItem(command->Unknown());
    Idle();
    Ribbon().SelectTab(*Ribbon().TabByTag(L"T"));

    EXPECT_EQ(createTab(L"0000", L"second"), S_OK);
    EXPECT_EQ(Ribbon().GetTabs().front()->GetCaption(), L"second");
    EXPECT_EQ(Ribbon().GetCurrentTab(), Ribbon().GetTabs().front().get());
    EXPECT_EQ(createGroup(L"empty", RibbonGroupTypeEx, L"second"), S_OK);
    EXPECT_EQ(Ribbon().TabByTag(L"T")->GroupByTag(L"empty")->GetCaption(), L"second");
    EXPECT_EQ(createGroup(L"used", RibbonGroupTypeSimple, L"second"), E_FAIL);
    EXPECT_EQ(createTab(L"9", L"third"), E_FAIL);
}

TEST_F(ControlObjects, AComboBoxKeepsItsStateOffTheRibbonAndBeyondItsView) {
    Place(VeskControlTypeComboBox);
    const auto box = control.As<IVeskControlComboBox>();
    EXPECT_FALSE(control.As<ICustomDrawVeskControlComboBox>());
    EXPECT_EQ(group->AddControl(container.Get()), E_FAIL);

    Ask(box, &IVeskControlComboBox::AddString, L"last", 3);
    Ask(box, &IVeskControlComboBox::InsertString, L"first", 0, 1);
    EXPECT_EQ(Ask(box, &IVeskControlComboBox::InsertString, L"refused", 7, 2), -1);
    Tell(box, &IVeskControlComboBox::put_CurSel, 1);
    Tell(box, &IVeskControlComboBox::put_DropDownCount, 5);
    Tell(control.As<IVeskControlEditTextHolder>(), &IVeskControlEditTextHolder::put_EditText, L"abc");
    EXPECT_TRUE(Ask(box, &IVeskControlComboBox::DropDown));

    Tell(group, &IControlSet::RemoveControl, container);
    EXPECT_FALSE(Ask(box, &IVeskControlComboBox::DropDown));
    context.reset();

    EXPECT_EQ(Ask(box, &IVeskControlComboBox::get_Count), 2);
    EXPECT_EQ(Ask(box, &IVeskControlComboBox::GetData, 1).lVal, 3);
    EXPECT_EQ(Ask(box, &IVeskControlComboBox::GetData, 2).vt, VT_EMPTY);
    EXPECT_EQ(Ask(box, &IVeskControlComboBox::get_CurSel), 1);
    EXPECT_EQ(Ask(box, &IVeskControlComboBox::get_DropDownCount), 5);
    EXPECT_EQ(Text(), L"abc");
}

TEST_F(ControlObjects, ChoosingNoEntryClearsTheTypedTextOfEveryCopy) {
    Place(VeskControlTypeComboBox);
    const auto copy = std::dynamic_pointer_cast<CXTPControlEdit>(
        control.As<Private::IVeskXTPControlInternal>()->GetControl()->Clone());
    Tell(control, &IVeskControl::put_Focused, VARIANT_TRUE);
    Type(L"abc");
    EXPECT_EQ(copy->GetEditText(), L"abc");

    Tell(control.As<IVeskControlComboBox>(), &IVeskControlComboBox::put_CurSel, -1);
    EXPECT_EQ(copy->GetEditText(), L"");
}

TEST_F(ControlObjects, APickedSuggestionIsReportedOnceAndStaysSelected) {
    PlaceSuggestingBox();
    Type(L"a");
    Type(L"bd");
    EXPECT_THAT(suggester->asked, ElementsAre(L"abd"));
    EXPECT_TRUE(IsListShown());

    // The plug-in shows a dialog, say.
    suggester->duringEvent = [&] {
        EXPECT_FALSE(IsListShown());
        Idle();
    };
    // The entry that was typed in full is highlighted already.
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    Idle();

    EXPECT_THAT(suggester->picked, ElementsAre(2));
    EXPECT_FALSE(IsListShown());
    EXPECT_EQ(
        Ask(control.As<IVeskControlAutoSuggestionComboBox>(), &IVeskControlAutoSuggestionComboBox::get_CurSel).lVal, 2);
}

TEST_F(ControlObjects, LeavingTheSuggestingBoxCompletesItsTextOrClearsIt) {
    PlaceSuggestingBox();
    Type(L"ab");
    Tell(control, &IVeskControl::put_Focused, VARIANT_FALSE);
    EXPECT_EQ(Text(), L"Abc");
    EXPECT_THAT(suggester->picked, ElementsAre(0));

    Idle();
    suggester->answer = E_FAIL;
    Tell(control, &IVeskControl::put_Focused, VARIANT_TRUE);
    Type(L"ab");
    Tell(control, &IVeskControl::put_Focused, VARIANT_FALSE);
    EXPECT_EQ(Text(), L"");
}

TEST_F(ControlObjects, ABoxThatIsMadeAnewIsStillDrawnByItsPluginEvenIfThatFails) {
    Place(VeskControlTypeCustomDrawComboBox);
    const auto box = control.As<IVeskControlComboBox>();
    const auto drawing = control.As<ICustomDrawVeskControlComboBox>();
    const auto drawer = MakeObject<BrokenDrawer>();
    Tell(drawing, &ICustomDrawVeskControlComboBox::SetListBoxItemDrawer, drawer);
    Tell(drawing, &ICustomDrawVeskControlComboBox::put_ItemHeight, 40);
    Ask(box, &IVeskControlComboBox::AddString, L"first", 10);
    Ask(box, &IVeskControlComboBox::AddString, L"second", 20);
    Tell(box, &IVeskControlComboBox::put_CurSel, 1);
    PlaceAgain();

    EXPECT_TRUE(Ask(box, &IVeskControlComboBox::DropDown));
    Idle();
    EXPECT_THAT(drawer->states,
                ElementsAre(Pair(10, 0), Pair(20, CustomDrawItemStateSelected | CustomDrawItemStateFocused)));
    EXPECT_EQ(Ask(drawing, &ICustomDrawVeskControlComboBox::get_ItemHeight), 40);
    EXPECT_TRUE(Ask(box, &IVeskControlComboBox::CloseUp));
}

TEST_F(ControlObjects, ASuggestingBoxThatIsMadeAnewAsksOnceForEachText) {
    PlaceSuggestingBox();
    PlaceAgain();
    Tell(control, &IVeskControl::put_Focused, VARIANT_TRUE);
    Type(L"ab");
    EXPECT_THAT(suggester->asked, ElementsAre(L"ab"));

    // It leaves the ribbon before the idle turn, and then loses its view.
    drive.TypeText(L"d");
    Tell(group, &IControlSet::RemoveControl, container);
    Idle();
    context.reset();
    EXPECT_EQ(Text(), L"");
}

TEST_F(ControlObjects, AFieldThatIsMadeAnewIsStillReadOnly) {
    Place(VeskControlTypeEdit);
    Tell(control.As<IVeskControlEditTextHolder>(), &IVeskControlEditTextHolder::put_EditText, L"abc");
    Tell(control.As<IVeskControlEdit>(), &IVeskControlEdit::put_ReadOnly, VARIANT_TRUE);
    Tell(control, &IVeskControl::put_Width, 77);
    PlaceAgain();

    Tell(control, &IVeskControl::put_Focused, VARIANT_TRUE);
    Type(L"x");
    EXPECT_TRUE(Ask(control, &IVeskControl::get_Focused));
    EXPECT_EQ(Text(), L"abc");
    EXPECT_EQ(Ask(control, &IVeskControl::get_Width), 77);
}
