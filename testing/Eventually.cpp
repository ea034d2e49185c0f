#include "testing/Eventually.h"

#include <chrono>
#include <thread>

using namespace std::chrono_literals;

namespace Testing {

bool Eventually(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + 5min;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(5ms);
    }
    return true;
}

} // namespace Testing
