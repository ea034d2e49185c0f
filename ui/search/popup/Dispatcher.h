#pragma once

#include "platform/drawing/Text.h"
#include "ui/search/popup/PopupCtrlEdit.h"
#include "ui/search/popup/PopupCtrlPopup.h"
#include "ui/search/popup/VeskPopupCtrl.h"

/// Ties the three windows of a VeskPopupCtrl together: it sees the messages of each before the window does.
class VeskPopupCtrl::Dispatcher {
public:
    explicit Dispatcher(VeskPopupCtrl& owner);
    ~Dispatcher();

    /// With an answer, the message is handled.
    std::optional<LRESULT> OnControlMessage(UINT message, WPARAM wParam, LPARAM lParam);

    PopupCtrlEdit& Edit() { return m_edit; }
    PopupCtrlPopup& List() { return m_list; }
    HFONT GetFont() const { return m_font; }

    IVeskPopupCtrlCallback* GetCallback() const { return m_callback; }
    void SetCallback(IVeskPopupCtrlCallback* callback) { m_callback = callback; }

    NavigationMode GetNavigationMode() const { return m_navigationMode; }
    void SetNavigationMode(NavigationMode mode);

    std::wstring GetText() const;
    std::wstring GetSelectedText() const;
    /// Without a report. The caret goes to the end unless all is selected.
    void SetTextAndSelect(const std::wstring& text, bool selectAll);

    const std::wstring& GetNote() const { return m_note; }
    void SetNote(const std::wstring& note);
    /// In the client area; empty without a note.
    RECT GetNoteRect() const;

    void ShowList();
    void HideList();

private:
    class OutsideWatch;

    std::optional<LRESULT> OnEditMessage(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> OnListMessage(UINT message, WPARAM wParam, LPARAM lParam);

    bool CreateWindows();
    void DestroyWindows();
    void Layout();
    void Enable(bool enabled);
    void Show(bool shown);
    void SetFont(const LOGFONTW& description, bool redraw);
    void OnEditChange();
    void OnWheel(WPARAM wParam, LPARAM lParam);

    void OnEditFocus(HWND previous);
    void OnEditClick();
    void OnEditBlur(HWND next);
    void OnProgramIsBack();
    std::optional<LRESULT> OnMenuMessage(UINT message, LPARAM lParam);
    std::optional<LRESULT> GetDialogCode(const MSG* message) const;

    /// False leaves the key to the edit control.
    bool OnKeyDown(WPARAM key);
    void OnUp();
    void OnDown();
    void OnPageUp();
    void OnPageDown();
    void FinishOn(int index);
    void RestoreTypedText();
    void ChooseRow(int index, bool selectText);
    bool KeepsTypedText() const { return m_navigationMode == NavigationMode::KeepTypedText; }

    void OnListMouseMove(POINT point);
    void OnListClick(POINT point);

    template <class... Parameters, class... Arguments>
    void Report(void (IVeskPopupCtrlCallback::*event)(Parameters...), Arguments... arguments) const;

    VeskPopupCtrl& m_owner;
    IVeskPopupCtrlCallback* m_callback = nullptr;
    HFONT m_font = nullptr;
    VeskPopupCtrlGrowSizeStrategy m_strategy;
    NavigationMode m_navigationMode = NavigationMode::Plain;

    bool m_suppressChange = false;
    std::wstring m_note;
    std::wstring m_notedText;
    std::optional<std::wstring> m_typedText; ///< While the field shows a row's text in its place.
    std::optional<POINT> m_lastMouse;        ///< Over the list, since that was placed.
    bool m_mouseMoved = false;
    bool m_focusedByPress = false; ///< Until that press ends.
    bool m_suspended = false;      ///< The user has gone to another program or city from here.

    PopupCtrlEdit m_edit;
    PopupCtrlPopup m_list;
    std::unique_ptr<OutsideWatch> m_outsideWatch; ///< Exactly while the list is open.
};
