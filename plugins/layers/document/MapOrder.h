#pragma once

#include "plugins/layers/document/TUIObject.h"

#include <vector>

namespace LumoLayer {

/// The handles of objects that come to the map: shapes apart from what the map has to be drawn anew for, which takes
/// long once there are many shapes.
struct TMapOrder {
    std::vector<ULONG> others;
    std::vector<ULONG> shapes;

    /// With all that is in it.
    void Add(const TUIObject& object);
};

} // namespace LumoLayer
