#pragma once

#include <functional>

namespace Testing {

/// Asks again and again, in real time; false when five minutes have not made it true.
bool Eventually(const std::function<bool()>& condition);

} // namespace Testing
