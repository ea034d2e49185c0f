#include "plugins/notes/options/CDialogProp.h"

#include "api/util/ApiCall.h"
#include "platform/text/CodePages.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WaitCursor.h"
#include "plugins/notes/controls/Resources.h"
#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/CollectionElement.h"
#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/options/CImportSettingsDlg.h"
#include "strings/NotesText.h"

#include <climits>

namespace LumoNotes {
namespace {

constexpr int kList = 208;
constexpr int kImport = 209;
constexpr int kExport = 210;
constexpr int kDelete = 211;
constexpr std::size_t kLongestName = 128;

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Настройки модуля заметок",
        .width = 235,
        .height = 127,
        .items = {{WC_BUTTON, L"Закрыть", IDCANCEL, WS_TABSTOP | BS_DEFPUSHBUTTON, 161, 104, 67, 16},
                  {WC_BUTTON, L"Названия категорий", 0, BS_GROUPBOX, 7, 7, 148, 112},
                  {WC_LISTVIEW, L"", kList, WS_TABSTOP | WS_BORDER | LVS_EDITLABELS, 12, 17, 138, 97},
                  {WC_BUTTON, L"Импорт заметок", kImport, WS_TABSTOP, 161, 7, 67, 16},
                  {WC_BUTTON, L"Экспорт заметок", kExport, WS_TABSTOP, 161, 24, 67, 16},
                  {WC_BUTTON, L"Удалить заметки", kDelete, WS_TABSTOP, 161, 41, 67, 16}},
        .helpPage = kHelpPage};
    return layout;
}

template <class Work>
auto Wait(Work work) {
    const WaitCursor cursor;
    return work();
}

/// Empty when the user cancels.
std::wstring ChooseFile(BOOL (*ask)(OPENFILENAMEW*), DWORD flags) {
    wchar_t path[PATH_MAX] = L"";
    OPENFILENAMEW dialog{GetActiveWindow(), L"XML Files\0*.xml\0", path, std::size(path), flags, L"xml"};
    return ask(&dialog) ? path : L"";
}

/// Only inside a catch block.
std::wstring TextOfCurrentException() {
    try {
        throw;
    } catch (const tstd::uexception& error) {
        return error.Text();
    } catch (...) {
        return L"Неизвестная ошибка";
    }
}

} // namespace

void CDialogProp::DoModal(HWND owner) {
    DialogBoxIndirectW(Layout(), owner, [this](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        m_dialog = dialog;
        INT_PTR result = 0;
        // An error leaves the dialog as it is.
        ApiCall([&] { result = HandleMessage(message, wParam, lParam); });
        return result;
    });
}

INT_PTR CDialogProp::HandleMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG)
        return OnInitDialog(), TRUE;
    // Also the end of the session closes it.
    if (message == WM_DESTROY)
        return SaveNames(), 0;
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
        return OnCommand(LOWORD(wParam));
    if (message != WM_NOTIFY || wParam != kList)
        return 0;

    const auto notice = reinterpret_cast<NMHDR*>(lParam);
    if (notice->code == NM_CLICK)
        OnListClick();
    return notice->code == LVN_ENDLABELEDITW && OnEndLabelEdit(reinterpret_cast<NMLVDISPINFOW*>(lParam)->item);
}

INT_PTR CDialogProp::OnCommand(int id) {
    switch (id) {
    case IDOK:
    case IDCANCEL: return EndDialog(m_dialog, id);
    case kImport: return OnImport(), TRUE;
    case kExport: return OnExport(), TRUE;
    case kDelete: return OnDeleteNotes(), TRUE;
    }
    return 0;
}

