#include "app/view/actions/TimedDelayActionContainer.h"

#include "platform/windows/TestDrive.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Target final : DelayedAction {
    void Run(int parameter) override { runs.push_back(parameter); }
    auto Info(int parameter) { return std::make_shared<TimedDelayActionInfo>(this, parameter); }

    std::vector<int> runs;
};

class TimedActions : public testing::Test {
protected:
    TestDrive m_drive;
    TimedDelayActionContainer m_actions;
    Target m_first, m_second;
};

TEST_F(TimedActions, EachTargetRunsOnceAfterItsLastScheduling) {
    const auto early = m_first.Info(1), late = m_first.Info(2), other = m_second.Info(3);
    m_actions.Schedule(early, 300);
    m_actions.Schedule(other, 400);
    m_drive.Advance(200);
    m_actions.Schedule(late, 300);

    m_drive.Advance(299);
    EXPECT_THAT(m_first.runs, IsEmpty());
    EXPECT_THAT(m_second.runs, ElementsAre(3));
    m_drive.Advance(1);
    EXPECT_THAT(m_first.runs, ElementsAre(2));
}

TEST_F(TimedActions, AFiredActionCanStillBePutOffOrDropped) {
    const auto info = m_first.Info(1);
    m_actions.Schedule(info, 0);
    m_actions.Schedule(info, 50);
    m_actions.Schedule(m_second.Info(2), 0);
    m_drive.Settle();
    EXPECT_THAT(m_first.runs, IsEmpty());

    m_drive.Advance(1000);
    EXPECT_THAT(m_first.runs, ElementsAre(1));
    EXPECT_THAT(m_second.runs, IsEmpty());
}

TEST_F(TimedActions, CancellingDropsThatActionAndNoOtherOfItsTarget) {
    const auto query = m_first.Info(1), tip = m_first.Info(2);
    m_actions.Schedule(query, 0);
    m_actions.Cancel(query);
    m_drive.Advance(1);
    EXPECT_THAT(m_first.runs, IsEmpty());

    m_actions.Schedule(tip, 50);
    m_actions.Cancel(query);
    m_drive.Advance(50);
    EXPECT_THAT(m_first.runs, ElementsAre(2));
}

} // namespace
