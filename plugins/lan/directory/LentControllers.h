#pragma once

#include "plugins/lan/api/JQCommon.h"

#include <set>

namespace LumoLan {

/// Controllers that the program may keep for longer than what they stand on. They end with this object.
class LentControllers {
public:
    LentControllers() = default;
    LentControllers(const LentControllers&) = delete;
    LentControllers& operator=(const LentControllers&) = delete;
    ~LentControllers();

    template <class T, class... Arguments>
    ComPtr<T> Lend(Arguments&&... arguments) {
        auto controller = Create<T>(std::forward<Arguments>(arguments)...);
        controller->OnDestroy = [this](TJQImplementor& sender) { m_controllers.erase(&sender); };
        m_controllers.insert(controller.Get());
        return controller;
    }

private:
    std::set<TJQImplementor*> m_controllers;
};

} // namespace LumoLan
