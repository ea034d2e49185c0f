#pragma once

#include "platform/windows/Dialogs.h"

#include <optional>

namespace Platform {

/// A dialog of rows, each of which is a label and its controls, with buttons below them.
class FormDialog {
public:
    virtual ~FormDialog() = default;

    /// Returns the id of the button that has ended it.
    INT_PTR Run(HWND owner);

protected:
    // In pixels, from the left edge of the controls' column.
    static constexpr int kColumnWidth = 304;
    static constexpr int kGap = 8;

    FormDialog(std::wstring caption, int labelWidth);

    /// An empty label goes on with the subject of the row above.
    void AddRow(std::wstring label);
    void Add(const wchar_t* className, int id, std::wstring text, DWORD style, int x, int width);
    void AddLabel(std::wstring text, int x, int width);
    void AddEdit(int id, DWORD style, int x, int width);
    void AddRadio(int id, std::wstring text, bool isFirst, int x, int width);
    void AddList(int id);

    /// The last row. Its first button is the default.
    void AddButtons(std::initializer_list<std::pair<int, const wchar_t*>> buttons);

    HWND Handle() const { return m_dialog; }
    bool IsChecked(int id) const;
    void FillList(int id, const std::vector<std::wstring>& texts, std::size_t chosen);

    /// Nothing in an empty list.
    std::optional<std::size_t> ChoiceOf(int list) const;

    /// Leaves the user only the way back.
    void ForbidAccepting();

    /// Says what is wrong, and leads to the field. Returns false.
    bool Refuse(int field, const std::wstring& reason);

    virtual void OnInit() = 0;
    virtual void OnCommand(int /*id*/, int /*event*/) {}

    /// Takes what was entered; false keeps the dialog open.
    virtual bool Accept() = 0;

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam);
    void Command(int id, int event);

    const int m_labelWidth;
    DialogTemplate m_layout;
    int m_rowTop = 0;
    std::vector<int> m_acceptingButtons;
    bool m_mayAccept = true;
    HWND m_dialog = nullptr;
};

} // namespace Platform
