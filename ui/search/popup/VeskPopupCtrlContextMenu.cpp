#include "ui/search/popup/VeskPopupCtrlContextMenu.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/windows/ClipboardText.h"
#include "platform/windows/EditControl.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/search/popup/PopupCtrlEdit.h"

namespace {

/// The command's string is its description, a line break and its caption.
void AddCommand(CXTPPopupBar& menu, UINT id, bool enabled) {
    const std::wstring texts = LoadStringResource(id);
    const std::size_t lineBreak = texts.find(L'\n');

    CXTPControl& item = menu.GetControls().AddButton(id, texts.substr(lineBreak + 1));
    item.SetDescription(texts.substr(0, lineBreak));
    item.SetFlags(xtpFlagManualUpdate);
    item.SetEnabled(enabled);
}

} // namespace

void VeskPopupCtrlContextMenu::Show(POINT screenPoint) const {
    if (!m_context.GetFrame())
        return;

    const bool writable = IsWindowEnabled(m_edit) && !(GetWindowLongPtrW(m_edit, GWL_STYLE) & ES_READONLY);
    const auto menu = std::make_shared<CXTPPopupBar>(&m_context.GetCommandBars());
    AddCommand(*menu, ID_EDIT_CUT, writable && HasSelection(m_edit));
    AddCommand(*menu, ID_EDIT_COPY, HasSelection(m_edit));
    AddCommand(*menu, ID_EDIT_PASTE, writable && !ReadClipboardText(m_edit).empty());

    if (const UINT command = menu->TrackPopupMenu(screenPoint.x, screenPoint.y))
        SendMessageW(m_edit, WM_COMMAND, command, 0);
}
