#include "app/view/ReleaseLater.h"

#include <utility>
#include <vector>

/// Never destroyed: some destructors need services that end before it would.
static std::vector<std::shared_ptr<void>>& released = *new std::vector<std::shared_ptr<void>>;

void ReleaseLater(std::shared_ptr<void> object) {
    released.push_back(std::move(object));
}

void DropReleased() {
    // A destructor may hand in more.
    while (!released.empty())
        std::exchange(released, {}).clear();
}
