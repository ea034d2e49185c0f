#include "app/shell/Switches.h"

#include "app/shell/VeskApp.h"

#include <atomic>

namespace {

std::atomic<bool> noSkin, forceFeedback, separateMode;

} // namespace

void SetNoSkinSwitch() {
    if (!VeskApp::Instance().IsSkinApplied())
        noSkin = true;
}

bool GetNoSkinSwitch() {
    return noSkin;
}

void SetForceFeedbackSwitch() {
    forceFeedback = true;
}

bool IsForceFeedbackSwitch() {
    return forceFeedback;
}

void SetSeparateMode() {
    separateMode = true;
}

bool IsSeparateMode() {
    return separateMode;
}
