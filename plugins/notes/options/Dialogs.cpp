#include "plugins/notes/options/Dialogs.h"

#include "platform/windows/Input.h"
#include "plugins/notes/options/CDialogProp.h"

void LumoNotes::ShowOptionsDialog(IOptionsWork& work) {
    CDialogProp(work).DoModal(GetActiveWindow());
}
