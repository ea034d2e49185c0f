#pragma once

#include "platform/Rect.h"
#include "platform/ribbon/CXTPToolTipContext.h"

class CXTPCommandBar;
class CXTPCommandBars;
class CXTPControl;
class CXTPPopupBar;

using CXTPControlPtr = std::shared_ptr<CXTPControl>;

constexpr UINT xtpFlagSkipFocus = 2;    ///< the keyboard passes the control by
constexpr UINT xtpFlagManualUpdate = 8; ///< idle updates do not ask for the state of its command

/// Automatic is icon and caption, but on a tool bar the icon alone when there is one. A control without an icon always
/// shows its caption. Menus ignore the style, and only a ribbon group puts a caption below.
enum class ButtonStyle { Automatic, Caption, Icon, IconAndCaption, IconAndCaptionBelow };

enum class CheckState { Unchecked, Checked, Mixed };

/// How a control is drawn and what a click on it does.
enum class ControlKind { Button, Popup, SplitButton, Label, CheckBox, RadioButton, Field, ComboBox };

/// What a control stands in.
enum class ControlPlace { Menu, Group, ToolBar, QuickAccess };

enum class KeyResult {
    NotHandled, ///< the command bar decides
    Handled,
    ToWindow ///< the window with the focus gets the key
};

/// Where a control stands in a ribbon group. Neighbours in the group's order with the same column and the same row that
/// is not empty stand side by side. Rows stack downwards, three to a stack; a new column begins a new stack. A control
/// that is large, or takes the full height, stands alone.
struct GroupCell {
    std::wstring column;
    std::wstring row;
    std::wstring outerCaption; ///< drawn left of the control; the controls of a stack begin behind its widest caption
    bool fullHeight = false;
    int heightInRows = 0; ///< 0 is one row
    int minWidth = 0;
    int maxWidth = 0; ///< 0 is no limit

    bool operator==(const GroupCell&) const = default;
};

/// An item of a command bar, without a window of its own. Make one with MakeControl. Setters repaint, or lay the bar
/// out again, only when they change something. All of the toolkit is for the thread of its windows.
class CXTPControl : public std::enable_shared_from_this<CXTPControl> {
public:
    explicit CXTPControl(ControlKind kind = ControlKind::Label) : m_kind(kind) {}
    virtual ~CXTPControl() = default;
    CXTPControl(const CXTPControl&) = delete;
    CXTPControl& operator=(const CXTPControl&) = delete;

    /// A control of the same class, filled by Copy. Every class overrides it, with CloneAs.
    virtual CXTPControlPtr Clone(bool recursive = false) const { return CloneAs<CXTPControl>(recursive); }

    /// Takes all but the place on a bar. A drop-down is shared, unless the copy is recursive.
    virtual void Copy(const CXTPControl& source, bool recursive);

    /// The control from which this one was copied, however indirectly; null for an original and when that is gone.
    CXTPControlPtr GetOriginal() const { return m_original.lock(); }

    /// The last owner has let go. The control is still whole, and is deleted next.
    virtual void OnFinalRelease() {}

    ControlKind GetKind() const { return m_kind; }

    UINT GetID() const { return m_id; }
    void SetID(UINT id);

    /// A name for programs, never shown.
    const std::wstring& GetTag() const { return m_tag; }
    void SetTag(std::wstring tag) { m_tag = std::move(tag); }

    /// "&" marks the mnemonic, "&&" is one "&". What follows a tab becomes the shortcut text.
    const std::wstring& GetCaption() const { return m_caption; }
    void SetCaption(std::wstring_view caption);

    /// Shown at the right of a menu item, and in the title of a tooltip.
    const std::wstring& GetShortcutText() const { return m_shortcutText; }
    void SetShortcutText(std::wstring text);

    /// The title of the tooltip; the caption when empty. In a menu it is the whole tooltip.
    void SetTooltip(std::wstring text) { m_tooltip = std::move(text); }

    /// The body of the tooltip.
    const std::wstring& GetDescription() const { return m_description; }
    void SetDescription(std::wstring text) { m_description = std::move(text); }

    ButtonStyle GetStyle() const { return m_style; }
    void SetStyle(ButtonStyle style);

    UINT GetFlags() const { return m_flags; }
    void SetFlags(UINT flags) { m_flags = flags; }

    bool IsEnabled() const { return m_enabled; }
    virtual void SetEnabled(bool enabled);

    bool IsChecked() const { return m_checkState == CheckState::Checked; }
    void SetChecked(bool checked) { SetCheckState(checked ? CheckState::Checked : CheckState::Unchecked); }
    CheckState GetCheckState() const { return m_checkState; }
    void SetCheckState(CheckState state);

    bool IsVisible() const { return m_visible; }
    void SetVisible(bool visible);

    /// 0 leaves it to the content.
    int GetWidth() const { return m_width; }
    void SetWidth(int width);
    int GetHeight() const { return m_height; }
    void SetHeight(int height);

    /// In a menu or on a tool bar, a line parts the control from the one before it.
    bool HasSeparatorBefore() const { return m_separatorBefore; }
    void SetSeparatorBefore(bool separator);

    /// On a tool bar, this control and those after it keep to the right.
    bool IsRightAligned() const { return m_rightAligned; }
    void SetRightAligned(bool rightAligned);

