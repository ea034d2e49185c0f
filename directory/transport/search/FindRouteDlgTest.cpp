#include "directory/transport/search/FindRouteDlg.h"

#include "platform/sync/Sync.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

namespace {

struct FindRouteDlgTest : testing::Test {
    /// The search finds nothing, once the event is set.
    static void Run(HANDLE end) {
        const auto search = [end]() -> std::unique_ptr<CityTransport::Routing::IRouteCursor> {
            WaitForSingleObject(end, INFINITE);
            throw std::runtime_error("no way");
        };
        FindRouteDlg(nullptr, search, L"Вокзал", L"Рынок").Run();
    }

    /// Where its text doesn't reach.
    static ScreenPicture ShownFrame() {
        RECT area{};
        GetWindowRect(FindWindowW(WC_DIALOG, nullptr), &area);
        area.right = area.left + 58;
        return CaptureArea(area);
    }

    TestDrive drive;
};

TEST_F(FindRouteDlgTest, ThePicturePlaysWhileTheSearchLasts) {
    constexpr DWORD kFrameTime = 100;
    constexpr int kFrames = 29;
    const Tesvil::unique_handle end(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    WindowThread user;
    user.Start([&] { Run(end.get()); });

    std::vector<ScreenPicture> shown{ShownFrame()};
    for (int turn = 0; turn < kFrames + 2; ++turn) {
        drive.Advance(kFrameTime);
        shown.push_back(ShownFrame());
        EXPECT_NE(shown[turn], shown[turn + 1]) << turn;
    }
    EXPECT_NE(shown[0], shown[kFrames]); // a search that is over at once decodes none
    EXPECT_EQ(shown[1], shown[1 + kFrames]);
    EXPECT_EQ(shown[2], shown[2 + kFrames]);

    SetEvent(end.get());
    drive.Settle();
    EXPECT_FALSE(FindWindowW(WC_DIALOG, nullptr));
}

} // namespace