void CDialogProp::OnInitDialog() {
    m_list = GetDlgItem(m_dialog, kList);
    const ISearchAndImageManager& categories = m_optionsWork.GetCategories();
    SendMessageW(m_list, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(categories.GetImageList()));
    for (int category = 0; category < categories.Count(); ++category) {
        const LVITEMW item{.mask = LVIF_IMAGE, .iItem = category, .iImage = category};
        SendMessageW(m_list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    }
    ShowNames();
}

void CDialogProp::ShowNames() {
    const ISearchAndImageManager& categories = m_optionsWork.GetCategories();
    for (int category = 0; category < categories.Count(); ++category) {
        const LVITEMW item{.mask = LVIF_TEXT, .iItem = category, .text = categories.Name(category)};
        SendMessageW(m_list, LVM_SETITEM, 0, reinterpret_cast<LPARAM>(&item));
    }
}

std::vector<std::wstring> CDialogProp::GetNames() const {
    std::vector<std::wstring> names;
    for (int category = 0; category < m_optionsWork.GetCategories().Count(); ++category) {
        LVITEMW item{.iItem = category};
        SendMessageW(m_list, LVM_GETITEM, 0, reinterpret_cast<LPARAM>(&item));
        names.push_back(item.text);
    }
    return names;
}

void CDialogProp::SaveNames() {
    // A label that is still being edited takes its new name.
    SetFocus(m_list);
    m_optionsWork.SetCategoryNames(GetNames());
}

void CDialogProp::OnListClick() {
    LVHITTESTINFO hit{};
    GetCursorPos(&hit.pt);
    ScreenToClient(m_list, &hit.pt);
    const auto row = SendMessageW(m_list, LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    if (!(hit.flags & LVHT_ONITEM))
        return;
    SetFocus(m_list);
    SendMessageW(m_list, LVM_EDITLABELW, row, 0);
}

bool CDialogProp::OnEndLabelEdit(LVITEMW& item) {
    if (!(item.mask & LVIF_TEXT))
        return false;
    item.text = item.text.substr(0, kLongestName);
    if (!item.text.empty() && Platform::IsHighSurrogate(item.text.back()))
        item.text.pop_back();
    if (IsBlank(item.text))
        return false;
    std::vector<std::wstring> names = GetNames();
    names.at(item.iItem) = item.text;
    m_optionsWork.SetCategoryNames(names);
    return true;
}

void CDialogProp::OnImport() {
    const std::wstring path = ChooseFile(GetOpenFileNameW, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST);
    if (path.empty())
        return;
    std::wstring result, error;
    try {
        result = Import(path);
    } catch (...) {
        error = TextOfCurrentException();
    }
    if (!error.empty())
        ShowMessage(error, L"Ошибка импорта заметок", MB_ICONWARNING);
    else if (!result.empty())
        ShowMessage(result, L"Импорт заметок", MB_ICONINFORMATION);
}

std::wstring CDialogProp::Import(const std::wstring& path) {
    bool replace = false;
    if (!Wait([&] { return m_optionsWork.HasNoConflicts(m_optionsWork.ReadNotesFile(path)); })) {
        const INT_PTR answer = CImportSettingsDlg().DoModal(m_dialog);
        replace = answer == CImportSettingsDlg::kReplace;
        if (!replace && answer != CImportSettingsDlg::kKeep)
            return {};
    }

    return Wait([&] {
        // The file's names win over those that have been typed, and closing must not put these back.
        SaveNames();
        const int count = replace ? m_optionsWork.ImportNotesReplacing(path) : m_optionsWork.ImportNotesKeeping(path);
        ShowNames();
        return (replace ? L"Импортировано " : L"Добавлено ") + NotesCountText(count);
    });
}

void CDialogProp::OnExport() {
    const std::wstring path = ChooseFile(GetSaveFileNameW, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT);
    if (path.empty())
        return;
    try {
        const int count = Wait([&] {
            SaveNames();
            return m_optionsWork.ExportNotes(path);
        });
        ShowMessage(L"Экспортировано " + NotesCountText(count), L"Экспорт заметок", MB_ICONINFORMATION);
    } catch (...) {
        ShowMessage(TextOfCurrentException(), L"Ошибка экспорта заметок", MB_ICONWARNING);
    }
}

void CDialogProp::OnDeleteNotes() {
    std::wstring question = LoadResourceString(NotesText::kAskDelete);
    ReplaceAllText(question, L"{base_city_name}", m_optionsWork.GetCityName());
    const std::wstring caption = LoadResourceString(NotesText::kDeleteTitle);
    if (MessageBoxW(m_dialog, question.c_str(), caption.c_str(), MB_YESNO | MB_ICONQUESTION) == IDYES)
        m_optionsWork.DeleteAllNotes();
}

void CDialogProp::ShowMessage(const std::wstring& text, const wchar_t* caption, UINT icon) {
    MessageBoxW(m_dialog, text.c_str(), caption, MB_OK | icon);
}

} // namespace LumoNotes
