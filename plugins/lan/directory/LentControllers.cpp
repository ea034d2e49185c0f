#include "plugins/lan/directory/LentControllers.h"

namespace LumoLan {

LentControllers::~LentControllers() {
    // Held, for one may take others with it.
    const std::vector<ComPtr<TJQImplementor>> controllers(m_controllers.begin(), m_controllers.end());
    for (ComPtr<TJQImplementor> controller : controllers)
        ReleaseImplementor(controller);
}

} // namespace LumoLan
