#pragma once

#include "platform/Types.h"

#include <string>

// What layers and marks are called on the map. They are told apart by numbers, which count from 1 for all open cities
// together.

namespace LumoLayer {

LONG NextLayerNumber();
/// A file has this number: new ones are higher.
void KeepLayerNumber(LONG number);

inline std::wstring LayerTag(LONG number) {
    return L"LUMOLAYER" + std::to_wstring(number);
}

/// The program refuses what has no name.
inline std::wstring LayerCaption(const std::wstring& name) {
    return name.empty() ? L" " : name;
}

} // namespace LumoLayer
