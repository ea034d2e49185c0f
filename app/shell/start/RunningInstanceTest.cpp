#include "app/shell/start/RunningInstance.h"

#include "app/view/CommonFrame.h"
#include "platform/windows/Messages.h"
#include "platform/windows/ThreadLoop.h"

#include <gmock/gmock.h>

namespace {

struct Frame : CommonFrame {
    Frame() { Create(); }
};

TEST(RunningInstance, ACityThatIsPromisedOpensThoughTheLastWindowClosesFirst) {
    OpenFrames& frames = OpenFrames::Instance();
    frames.EndProgramWithLast();
    std::vector<std::wstring> opened;
    RunningInstance instance(
        [&](const std::vector<std::wstring>& words) {
            if (!frames.IsClosing() && !frames.HasFrames())
                opened = words;
        },
        false);
    Frame frame;
    frames.RegisterFrame(frame);

    instance.Postpone({L"town.jqdat"});
    instance.ResumePostponed();
    PostMessageW(frame.Handle(), WM_CLOSE, 0, 0);
    EXPECT_TRUE(Platform::RunLoopUntilIdle());
    EXPECT_FALSE(frames.HasWindows());
    EXPECT_THAT(opened, testing::ElementsAre(L"town.jqdat"));
}

} // namespace
