#pragma once

#include "api/util/DelayedAction.h"

#include <memory>

class City;
class TimedDelayActionContainer;
struct TimedDelayActionInfo;

/// Makes, while the user does nothing, what the first search after the city's opening would have to wait for. For an
/// open view.
class SearchPreparation final : public DelayedAction {
public:
    SearchPreparation(City& city, TimedDelayActionContainer& actions);

private:
    void Run(int step) override;
    void Schedule(int step);

    City& m_city;
    TimedDelayActionContainer& m_actions;
    std::shared_ptr<TimedDelayActionInfo> m_action;
};
