#pragma once

#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"

namespace Platform {

/// A field with a button at its right that drops a popup down, and perhaps with an edit control in it. A click, F4 or
/// Alt+Down opens the popup; Escape, a click beside it or losing the focus closes it. The focus stays in the field.
class DropField : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    /// Calls Open.
    virtual void Drop() = 0;
    virtual void OnClosed() {}

    /// Tab leaves the field with its popup open: what is selected there counts as chosen.
    virtual void TakeOffer() {}

    /// A key that was pressed in the field or its edit control; true when it was used.
    virtual bool OnKey(WPARAM key) = 0;

    /// Nothing leaves the message to the popup's own procedure.
    virtual std::optional<LRESULT> OnPopupMessage(UINT, WPARAM, LPARAM) { return std::nullopt; }

    /// What a popup that is a standard control tells its parent.
    virtual std::optional<LRESULT> OnPopupNotice(UINT, WPARAM, LPARAM) { return std::nullopt; }

    /// The user has changed the edit control's text.
    virtual void OnEdited() {}
    virtual void OnFocusChanged(bool) {}

    /// A click outside the button; it drops the popup down too.
    virtual void OnPressInField(POINT) { Drop(); }

    /// Without a class the popup is a plain window.
    void CreatePopup(const std::wstring& baseClass = {}, DWORD style = 0);
    HWND PopupWindow() const { return m_popup.Handle(); }
    bool IsDropped() const { return m_dropped; }

    /// The size is that of the popup's client area.
    void Open(SIZE size, bool alignRight = false);
    void Close();

    /// It stands in the field, so far from its left edge.
    void CreateEditor(int left);
    HWND EditorWindow() const { return m_editor.Handle(); }
    void SetEditorText(const std::wstring& text);

    RECT ButtonRect() const;

    /// Where the field's text stands.
    RECT ContentRect() const;

    /// With the button's arrow, if there is a popup.
    void PaintEmptyField(HDC dc) const;

private:
    class Popup final : public WindowObject {
    public:
        explicit Popup(DropField& field) : m_field(field) {}

    private:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
        std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;

        DropField& m_field;
    };

    class Editor final : public WindowObject {
    public:
        explicit Editor(DropField& field) : m_field(field) {}

    private:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

        DropField& m_field;
    };

    LRESULT ExtraDialogCode(WPARAM key) const;
    bool HandleKey(UINT message, WPARAM key);
    void LeaveByTab();
    void OnPress(POINT point);
    void OnEditorEvent(int event);
    void NoteFocus();
    void PlaceEditor() const;

    Popup m_popup{*this};
    Editor m_editor{*this};
    int m_editorLeft = 0;
    bool m_dropped = false;
    bool m_focused = false;
    bool m_settingText = false;
};

} // namespace Platform
