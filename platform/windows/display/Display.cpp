#include "platform/windows/display/Display.h"

#include "platform/drawing/Internal.h"

namespace Platform {

Display& TheDisplay() {
    static Display* const display = [] {
        Display* const real = OpenGtkDisplay();
        Display* const chosen = real ? real : new Display;
        SetScreenSize(chosen->ScreenSize());
        return chosen;
    }();
    return *display;
}

} // namespace Platform
