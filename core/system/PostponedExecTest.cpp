#include "core/system/PostponedExec.h"

#include "platform/windows/Messages.h"

#include <gtest/gtest.h>
#include <thread>

using VeskCommon::PostponedExec;

namespace {

bool DispatchOne() {
    MSG message;
    if (!PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE))
        return false;
    DispatchMessageW(&message);
    return true;
}

TEST(PostponedExec, RunsWorkInOrderOnItsOwnThread) {
    PostponedExec exec;
    exec.Post({});
    EXPECT_FALSE(DispatchOne());
    std::string done;
    std::thread::id runner;
    exec.Post([&] {
        done += 'a';
        exec.Post([&] { done += 'c'; });
        throw 1;
    });
    std::jthread([&] {
        exec.Post([&] {
            done += 'b';
            runner = std::this_thread::get_id();
        });
    }).join();
    EXPECT_EQ(done, "");
    DispatchOne();
    EXPECT_EQ(done, "ab");
    EXPECT_EQ(runner, std::this_thread::get_id());
    DispatchOne();
    EXPECT_EQ(done, "abc");
}

TEST(PostponedExec, StopAndDropRunsNothingMoreEvenFromInsideTheWork) {
    PostponedExec exec;
    std::string done;
    exec.Post([&] {
        done += 'a';
        exec.Post([&] { done += 'x'; });
        exec.StopAndDrop();
    });
    exec.Post([&] { done += 'y'; });
    while (DispatchOne()) {
    }
    EXPECT_EQ(done, "a");
}

TEST(PostponedExec, StopRunsWhatIsQueuedAndDropsTheRest) {
    PostponedExec exec;
    std::string done;
    exec.Post([&] {
        done += 'a';
        exec.Post([&] { done += 'x'; });
    });
    exec.Stop();
    EXPECT_EQ(done, "a");
    while (DispatchOne()) {
    }
    exec.Stop();
    EXPECT_EQ(done, "a");
}

TEST(PostponedExec, WorkMayDestroyIt) {
    auto exec = std::make_unique<PostponedExec>();
    bool later = false;
    exec->Post([&] { exec.reset(); });
    exec->Post([&] { later = true; });
    while (DispatchOne()) {
    }
    EXPECT_TRUE(later);
}

} // namespace
