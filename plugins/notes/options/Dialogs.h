#pragma once

#include "plugins/notes/Interfaces.h"

namespace LumoNotes {

/// Renames the categories, and imports, exports and deletes the notes. Over the active window, until it is closed.
void ShowOptionsDialog(IOptionsWork& work);

} // namespace LumoNotes
