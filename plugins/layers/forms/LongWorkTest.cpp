#include "plugins/layers/forms/LongWork.h"

#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

struct Done {
    std::size_t steps = 0;
    bool hasEnded = false;
};

/// Takes ten seconds, on another thread or on that of the window.
Done Work(bool isAside) {
    LongWork work(nullptr, L"Открывается «a.kml»…", [] { return true; });
    Done done;
    const auto part = [&](const OnProgress& onProgress) {
        while (done.steps < 100 && onProgress(done.steps, 100)) {
            Sleep(100);
            ++done.steps;
        }
    };
    if (isAside)
        work.Run(part);
    else
        part([&](std::size_t steps, std::size_t all) { return work.GoOn(steps, all); });
    done.hasEnded = work.HasEnded();
    return done;
}

TEST(LongWork, ShowsItselfAfterASecondAndCanBeStopped) {
    for (const bool isAside : {true, false}) {
        TestDrive drive;
        WindowThread thread;
        std::optional<Done> done;
        thread.Start([&] { done = Work(isAside); });
        drive.Advance(500);
        const HWND window = FindWindowW(nullptr, L"Дополнительные слои");
        // What a window's thread sleeps moves the clock.
        EXPECT_TRUE(!isAside || !IsWindowVisible(window));
        drive.Advance(1'500);
        ASSERT_TRUE(IsWindowVisible(window));
        EXPECT_FALSE(done);
        PostMessageW(window, WM_COMMAND, IDCANCEL, 0);
        drive.Advance(200);
        ASSERT_TRUE(done) << isAside;
        EXPECT_TRUE(done->hasEnded);
        EXPECT_LT(done->steps, 30);
    }
}

} // namespace
