#include "plugins/layers/document/LayerNames.h"

#include "plugins/layers/document/TUIFolder.h"

namespace LumoLayer {

static LONG lastLayerNumber = 0;

LONG NextLayerNumber() {
    return ++lastLayerNumber;
}

void KeepLayerNumber(LONG number) {
    lastLayerNumber = std::max(lastLayerNumber, number);
}

bool IsInHiddenGroup(const TUIObject& object) {
    const TUIFolder* const folder = object.FParent;
    return folder && folder->IsInGroup() && folder->Layer() && !folder->Layer()->VisibleState;
}

void AddToMap(TJQMapControl& control, bool isSaved, const std::function<HRESULT()>& add) {
    const bool isOn = control.VisibleState;
    const auto addAs = [&](LONG number) {
        control.Code = number;
        control.Tag = LayerTag(number);
        control.VisibleState = isOn;
        return SUCCEEDED(add());
    };
    bool isAdded = addAs(control.Code) || addAs(NextLayerNumber());
    while (isAdded && isSaved && control.VisibleState != isOn)
        isAdded = addAs(NextLayerNumber());
}

} // namespace LumoLayer
