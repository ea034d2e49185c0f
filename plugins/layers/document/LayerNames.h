#pragma once

#include "plugins/layers/api/JQMapControls.h"

// What layers and marks are called on the map. They are told apart by numbers, which count from 1 for all open cities
// together.

namespace LumoLayer {

class TUIObject;

LONG NextLayerNumber();
/// A file has this number: new ones are higher.
void KeepLayerNumber(LONG number);

inline std::wstring LayerTag(LONG number) {
    return L"LUMOLAYER" + std::to_wstring(number);
}

/// As much of a name as the map, its legend and the tree show. Those of strangers may be endless, and thousands of
/// marks can have the same.
inline std::wstring ShownName(const std::wstring& name) {
    return name.substr(0, 250);
}

/// The program refuses what has no name.
inline std::wstring LayerCaption(const std::wstring& name) {
    return name.empty() ? L" " : ShownName(name);
}

/// Whether it lies in a group that is switched off in the legend: what a reload brings must not show up there.
bool IsInHiddenGroup(const TUIObject& object);

/// Calls `add`, which puts the layer or mark on the map under the tag of its Code. It gets another number when that one
/// belongs to another layer: one that is on the map, or one that the user had switched off, which the program
/// remembers by the tag. Without `isSaved` the program's memory is the only one, and holds.
void AddToMap(TJQMapControl& control, bool isSaved, const std::function<HRESULT()>& add);

} // namespace LumoLayer
