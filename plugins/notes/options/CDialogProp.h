#pragma once

#include "platform/windows/ListView.h"
#include "plugins/notes/Interfaces.h"

namespace LumoNotes {

/// The plug-in's settings: the names of the categories, and what can be done with all notes. However it is closed, the
/// names are kept.
class CDialogProp {
public:
    explicit CDialogProp(IOptionsWork& optionsWork) : m_optionsWork(optionsWork) {}

    void DoModal(HWND owner);

private:
    INT_PTR HandleMessage(UINT message, WPARAM wParam, LPARAM lParam);
    INT_PTR OnCommand(int id);

    void OnInitDialog();
    void OnListClick();
    /// Whether the item gets the new name, which this may shorten.
    bool OnEndLabelEdit(LVITEMW& item);

    void OnImport();
    /// The result for the user; empty when the user has cancelled.
    std::wstring Import(const std::wstring& path);
    void OnExport();
    void OnDeleteNotes();

    void ShowNames();
    std::vector<std::wstring> GetNames() const;
    void SaveNames();
    void ShowMessage(const std::wstring& text, const wchar_t* caption, UINT icon);

    IOptionsWork& m_optionsWork;
    HWND m_dialog = nullptr;
    HWND m_list = nullptr;
};

} // namespace LumoNotes
