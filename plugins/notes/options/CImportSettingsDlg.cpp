#include "plugins/notes/options/CImportSettingsDlg.h"

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"

namespace LumoNotes {
namespace {

constexpr int kIcon = 218;

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Импорт заметок",
        .width = 228,
        .height = 59,
        .items = {{WC_BUTTON, L"Заменить", CImportSettingsDlg::kReplace, WS_TABSTOP, 26, 36, 50, 16},
                  {WC_BUTTON, L"Оставить", CImportSettingsDlg::kKeep, WS_TABSTOP, 86, 36, 50, 16},
                  {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 146, 36, 50, 16},
                  {WC_STATIC, L"#32516", kIcon, SS_ICON, 4, 8, 21, 20},
                  {WC_STATIC, L"У некоторых организаций в справочнике уже есть", 0, 0, 31, 4, 193, 9},
                  {WC_STATIC, L"заметки.", 0, 0, 31, 13, 193, 9},
                  {WC_STATIC, L"Заменить эти заметки новыми или оставить?", 0, 0, 31, 25, 193, 9}}};
    return layout;
}

} // namespace

INT_PTR CImportSettingsDlg::DoModal(HWND owner) {
    return DialogBoxIndirectW(Layout(), owner, [](HWND dialog, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
        const int id = LOWORD(wParam);
        if (message == WM_COMMAND && (id == kReplace || id == kKeep || id == IDCANCEL))
            return EndDialog(dialog, id);
        return message == WM_INITDIALOG;
    });
}

} // namespace LumoNotes
