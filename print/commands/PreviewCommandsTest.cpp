#include "print/commands/PreviewCommands.h"
#include "api/idl/BaseView.h"
#include "api/idl/Menus.h"
#include "api/util/ClientIdentity.h"
#include "print/commands/ElementCommands.h"
#include "print/commands/PopupCommands.h"
#include "print/document/PrintElementSet.h"
#include "print/layout/VeskPrintColumnLayoutManager.h"
#include "print/map/PrintCalloutPlaces.h"
#include "print/testing/PreviewFixture.h"

using namespace VeskCore;
using Private::IPrintCalloutInt;
using testing::ElementsAre;

namespace {

constexpr auto kStandard = BaseFrameViewModeStandard;
constexpr auto kPreview = BaseFrameViewModePrintPreview;

struct Callout final : IPrintCalloutInt {
    void SetLabel(const std::wstring&) override {}
    void SetViewMode(ViewMode value) override { mode = value; }
    ViewMode GetViewMode() const override { return mode; }
    void SetPrintingEnabled(bool enabled) override { printed = enabled; }
    bool IsPrintingEnabled() const override { return printed; }
    void PrepareContent(HDC) override {}
    void FitToPage(HDC, const RECT&) override {}
    void ForgetCard() override {}
    PrintCalloutPlace GetPlace(const IMapCoordinateConverter&) const override { return {}; }
    void SetPlace(const PrintCalloutPlace&) override {}
    void ForgetPlace() override {}
    void Paint(HDC, const IMapCoordinateConverter&) override {}
    bool HandleMouse(UINT, WPARAM, LPARAM, const IMapCoordinateConverter&) override { return false; }
    RECT GetRect() const override { return {}; }
    RECT GetBounds() const override { return {0, 0, 10, 10}; }
    jqMap::tagGeoPoint GetAnchor() const override { return {}; }
    void SetAnchor(jqMap::tagGeoPoint) override {}
    const jqMap::JQCallout* GetCallout() const override { return nullptr; }
    void AddPreviewCommands(IControlSet&) override {}

    ViewMode mode = Full;
    bool printed = true;
};

struct Columns final : Private::IPrintElementLayoutManagerInt, Private::IAutoColumnLayoutManagerInt {
    void Place(HDC, const RECT&, const RECT&) override {}
    int GetPageCount() const override { return 1; }
    std::shared_ptr<const IPrintTaskLayout> GetTaskLayout() const override { return nullptr; }
    IPrintTaskLayoutManager* GetLayoutManager() const override { return &manager; }
    void OnPlaced() override {}
    void SetColumnsFixed(bool value) override { fixed = value; }

    mutable VeskPrintColumnLayoutManager manager{2};
    bool fixed = false;
};

struct ModeSink final : Object<BaseViewFrameEventsSink> {
    void OnBeforeViewModeChange(BaseFrameViewMode mode) override { modes.push_back(mode); }
    void OnAfterViewModeChange(BaseFrameViewMode mode) override { modes.push_back(-mode); }
    std::vector<int> modes;
};

std::wstring CaptionOf(const ComPtr<ICommandAction>& command) {
    return Ask(command.As<IControlAppearance>(), &IControlAppearance::get_Caption);
}

class PreviewCommands : public PreviewFixture {
protected:
    PrintElementSet& Elements() const { return context->GetPrintContext().GetElementSet(); }
    bool AreCardsIncluded() const { return Elements().IsIncluded(Elements().GetCalloutSetElement()); }

    void Run(const ComPtr<ICommandAction>& command) {
        EXPECT_EQ(command->OnCommand(), S_OK);
        Idle();
    }
};

TEST_F(PreviewCommands, PlugInsHearOfEachSwitchAndOfWhatCameOfIt) {
    const auto view = context->GetBaseViewThread(std::make_shared<COMClientInternal>());
    const auto sink = MakeObject<ModeSink>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(view.Get(), sink.Get(), _IBaseViewFrameEvents::kIid, &cookie), S_OK);

    SwitchTo(kStandard);
    SwitchTo(kStandard);
    SwitchTo(kPreview);
    EXPECT_THAT(sink->modes, ElementsAre(kStandard, -kStandard, kPreview, -kPreview));

    sink->modes.clear();
    Frame().DestroyFrame();
    EXPECT_THAT(sink->modes, ElementsAre(kStandard, -kStandard));
}

