#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/registry/SettingsKeys.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "strings/FrameText.h"
#include "testing/ErrorOf.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/frame/ribbon/VeskCheckBox.h"
#include "ui/frame/testing/FrameFixture.h"

using namespace VeskCore;

namespace {

using testing::ElementsAre;
using Testing::ErrorOf;

template <class Range>
std::vector<std::wstring> CaptionsOf(const Range& things) {
    std::vector<std::wstring> captions;
    for (const auto& thing : things)
        captions.push_back(thing->GetCaption());
    return captions;
}

class DropDownCommand final : public ExtendedObject<TestCommand, ICommandPopup, ICommandQuickAccessOptions> {
public:
    using ExtendedObject::ExtendedObject;

    HRESULT get_PopupControl(IUnknown** control) override {
        return ApiResult(control, [&] { return menu; });
    }
    HRESULT IsQuickAccessEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [] { return false; });
    }

    ComPtr<IPopupMenu> menu;
};

class VeskMainRibbonBarTest : public FrameFixture {
protected:
    /// On a tab of its own, which is selected.
    VeskRibbonGroup& NewGroup() {
        VeskRibbonTab& tab = Ribbon().AddTab(L"tab", L"tab", L"9");
        Ribbon().SelectTab(tab);
        return tab.CreateGroupInfoPositioning(L"group", L"group", L"1");
    }
};

TEST_F(VeskMainRibbonBarTest, TabsAndGroupsStandInTheOrderOfTheirCodes) {
    VeskRibbonTab& tab = Ribbon().AddTab(L"first", L"first", L"0001");
    for (const auto& [name, code] : {std::pair{L"c", L"20"}, {L"b", L"100"}, {L"a", L"100"}, {L"d", L"200"}})
        tab.CreateGroupSimple(name, name, code);

    EXPECT_EQ(ErrorOf([&] { tab.CreateGroupSimple(L"again", L"a", L"1"); }), "duplicate group tag");
    EXPECT_EQ(ErrorOf([&] { tab.CreateGroupSimple(L"e", L"e", L""); }), "invalid arguments");
    EXPECT_EQ(ErrorOf([&] { Ribbon().AddTab(L"again", L"Vesk.SearchTab", L"1"); }), "duplicate tab tag");
    EXPECT_EQ(ErrorOf([&] { Ribbon().TabByTag(L""); }), "invalid argument");
    EXPECT_THAT(CaptionsOf(tab.GetGroups()), ElementsAre(L"a", L"b", L"c", L"d"));
    EXPECT_THAT(CaptionsOf(Ribbon().GetTabs()), ElementsAre(L"first", L"Поиск", L"Предварительный просмотр"));
    EXPECT_EQ(tab.GroupByTag(L"c"), tab.GetGroups()[2].get());
    EXPECT_EQ(tab.GroupByTag(L"none"), nullptr);
}

TEST_F(VeskMainRibbonBarTest, ControlsStandInTheOrderOfCodesAndDescriptions) {
    VeskRibbonGroup& group = NewGroup();
    const auto last = MakeObject<TestCommand>(L"last", L"B:1");
    const auto beside = MakeObject<TestCommand>(
        L"beside", L"<control_pos><size/><position column_id='A' row_id='1' order_in_row='2'/></control_pos>");
    const auto first = MakeControl<CXTPControlButton>();
    first->SetCaption(L"first");
    group.AddItem(last->Unknown());
    group.AddItem(beside->Unknown());
    group.AddItem(std::make_shared<VeskRibbonGroup::ItemInternal>(first, 7, ControlPlacement(L"A", L"1", L"1", 0, 0)));
    Idle();

    EXPECT_THAT(CaptionsOf(group.GetControls()), ElementsAre(L"first", L"beside", L"last"));
    EXPECT_EQ(group.FindControl(7)->GetRect().top, group.GetControls().GetAt(1)->GetRect().top);

    group.RemoveItem(beside->Unknown());
    EXPECT_THAT(CaptionsOf(group.GetControls()), ElementsAre(L"first", L"last"));
    EXPECT_EQ(context->GetActionContainer().FindAction(beside->Unknown()), 0);
    EXPECT_EQ(ErrorOf([&] { group.RemoveItem(beside->Unknown()); }), "unknown control");
    EXPECT_EQ(ErrorOf([&] { group.AddItem(&context->GetAcceleratorTable()); }), "invalid control");
}

