#pragma once

#include "api/util/DelayedAction.h"
#include "platform/windows/WindowObject.h"

#include <memory>
#include <optional>
#include <vector>

/// What to run. It is not run once its maker has let go of it; the parameter is read when it runs.
struct TimedDelayActionInfo {
    DelayedAction* target = nullptr;
    int parameter = 0;
};

/// Runs actions from the message loop of its thread after a delay. Nothing runs once its window is destroyed.
class TimedDelayActionContainer final : public WindowObject {
public:
    /// Throws when its hidden window cannot be made.
    TimedDelayActionContainer();

    /// Never runs the action itself. It takes the place of an action for the same target that has not run yet.
    void Schedule(std::shared_ptr<TimedDelayActionInfo> info, UINT milliseconds);
    /// Drops the action if it has not run yet.
    void Cancel(const std::shared_ptr<TimedDelayActionInfo>& info);

private:
    struct Entry {
        std::shared_ptr<TimedDelayActionInfo> info;
        /// A tick count; none once the time has come and the message that runs the action is on its way.
        std::optional<DWORD> due;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnTimer();
    void OnRunAction(const DelayedAction* target);
    void FireDueEntries(DWORD now);
    std::optional<DWORD> NextTimerDelay(DWORD now) const;
    std::vector<Entry>::iterator Find(const DelayedAction* target);

    std::vector<Entry> m_entries;
};