TEST_F(PreviewCommands, TheFrameComesBackFromTheTaskBarWithItsPreview) {
    const HWND pane = View().Handle();
    ShowWindow(Frame().Handle(), SW_MINIMIZE);
    Frame().ActivateFrame();
    Idle();
    EXPECT_TRUE(IsWindowVisible(pane));
    EXPECT_EQ(GetFocus(), pane);
    Frame().FocusView();
    EXPECT_EQ(GetFocus(), pane);
}

TEST_F(PreviewCommands, PagesTurnFromTheFirstToTheLast) {
    const auto previous = MakePrevPageCommand(Preview()), next = MakeNextPageCommand(Preview());
    const auto canTurn = [&] {
        return std::pair(VeskUtil::IsCommandEnabled(previous), VeskUtil::IsCommandEnabled(next));
    };
    document->pageCount = 2;
    ShowDocument();
    EXPECT_EQ(canTurn(), std::pair(false, true));
    Run(next.As<ICommandAction>());
    EXPECT_EQ(View().GetCurrentPage(), 2);
    EXPECT_EQ(canTurn(), std::pair(true, false));
    Run(previous.As<ICommandAction>());
    EXPECT_EQ(View().GetCurrentPage(), 1);
}

TEST_F(PreviewCommands, AColumnCountIsTheUsersFromThenOn) {
    const auto element = std::make_shared<Columns>();
    const std::pair<int, std::wstring> captions[] = {
        {1, L"1 столбец"}, {2, L"2 столбца"}, {4, L"4 столбца"}, {5, L"5 столбцов"}};
    for (const auto& [count, caption] : captions)
        EXPECT_EQ(CaptionOf(MakeColumnLayoutCommand(Elements(), element, count, 2)), caption);

    Run(MakeColumnLayoutCommand(Elements(), element, 2, 2));
    EXPECT_TRUE(element->fixed);
    Run(MakeColumnLayoutCommand(Elements(), element, 3, 2));
    EXPECT_EQ(element->manager.GetColumnCount(), 3);
}

TEST_F(PreviewCommands, TheCardsFollowTheSwitchesOfACallout) {
    const auto callout = std::make_shared<Callout>();
    Run(MakeCalloutViewSwitch(Elements(), callout, IPrintCalloutInt::Simple));
    EXPECT_EQ(callout->mode, IPrintCalloutInt::Simple);
    EXPECT_FALSE(AreCardsIncluded()) << "the map has no callout";

    Run(MakeCalloutPrintingSwitch(Elements(), callout, false));
    EXPECT_FALSE(callout->printed || AreCardsIncluded());
    Run(MakeCalloutPrintingSwitch(Elements(), callout, true));
    EXPECT_TRUE(callout->printed && AreCardsIncluded());

    callout->mode = IPrintCalloutInt::Full;
    ASSERT_GT(Drawer().GetPageCount(), 0);
    EXPECT_EQ(MakeCalloutPrintingSwitch(Elements(), callout, false)->OnCommand(), S_OK);
    EXPECT_GT(Drawer().GetPageCount(), 0) << "it is drawn over the page";
}

TEST_F(PreviewCommands, ADirectorysCommandIsDisabledWhileThatIsNotPrinted) {
    const auto command = MakeObject<TestCommand>(L"command", L"1000Areas:0800");
    const auto wrapper = MakeDirectoryCommandWrapper(Elements(), command->Unknown());
    const PrintElementPtr directory = Elements().GetDirectoryElement();
    EXPECT_EQ(wrapper.As<ICommandAction>(), ComPtr<ICommandAction>(command));

    Elements().SetIncluded(directory, false);
    EXPECT_FALSE(VeskUtil::IsCommandEnabled(wrapper));
    Elements().SetIncluded(directory, true);
    EXPECT_TRUE(VeskUtil::IsCommandEnabled(wrapper));
    Elements().SetIncluded(directory, false);
    SwitchTo(kStandard);
    EXPECT_TRUE(VeskUtil::IsCommandEnabled(wrapper));

    VARIANT_BOOL checked = VARIANT_TRUE;
    const ComPtr table(&context->GetAcceleratorTable());
    const auto stateless = MakeDirectoryCommandWrapper(Elements(), table);
    EXPECT_EQ(stateless.As<ICommandState>()->get_Checked(&checked), E_NOINTERFACE);
    EXPECT_EQ(checked, VARIANT_FALSE);
}

} // namespace