TEST_F(VeskMainRibbonBarTest, AButtonRunsItsCommandAndFollowsItsState) {
    const auto command = MakeObject<TestCommand>(L"command", L"A:1");
    const CXTPControl& button = NewGroup().AddItem(command->Unknown());
    Idle();
    Click(button);
    EXPECT_EQ(command->runs, 1);

    command->enabled = false;
    command->checked = true;
    Idle();
    Click(button);
    EXPECT_TRUE(button.IsChecked() && !button.IsEnabled());
    EXPECT_EQ(command->runs, 1);
}

TEST_F(VeskMainRibbonBarTest, ACommandMayBePartlyChecked) {
    struct Command final : TestCommand {
        Command() : TestCommand(L"command", L"A:1") {}
        HRESULT get_Checked(VARIANT_BOOL* state) override { return *state = 2, S_OK; }
    };
    const CXTPControl& button = NewGroup().AddItem(MakeObject<Command>()->Unknown());
    Idle();
    EXPECT_EQ(button.GetCheckState(), CheckState::Mixed);
}

TEST_F(VeskMainRibbonBarTest, InPrintPreviewItsTabStandsAlone) {
    const auto shown = [&] {
        auto tabs = Ribbon().GetTabs();
        std::erase_if(tabs, [](const auto& tab) { return !tab->IsVisible(); });
        return CaptionsOf(tabs);
    };
    const auto key = VeskCommon::OpenSettingsKeyWrite(L"QuickAccess");
    key->SetString(L"0", L"command");
    Open();
    const auto command = MakeObject<TestCommand>(L"command", L"A:1");
    NewGroup().AddItem(command->Unknown());
    Idle();

    Ribbon().SetPrintPreviewMode(true);
    const auto other = MakeObject<TestCommand>(L"other", L"A:1");
    Ribbon().AddTab(L"late", L"late", L"0").CreateGroupSimple(L"late", L"late", L"1").AddItem(other->Unknown());
    Ribbon().AddTab(L"empty", L"empty", L"0");
    Idle();
    EXPECT_THAT(shown(), ElementsAre(L"Предварительный просмотр"));
    EXPECT_THAT(CaptionsOf(Ribbon().GetControls()), ElementsAre());

    Ribbon().SetPrintPreviewMode(false);
    Idle();
    EXPECT_THAT(shown(), ElementsAre(L"late", L"Поиск", L"tab"));
    EXPECT_EQ(Ribbon().GetCurrentTab()->GetCaption(), L"tab");
    EXPECT_THAT(CaptionsOf(Ribbon().GetControls()), ElementsAre(L"command"));
    key->DeleteValue(L"0");
}

TEST_F(VeskMainRibbonBarTest, ADropDownShowsTheCommandsOfItsPopup) {
    const auto owner = MakeObject<DropDownCommand>(L"owner", L"A:1");
    const auto choice = MakeObject<TestCommand>(L"choice", L"A:1");
    owner->menu = VeskCOMPopupMenu::Create(context->GetActionContainer());
    const CXTPControl& button = NewGroup().AddItem(owner->Unknown());
    owner->menu->AddControl(choice->Unknown());
    Idle();

    Click(button);
    ASSERT_THAT(CaptionsOf(button.GetCommandBar()->GetControls()), ElementsAre(L"choice"));
    Click(*button.GetCommandBar()->GetControls().GetAt(0));
    EXPECT_EQ(std::pair(owner->runs, choice->runs), std::pair(0, 1));
    EXPECT_FALSE(Ribbon().CanAddToQuickAccess(button)) << "the command refuses";
}

TEST_F(VeskMainRibbonBarTest, TheOptionsButtonNeedsACommandWithAnIcon) {
    VeskRibbonGroup& group = NewGroup();
    const auto bare = MakeObject<TestCommand>(L"bare", L"");
    const auto command =
        MakeObject<TestCommand>(L"options", L"", GetDefaultRasterLoader().CreateRaster(FrameText::kExit));
    group.SetOptionsCommand(command->Unknown());

    EXPECT_EQ(ErrorOf([&] { group.SetOptionsCommand(bare->Unknown()); }), "Icon is required for options button");
    EXPECT_EQ(ErrorOf([&] { group.SetOptionsCommand(&context->GetAcceleratorTable()); }),
              "Invalid command for options button");
    Idle();
    Click(*group.GetOptionsButton());
    EXPECT_EQ(command->runs, 1);
}

