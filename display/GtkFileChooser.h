#pragma once

#include "platform/windows/display/Display.h"

#include <gtk/gtk.h>

namespace Platform {

/// On the display thread. Returns at once; the receiver is called when the user has answered. The parent may be null.
void ShowFileChooser(const FileQuestion& question, GtkWindow* parent, Display::TextReceiver receiver);

} // namespace Platform
