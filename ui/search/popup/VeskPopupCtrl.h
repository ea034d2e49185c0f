#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/search/popup/IPopupCtrlItem.h"

class IVeskPopupCtrlCallback;

enum class NavigationMode {
    Plain = 1,
    /// The list opens with its first row highlighted, and Up from that row brings the typed text back.
    KeepTypedText = 2
};

/// A field of one line with a drop-down list that never takes the focus. It knows nothing of searching: its owner
/// hears of the user through the listener, fills the list and shows it. Create it as a child, with
/// WindowObject::Create. An index that is out of range is ignored.
class VeskPopupCtrl : public WindowObject {
public:
    class Dispatcher;

    struct Windows {
        HWND control = nullptr;
        HWND edit = nullptr;
        HWND list = nullptr;
    };

    VeskPopupCtrl();
    /// The listener hears nothing of the end.
    ~VeskPopupCtrl() override;

    /// Not owned; may be null.
    void SetPopupListener(IVeskPopupCtrlCallback* listener);
    IVeskPopupCtrlCallback* GetPopupListener() const;

    void SetNavigationMode(NavigationMode mode);
    NavigationMode GetNavigationMode() const;

    /// The height that suits the field's font.
    int GetRowHeight() const;

    void SetBackgroundColor(COLORREF colour);
    COLORREF GetBackgroundColor() const { return m_background; }

    /// Further style bits of the edit window; before Create.
    void SetEditStyle(DWORD style);

    // The text. Before Create there is none, and it cannot be set. WM_SETTEXT does not change it.

    std::wstring GetText() const;
    /// The listener hears of it, as if the user had typed it.
    void SetText(const std::wstring& text);
    /// The listener hears nothing.
    void SetTextAndSelect(const std::wstring& text);
    void MoveCaretToEnd();

    /// Shown in grey while the field is empty and has no focus.
    void SetHint(const std::wstring& hint);
    const std::wstring& GetHint() const;

    /// Says at the field's end what is wrong with the text that it holds now, and goes with that text.
    void SetNote(const std::wstring& note);
    const std::wstring& GetNote() const;

    // The list

    /// Returns the row's index.
    int AddItem(PopupCtrlItemPtr item);
    void ClearItems();
    int GetItemCount() const;
    /// Null when there is no such row.
    PopupCtrlItemPtr GetItem(int index) const;

    /// Makes a row current, without touching the text or telling the listener.
    void SelectItem(int index);
    void ClearSelection();
    /// -1 when no row is current.
    int GetSelectedIndex() const;
    /// What goes with the selection: the current row's text, or without one what the user has typed.
    std::wstring GetSelectedText() const;

    /// An empty list is not shown. Showing it again fits it to its new rows.
    void ShowPopup(bool show);
    bool IsPopupVisible() const;

    bool IsEditFocused() const;
    Windows GetWindows() const;

protected:
    /// A derived class passes on to it what it does not handle.
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT ProcessControlMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnEraseBackground(HDC dc) const;
    void PaintNote() const;

    COLORREF m_background;
    std::unique_ptr<Dispatcher> m_dispatcher;
};
