#include "map/view/callouts/CalloutTab.h"

#include "core/drawing/OffscreenDC.h"
#include "map/engine/device/JQRaster.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/view/IJQGraphic.h"
#include "map/view/callouts/JQCalloutImpl.h"
#include "map/view/testing/MapViewFixture.h"
#include "platform/windows/Desktop.h"

using namespace jqMap;

namespace {

constexpr COLORREF kRed = RGB(255, 0, 0);

class CalloutTabTest : public MapViewFixture {
protected:
    CalloutTabTest() { Open(); }

    /// On the window's thread, with a tab of that body whose page lies at (50, 40) and has been drawn once.
    void WithTab(const std::wstring& body, const std::function<void(CalloutTab&)>& work) {
        Run([&] {
            CalloutTab tab;
            tab.SetSite({Window(), View(), {330, 300}});
            tab.SetHtml(body);
            tab.SetContentRect({50, 40, 250, 140});
            tab.DrawTab(OffscreenDC(nullptr, tab.GetContentRect()));
            work(tab);
        });
    }
};

TEST_F(CalloutTabTest, MeasuresWithinItsLimitsWithRoomForAScrollBar) {
    const int bar = GetSystemMetrics(SM_CXVSCROLL) + 1;
    const std::pair<const wchar_t*, SIZE> cases[] = {
        {L"", {100 + bar, 30}},
        {L"<div style='width:150px;height:70px'></div>", {150 + bar, 70}},
        {L"<div style='width:600px;height:900px'></div>", {330 + bar, 300}},
    };
    for (const auto& [body, size] : cases)
        WithTab(body, [size = size](CalloutTab& tab) { EXPECT_EQ(tab.MeasureTab(false), size); });
}

TEST_F(CalloutTabTest, IsNeverSmallerThanItsMinimumAndNeedsAHostToRepaint) {
    Run([] {
        CalloutTab tab;
        tab.SetContentRect({5, 6, 55, 16});
        EXPECT_EQ(tab.GetContentRect(), (RECT{5, 6, 105, 36}));
        tab.SetTitle(L"no header yet");
        tab.SetHeaderRect({0, 0, 10, 10});
        EXPECT_THROW(tab.SetTitle(L"x"), tstd::umsgexception);
    });
}

TEST_F(CalloutTabTest, DrawsAndPrintsItsPage) {
    WithTab(L"<div style='width:40px;height:20px;background-color:#f00'></div>", [](CalloutTab& tab) {
        constexpr RECT kSheet{0, 0, 300, 200};
        const OffscreenDC screen(nullptr, kSheet), paper(nullptr, kSheet);
        tab.DrawTab(screen);
        EXPECT_EQ(GetPixel(screen, 50, 40), kRed);
        EXPECT_EQ(GetPixel(screen, 90, 60), RGB(0, 0, 0)) << "the page is transparent";
        EXPECT_TRUE(tab.PrintTab(paper, {10, 10, 210, 190}, 200));
        EXPECT_EQ(GetPixel(paper, 15, 15), kRed);
    });
}

TEST_F(CalloutTabTest, ToolTipsComeFromAttributes) {
    const std::wstring body =
        L"<div style='height:20px' tooltip_caption='A' tooltip_description='B' tooltip_icon='ready'></div>"
        L"<div style='height:20px' tooltip_description='C' tooltip_icon='bytes'></div>"
        L"<div style='height:20px' tooltip_caption='D' tooltip_icon='damaged'></div>"
        L"<div style='height:20px' tooltip_icon='ready'></div>";
    WithTab(body, [&](CalloutTab& tab) {
        const auto ready = View().GetResourceManager().GetRaster(kPictureClose);
        const auto images = std::make_shared<ImageMap>();
        images->Add(L"ready", ready);
        images->Add(L"bytes", std::make_shared<MemoryRasterBuffer>(
                                  std::string(ready->GetData(), ready->GetData() + ready->GetDataSize())));
        images->Add(L"damaged", std::make_shared<MemoryRasterBuffer>("no picture"));
        tab.GetElement().SetImages(images);

        ToolTipInfo tip;
        ASSERT_TRUE(tab.GetToolTipAt({60, 50}, tip));
        EXPECT_EQ(tip.title + tip.text, L"AB");
        EXPECT_EQ(tip.image, ready);
        EXPECT_EQ(tip.area, tab.GetContentRect());
        ASSERT_TRUE(tab.GetToolTipAt({60, 70}, tip) && tip.image);
        EXPECT_EQ(tip.image->GetWidth(), 13);
        EXPECT_TRUE(tab.GetToolTipAt({60, 90}, tip) && !tip.image);
        EXPECT_FALSE(tab.GetToolTipAt({60, 110}, tip));
        EXPECT_FALSE(tab.GetToolTipAt({49, 50}, tip));
    });
}

TEST_F(CalloutTabTest, TellsItsSinkWhichElementWasClicked) {
    struct Sink : IMouseClickHandler {
        void OnMouseClick(Button button, const HtmlElement& element) override {
            told += std::to_string(button) + element.Attribute("id").value_or("");
        }
        std::string told;
    } sink;
    WithTab(L"<div id='a' style='height:20px'></div><div id='b' style='height:20px'></div>", [&](CalloutTab& tab) {
        tab.SetEventSink(&sink);
        tab.ProcessTabMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(60, 70));
        tab.ProcessTabMessage(WM_LBUTTONUP, 0, MAKELPARAM(60, 70));
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&message);
    });
    EXPECT_EQ(sink.told, "1b");
}

} // namespace
