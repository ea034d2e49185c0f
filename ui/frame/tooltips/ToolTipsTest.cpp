#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/frame/tooltips/RibbonToolTipsHelper.h"
#include "ui/frame/tooltips/TooltipInfoFiller.h"

namespace {

TEST(TooltipInfoFiller, ACaptionAloneIsTheTextAndAnImageAloneIsNothing) {
    const auto filler = CreateTooltipInfoFiller();
    const auto image = VeskUtil::CreateRasterBag();
    const auto rect = VeskUtil::MakeDevRect({1, 2, 3, 4});
    filler->SetImage(image.Get());
    filler->SetRect(rect.Get());
    EXPECT_EQ(filler->SetImage(rect.Get()), E_INVALIDARG);
    EXPECT_EQ(filler->MakeTooltip(), nullptr);

    filler->SetCaption(Bstr(L"caption").Get());
    auto tip = filler->MakeTooltip();
    EXPECT_EQ(tip->title + L'|' + tip->text, L"|caption");
    EXPECT_EQ(tip->image.Get(), image.Get());
    EXPECT_EQ(tip->rect, (RECT{1, 2, 3, 4}));

    filler->SetDescription(Bstr(L"description").Get());
    filler->SetRect(nullptr);
    tip = filler->MakeTooltip();
    EXPECT_EQ(tip->title + L'|' + tip->text, L"caption|description");
    EXPECT_EQ(tip->rect, RECT{});
}

/// A window at (400, 400) that has a tip for its left half.
class RibbonToolTipsHelperTest : public FrameFixture, RibbonToolTipsHelper::IToolTipsHandler {
protected:
    std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override {
        const EmbeddedToolTipInfo tip{.text = L"text", .rect = {0, 0, 50, 100}};
        return PtInRect(&tip.rect, point) ? std::make_shared<EmbeddedToolTipInfo>(tip) : nullptr;
    }

    bool ShowsTipAt(POINT point) {
        drive.MoveMouse(point);
        drive.Advance(600);
        return context->GetCommandBars().GetToolTipContext().IsTipShown();
    }

    std::optional<RibbonToolTipsHelper> helper;
    CallbackWindow window{[this](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
                              if (helper)
                                  helper->FilterToolTipMessage(message, wParam, lParam);
                              return DefWindowProcW(handle, message, wParam, lParam);
                          },
                          {.style = WS_POPUP | WS_VISIBLE, .rect = {400, 400, 500, 500}}};

    void SetUp() override {
        helper.emplace(context->GetCommandBars(), window.Handle(), static_cast<IToolTipsHandler*>(this));
    }
};

TEST_F(RibbonToolTipsHelperTest, ShowsWhatTheHandlerSaysAndOutlivesTheFrame) {
    EXPECT_TRUE(ShowsTipAt({420, 450}));
    EXPECT_FALSE(ShowsTipAt({480, 450}));

    drive.MoveMouse({420, 450});
    context.reset();
    drive.MoveMouse({430, 450});
    drive.Advance(600);
}

/// On Wayland the pointer seems to stay where it was.
TEST_F(RibbonToolTipsHelperTest, NoTipStaysOrComesWhenTheUserGoesToAnotherProgram) {
    SetForegroundWindow(window.Handle());
    for (const UINT rest : {600, 0}) {
        drive.MoveMouse({480, 450});
        drive.MoveMouse({420, 450});
        drive.Advance(rest);
        Platform::ReportActivation(window.Handle(), false);
        drive.Advance(600);
        EXPECT_FALSE(context->GetCommandBars().GetToolTipContext().IsTipShown()) << rest;
        Platform::ReportActivation(window.Handle(), true);
        drive.Settle();
    }
}

TEST_F(RibbonToolTipsHelperTest, ATipThatIsAskedForShowsAtOnceWithinItsBounds) {
    XTPExt::VeskToolTipContext& tips = context->GetCommandBars().GetToolTipContext();
    tips.ShowTip(window.Handle(), {90, 0, 100, 20}, {0, 0, 100, 100}, L"title", L"text");
    drive.Settle();
    HWND tip = nullptr;
    EnumWindows([&](HWND uppermost) { return !IsWindowVisible(tip = uppermost); });
    ASSERT_NE(tip, window.Handle());
    EXPECT_EQ(RectOf(tip).right, 500);
    EXPECT_GE(RectOf(tip).top, 420);

    tips.HideTip();
    EXPECT_FALSE(IsWindow(tip));
}

} // namespace
