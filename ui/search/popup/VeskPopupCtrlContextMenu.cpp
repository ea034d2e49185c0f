#include "ui/search/popup/VeskPopupCtrlContextMenu.h"

#include "api/util/commands/MenuBase.h"
#include "core/text/StringResource.h"
#include "platform/windows/Clipboard.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Menus.h"
#include "ui/search/popup/PopupCtrlEdit.h"

namespace {

/// The command's string is its description, a line break and its caption.
void AddCommand(HMENU menu, UINT id, bool enabled) {
    const std::wstring texts = LoadStringResource(id);
    AppendMenuW(menu, enabled ? MF_STRING : MF_GRAYED, id, texts.substr(texts.find(L'\n') + 1).c_str());
}

} // namespace

void VeskPopupCtrlContextMenu::Show(POINT screenPoint) const {
    const bool writable = IsWindowEnabled(m_edit) && !(GetWindowLongPtrW(m_edit, GWL_STYLE) & ES_READONLY);
    // Not one of the frame's own popups: behind a modal dialog the frame hears of no click that should close them.
    const VeskUtil::UniqueMenu menu(CreatePopupMenu());
    AddCommand(menu.get(), ID_EDIT_CUT, writable && HasSelection(m_edit));
    AddCommand(menu.get(), ID_EDIT_COPY, HasSelection(m_edit));
    AddCommand(menu.get(), ID_EDIT_PASTE, writable && IsClipboardFormatAvailable(CF_UNICODETEXT));

    if (const BOOL command =
            TrackPopupMenu(menu.get(), TPM_RETURNCMD, screenPoint.x, screenPoint.y, 0, m_edit, nullptr))
        SendMessageW(m_edit, WM_COMMAND, command, 0);
}
