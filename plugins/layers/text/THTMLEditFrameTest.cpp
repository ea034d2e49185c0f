#include "plugins/layers/text/THTMLEditFrame.h"

#include "platform/windows/Input.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

constexpr int Editor = 10, lbSetTime = 11, lbResetTime = 12;

TEST(DescriptionPage, KeepsTheTextAndTheSpan) {
    TestCity city;
    TestDrive drive;
    WindowThread thread;
    WindowObject dialog;
    std::unique_ptr<THTMLEditFrame> frame;
    TUIProxy proxy(TUIKind::Point, *city.document);
    proxy.FDescription = L"<b>Вход</b>\nсо двора";
    static_cast<TTimeSpan&>(proxy) = {true, 39604.4375, 39605};
    proxy.FAncestorHasSpan = true;
    proxy.FLowerLimit = 39600;
    proxy.FUpperLimit = 39610;
    thread.Run([&] {
        dialog.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 360, 240}});
        frame = std::make_unique<THTMLEditFrame>(dialog.Handle());
        frame->Load(proxy);
    });
    const auto click = [&](int id) {
        thread.Start([&, id] { SendMessageW(GetDlgItem(frame->Handle(), id), BM_CLICK, 0, 0); });
    };
    const auto spanText = [&] { return GetDlgItemTextW(frame->Handle(), lbSetTime); };
    EXPECT_EQ(spanText(), L"С 05.06.2008 10:30 по 06.06.2008 00:00");

    thread.Run([&] { SetFocus(GetDlgItem(frame->Handle(), Editor)); });
    drive.TapKey(VK_RETURN);
    click(lbResetTime);
    EXPECT_EQ(spanText(), L"Указать время");
    EXPECT_FALSE(IsWindowVisible(GetDlgItem(frame->Handle(), lbResetTime)));
    thread.Run([&] { frame->Store(proxy); });
    EXPECT_EQ(proxy.FDescription, L"\n<b>Вход</b>\nсо двора");
    EXPECT_FALSE(proxy.FHasTimeSpan);

    click(lbSetTime);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(spanText(), L"С 01.06.2008 00:00 по 11.06.2008 00:00") << "the folder's";
    thread.Run([&] {
        frame->Store(proxy);
        frame = nullptr;
        dialog.Destroy();
    });
    EXPECT_TRUE(proxy.FHasTimeSpan && proxy.FBegin == 39600 && proxy.FEnd == 39610);
}

} // namespace
} // namespace LumoLayer