TEST_F(VeskMainRibbonBarTest, AMenuEntryRunsByItsNumberAndItsShortcut) {
    int runs = 0;
    Ribbon().GetSettingsMenu().Add({.placementCode = L"9:9",
                                    .tag = L"entry",
                                    .caption = FrameText::kHelpMenu,
                                    .accelerator = VeskUtil::MakeAccelerator('J', FCONTROL),
                                    .commandId = 1234,
                                    .run = [&] { ++runs; }});
    SendMessageW(Frame().Handle(), WM_COMMAND, 1234, 0);
    EXPECT_EQ(runs, 1);

    drive.PressKey(VK_CONTROL);
    MSG key{.hwnd = GetFocus(), .message = WM_KEYDOWN, .wParam = 'J'};
    EXPECT_TRUE(Frame().PreTranslateMessage(key));
    drive.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(runs, 2);
}

TEST_F(VeskMainRibbonBarTest, ACheckBoxTogglesItsModelAndLeavesItsMenuOpen) {
    struct Box final : VeskCheckBox {
        CheckState Toggle() override { return model = CheckState::Unchecked; }
        CheckState ReadCheckState() const override { return model; }
        CheckState model = CheckState::Mixed;
    };
    CXTPPopupBar menu(&context->GetCommandBars());
    Box& box = menu.GetControls().Add(MakeControl<Box>());
    box.SetCaption(L"box");
    menu.Popup(400, 400);
    Idle();
    EXPECT_EQ(box.GetCheckState(), CheckState::Mixed);

    Click(box);
    EXPECT_EQ(box.GetCheckState(), CheckState::Unchecked);
    EXPECT_TRUE(menu.IsTracking());
}

TEST_F(VeskMainRibbonBarTest, QuickAccessKeepsTagsWhoseCommandsComeAndGo) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(L"QuickAccess");
    key->SetString(L"0", L"second");
    key->SetString(L"1", L"first");
    Open();
    VeskRibbonGroup& group = NewGroup();
    const auto first = MakeObject<TestCommand>(L"first", L"A:1"), second = MakeObject<TestCommand>(L"second", L"A:2");

    const CXTPControl& button = group.AddItem(first->Unknown());
    first->checked = true;
    Idle();
    ASSERT_THAT(CaptionsOf(Ribbon().GetControls()), ElementsAre(L"first"));
    EXPECT_FALSE(Ribbon().CanAddToQuickAccess(button)) << "it is there already";
    EXPECT_TRUE(Ribbon().GetControls().GetAt(0)->IsChecked());
    Click(*Ribbon().GetControls().GetAt(0));
    EXPECT_EQ(first->runs, 1);

    group.AddItem(second->Unknown());
    Idle();
    EXPECT_THAT(CaptionsOf(Ribbon().GetControls()), ElementsAre(L"second", L"first"));
    group.RemoveItem(first->Unknown());
    Idle();
    EXPECT_THAT(CaptionsOf(Ribbon().GetControls()), ElementsAre(L"second"));
    EXPECT_EQ(key->GetString(L"1"), L"first");
    key->DeleteValue(L"0");
}

TEST(RibbonControlCloneController, AChangeReachesEveryLiveCopy) {
    CXTPControlPtr first = MakeControl<RibbonControlCloneController<CXTPControlButton>>();
    ForEachClone(*first, &CXTPControl::SetWidth, 10);
    EXPECT_EQ(first->GetWidth(), 10);

    const CXTPControlPtr copy = first->Clone(), copyOfCopy = copy->Clone();
    ForEachClone(*copyOfCopy, &CXTPControl::SetWidth, 20);
    EXPECT_EQ(first->GetWidth(), 20);
    EXPECT_THAT(IRibbonControlCloneController::GetClones(*copy), ElementsAre(first, copy, copyOfCopy));

    first.reset();
    EXPECT_THAT(IRibbonControlCloneController::GetClones(*copy), ElementsAre(copy, copyOfCopy));
}

} // namespace
