#pragma once

#include "platform/windows/WindowObject.h"

// Commands that the edit window of a suggestion field takes by WM_COMMAND. They are also the numbers of their strings.
constexpr UINT ID_EDIT_CLEAR = 57632;
constexpr UINT ID_EDIT_CLEAR_ALL = 57633;
constexpr UINT ID_EDIT_COPY = 57634;
constexpr UINT ID_EDIT_CUT = 57635;
constexpr UINT ID_EDIT_PASTE = 57637;
constexpr UINT ID_EDIT_SELECT_ALL = 57642;
constexpr UINT ID_EDIT_UNDO = 57643;
constexpr UINT ID_EDIT_REDO = 57644;

/// Whether any text of the edit control is selected.
bool HasSelection(HWND edit);

/// The edit window of a suggestion field. Only SetText and the user change its text.
class PopupCtrlEdit final : public WindowObject {
public:
    /// Sees each message first; with an answer, the edit control does not.
    using Filter = std::function<std::optional<LRESULT>(UINT message, WPARAM wParam, LPARAM lParam)>;

    explicit PopupCtrlEdit(Filter filter) : m_filter(std::move(filter)) {}

    void SetExtraStyle(DWORD style) { m_extraStyle = style; }
    bool Create(HWND parent);

    /// The parent gets one EN_CHANGE, even for the same text.
    void SetText(const std::wstring& text);
    void SelectAll() const;
    void MoveCaretToEnd() const;

    void SetHint(std::wstring hint);
    const std::wstring& GetHint() const { return m_hint; }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(UINT command) const;

    Filter m_filter;
    DWORD m_extraStyle = 0;
    std::wstring m_hint;
    bool m_programmaticText = false;
};
