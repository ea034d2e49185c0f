#include "platform/windows/Skin.h"

#include "platform/windows/Windows.h"

#include <mutex>
#include <utility>

namespace {

std::mutex coloursMutex;
ControlColours presentColours;

bool Exchange(const ControlColours& colours) {
    const std::lock_guard lock(coloursMutex);
    return std::exchange(presentColours, colours) != colours;
}

} // namespace

void SetControlColours(const ControlColours& colours) {
    if (!Exchange(colours))
        return;
    EnumWindows([](HWND window) {
        PostMessageW(window, WM_SETTINGCHANGE, 0, 0);
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
        return true;
    });
}

ControlColours GetControlColours() {
    const std::lock_guard lock(coloursMutex);
    return presentColours;
}
