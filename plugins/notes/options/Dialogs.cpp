#include "plugins/notes/options/Dialogs.h"

void LumoNotes::ShowOptionsDialog(IOptionsWork&) {}