    /// Whether executing the control closes the menus and popups that it stands in. True at first.
    void SetClosesMenus(bool closes) { m_closesMenus = closes; }

    const GroupCell& GetCell() const { return m_cell; }
    void SetCell(GroupCell cell);

    /// The control's own image, or else the icon of its id that suits the width. Null when there is neither.
    virtual CXTPImagePtr GetImage(int width) const;
    void SetImage(CXTPImagePtr image);

    /// Null while the control is on no bar.
    CXTPCommandBar* GetParent() const { return m_parent; }
    CXTPCommandBars* GetCommandBars() const;
    ControlPlace GetPlace() const { return m_place; }

    /// In the bar's client area, as of its last layout; empty while the control is not shown.
    const RECT& GetRect() const { return m_rect; }
    RECT GetScreenRect() const;

    bool IsHot() const;
    bool IsPressed() const;

    /// It is the one on its bar that the keyboard has reached, or in a menu the pointer.
    bool IsSelected() const;

    /// Its drop-down is open.
    bool IsPoppedUp() const;

    /// Keys come to this control. Taking the focus away ends the use of the keyboard on its bar.
    virtual bool IsFocused() const;
    virtual void SetFocused(bool focused);

    /// The drop-down or sub-menu, if any.
    virtual CXTPPopupBar* GetCommandBar() const { return nullptr; }

    /// As the user would: closes the menus, then calls OnExecute. Nothing happens to a disabled control. An exception
    /// goes to CXTPCommandBars::OnCommandFailed.
    void Execute();

    void Redraw() const;
    void DelayLayout() const;

    // What the bar calls, and derived classes override.

    /// Posts WM_COMMAND with the id to the site window.
    virtual void OnExecute();

    /// Follows CXTPCommandBars::GetCommandState. With xtpFlagManualUpdate, or without a state, a copy follows its
    /// original.
    virtual void OnIdleUpdate();

    /// A click, or with no point Enter, Space or the mnemonic. Executes, unless the kind says otherwise.
    virtual void OnClick(std::optional<POINT> point);

    /// Whether the drop-down opens for a press of the left button at this point of the bar.
    virtual bool OpensPopupAt(POINT point) const;

    /// Each key that goes down while IsFocused.
    virtual KeyResult OnHookKeyDown(UINT key, LPARAM keyData);

    /// A turn of the wheel while IsFocused; true when it was used.
    virtual bool OnHookMouseWheel(int delta);

    /// The bar's selection has come or gone. False refuses it.
    virtual bool OnSetSelected(bool selected);

    /// Opens or closes the drop-down; false when it did not open. Ask for it with CXTPCommandBar::OpenPopup.
    virtual bool OnSetPopup(bool open);

    /// The control has been put on a bar, or with null taken off.
    virtual void SetParent(CXTPCommandBar* bar);

    /// The control has been taken out of its collection.
    virtual void OnRemoved() {}

    /// It stands for no command, but is a tab or a button of the toolkit's own. It has no context menu.
    virtual bool IsPartOfBar() const { return false; }

    /// The size that the content needs; a width or height that was set goes before it.
    virtual SIZE GetSize(HDC dc) const;

    /// An empty one hides the control.
    virtual void SetRect(const RECT& rect);
    virtual void Draw(HDC dc) const;
    virtual std::optional<ToolTip> GetToolTip() const;

    /// The child window of the bar that belongs to this control, if any.
    virtual HWND GetHostedWindow() const { return nullptr; }

    /// WM_COMMAND that the hosted window has sent to the bar.
    virtual void OnHostedCommand(UINT code);

protected:
    template <class Control>
    CXTPControlPtr CloneAs(bool recursive) const;

    void SetKind(ControlKind kind);

private:
    friend class CXTPControls;

    template <class Value>
    void ChangeLayout(Value& member, Value value);

    ControlKind m_kind;
    UINT m_id = 0;
    std::wstring m_tag;
    std::wstring m_caption;
    std::wstring m_shortcutText;
    std::wstring m_tooltip;
    std::wstring m_description;
    CXTPImagePtr m_image;
    ButtonStyle m_style = ButtonStyle::Automatic;
    UINT m_flags = 0;
    CheckState m_checkState = CheckState::Unchecked;
    bool m_enabled = true;
    bool m_visible = true;
    bool m_separatorBefore = false;
    bool m_rightAligned = false;
    bool m_closesMenus = true;
    bool m_isUpdating = false;
    int m_width = 0;
    int m_height = 0;
    GroupCell m_cell;
    std::weak_ptr<CXTPControl> m_original;

    CXTPCommandBar* m_parent = nullptr;
    ControlPlace m_place = ControlPlace::Menu;
    RECT m_rect{};
};

/// The way to make a control: its OnFinalRelease is called before it is deleted.
template <class Control, class... Arguments>
std::shared_ptr<Control> MakeControl(Arguments&&... arguments) {
    return std::shared_ptr<Control>(new Control(std::forward<Arguments>(arguments)...), [](Control* control) {
        static_cast<CXTPControl*>(control)->OnFinalRelease();
        delete control;
    });
}

template <class Control>
CXTPControlPtr CXTPControl::CloneAs(bool recursive) const {
    const CXTPControlPtr clone = MakeControl<Control>();
    clone->Copy(*this, recursive);
    return clone;
}
