#include "api/map/MapCOMObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "platform/windows/ScreenPicture.h"
#include "print/testing/PreviewFixture.h"

#include <malloc.h>

namespace {

using VeskPrintPreviewTest = PreviewFixture;

TEST_F(VeskPrintPreviewTest, WhatTheNextPrinterCannotTakeIsPutRightInSilence) {
    PrinterSettings& settings = PrinterSettings::Instance();
    settings.SetPaperSize(DMPAPER_A3);
    settings.SetMargins({10000, 1000, 9000, 1000});
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    settings.Close();

    SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
    EXPECT_EQ(settings.GetPaperSize(), DMPAPER_A4);
    EXPECT_EQ(settings.GetMargins(), kNarrowMargins.margins);
    EXPECT_EQ(View().GetCurrentPage(), 1);
}

TEST_F(VeskPrintPreviewTest, AClosedFrameLeavesThePrinterAlone) {
    document->TakeNotes();
    Frame().DestroyFrame();
    PrinterSettings::Instance().SetOrientation(DMORIENT_LANDSCAPE);
    EXPECT_THAT(document->notes, testing::IsEmpty());
}

TEST_F(VeskPrintPreviewTest, TheWindowsSizeLeavesThePrintedMapAlone) {
    const jqMap::GeoRect extent = context->GetMapView().GetVisibleExtent();
    drive.ResizeWindow(Frame().Handle(), {800, 1000});
    EXPECT_TRUE(context->GetMapView().GetVisibleExtent().IsEqual(extent));
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    EXPECT_FALSE(context->GetMapView().GetVisibleExtent().IsEqual(extent));
}

TEST_F(VeskPrintPreviewTest, TheSheetFollowsTheMap) {
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
    MapView& map = context->GetMapView();
    const auto showLayers = [&](bool visible) {
        for (const auto& layer : map.GetProject().GetLayers())
            layer->SetVisible(visible, true);
    };
    const ScreenPicture full = CaptureScreen();

    showLayers(false);
    map.RefreshMap();
    Idle();
    EXPECT_NE(CaptureScreen(), full);

    // As plug-ins do it.
    showLayers(true);
    map.GetMapCOMObject().Invalidate(VARIANT_TRUE);
    Idle();
    EXPECT_EQ(CaptureScreen(), full);
}

#ifndef __SANITIZE_ADDRESS__ // it has a heap of its own
TEST_F(VeskPrintPreviewTest, ClosedItKeepsNoPictureOfTheMap) {
    constexpr std::size_t kPicture = 5 << 20;
    const auto memoryInUse = [] {
        const auto heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;
    };
    const std::size_t open = memoryInUse();
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    EXPECT_LT(memoryInUse() + kPicture, open);
}
#endif

TEST_F(VeskPrintPreviewTest, ItClosesAtOnceWithoutAPrinter) {
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    PrinterSettings::Instance().Close();
    server.Stop();
    SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
    EXPECT_EQ(context->GetViewModeSwitch().GetMode(), VeskCore::BaseFrameViewModeStandard);
    EXPECT_FALSE(IsWindowVisible(Preview().Handle()));
}

} // namespace
