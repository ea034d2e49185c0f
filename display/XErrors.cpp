#include "display/X11.h"

#include <array>
#include <climits>
#include <gdk/gdkx.h>
#include <set>

#include <X11/Xlibint.h> // its macros would spoil other headers

namespace Platform {
namespace {

/// Runs before GDK's handler, which says nothing of what it traps. Once the window manager has gone, one comes with
/// each picture.
Bool LogNewError(::Display*, XErrorEvent* error, xError*) {
    static auto& known = *new std::set<std::array<int, 3>>; // errors still come while the process ends
    if (known.insert({error->error_code, error->request_code, error->minor_code}).second)
        g_warning("X error %d at request %d.%d for 0x%lx", error->error_code, error->request_code, error->minor_code,
                  error->resourceid);
    return True;
}

} // namespace

void SurviveErrors() {
    for (int code = 1; code <= UCHAR_MAX; ++code)
        XESetWireToError(gdk_x11_get_default_xdisplay(), code, LogNewError);
    gdk_x11_display_error_trap_push(gdk_display_get_default());
}

} // namespace Platform
