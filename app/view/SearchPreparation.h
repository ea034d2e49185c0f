#pragma once

#include "api/util/DelayedAction.h"

#include <memory>

class BaseViewThreadContext;
struct TimedDelayActionInfo;

/// Makes, while the user does nothing, what the first search after the city's opening would have to wait for. For an
/// open view.
class SearchPreparation final : public DelayedAction {
public:
    explicit SearchPreparation(BaseViewThreadContext& context);

private:
    void Run(int step) override;
    void Schedule(int step);

    BaseViewThreadContext& m_context;
    std::shared_ptr<TimedDelayActionInfo> m_action;
};
