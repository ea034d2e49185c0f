#include "platform/ribbon/CXTPControl.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/paint/Captions.h"
#include "platform/windows/Input.h"

using namespace Platform::Ribbon;

template <class Value>
void CXTPControl::ChangeLayout(Value& member, Value value) {
    if (member == value)
        return;
    member = std::move(value);
    DelayLayout();
}

void CXTPControl::Copy(const CXTPControl& source, bool) {
    m_kind = source.m_kind;
    m_id = source.m_id;
    m_tag = source.m_tag;
    m_caption = source.m_caption;
    m_shortcutText = source.m_shortcutText;
    m_tooltip = source.m_tooltip;
    m_description = source.m_description;
    m_image = source.m_image;
    m_style = source.m_style;
    m_flags = source.m_flags;
    m_checkState = source.m_checkState;
    m_enabled = source.m_enabled;
    m_visible = source.m_visible;
    m_separatorBefore = source.m_separatorBefore;
    m_rightAligned = source.m_rightAligned;
    m_closesMenus = source.m_closesMenus;
    m_width = source.m_width;
    m_height = source.m_height;
    m_cell = source.m_cell;
    m_original = source.m_original.expired() ? const_cast<CXTPControl&>(source).weak_from_this() : source.m_original;
    DelayLayout();
}

void CXTPControl::SetKind(ControlKind kind) {
    ChangeLayout(m_kind, kind);
}

void CXTPControl::SetID(UINT id) {
    ChangeLayout(m_id, id);
}

void CXTPControl::SetCaption(std::wstring_view caption) {
    const std::size_t tab = caption.find(L'\t');
    if (tab != caption.npos)
        SetShortcutText(std::wstring(caption.substr(tab + 1)));
    ChangeLayout(m_caption, std::wstring(caption.substr(0, tab)));
}

void CXTPControl::SetShortcutText(std::wstring text) {
    if (m_place == ControlPlace::Menu)
        ChangeLayout(m_shortcutText, std::move(text));
    else
        m_shortcutText = std::move(text);
}

void CXTPControl::SetStyle(ButtonStyle style) {
    ChangeLayout(m_style, style);
}

void CXTPControl::SetEnabled(bool enabled) {
    if (std::exchange(m_enabled, enabled) == enabled)
        return;
    Redraw();
    if (!enabled && IsPoppedUp())
        m_parent->ClosePopup();
}

void CXTPControl::SetCheckState(CheckState state) {
    if (std::exchange(m_checkState, state) != state)
        Redraw();
}

void CXTPControl::SetVisible(bool visible) {
    ChangeLayout(m_visible, visible);
}

void CXTPControl::SetWidth(int width) {
    ChangeLayout(m_width, width);
}

void CXTPControl::SetHeight(int height) {
    ChangeLayout(m_height, height);
}

void CXTPControl::SetSeparatorBefore(bool separator) {
    ChangeLayout(m_separatorBefore, separator);
}

void CXTPControl::SetRightAligned(bool rightAligned) {
    ChangeLayout(m_rightAligned, rightAligned);
}

void CXTPControl::SetCell(GroupCell cell) {
    ChangeLayout(m_cell, std::move(cell));
}

CXTPImagePtr CXTPControl::GetImage(int width) const {
    CXTPCommandBars* commandBars = GetCommandBars();
    return m_image || !commandBars ? m_image : commandBars->GetImageManager().GetIcon(m_id, width);
}

void CXTPControl::SetImage(CXTPImagePtr image) {
    ChangeLayout(m_image, std::move(image));
}

CXTPCommandBars* CXTPControl::GetCommandBars() const {
    return m_parent ? m_parent->GetCommandBars() : nullptr;
}

RECT CXTPControl::GetScreenRect() const {
    return m_parent ? ToScreen(m_parent->Handle(), m_rect) : RECT{};
}

bool CXTPControl::IsHot() const {
    return m_parent && m_parent->GetHot() == this;
}

bool CXTPControl::IsPressed() const {
    return IsHot() && m_parent->GetPressed() == this;
}

bool CXTPControl::IsSelected() const {
    return m_parent && m_parent->GetSelected() == this;
}

bool CXTPControl::IsPoppedUp() const {
    return m_parent && m_parent->GetPoppedUp() == this;
}

bool CXTPControl::IsFocused() const {
    return IsSelected();
}

void CXTPControl::SetFocused(bool focused) {
    if (!GetCommandBars() || focused == IsSelected())
        return;

    m_parent->SetSelected(focused ? this : nullptr);
    if (IsSelected())
        GetCommandBars()->GetTracker().SetUsingKeyboard(true);
}

void CXTPControl::Execute() {
    if (!m_enabled)
        return;

    const CXTPControlPtr alive = shared_from_this();
    CXTPCommandBars* commandBars = GetCommandBars();
    if (commandBars) {
        auto* menu = dynamic_cast<CXTPPopupBar*>(&m_parent->GetRootBar());
        if (menu && menu->TakeChoice(*this))
            return;
        if (m_closesMenus && m_parent->IsTracking())
            commandBars->GetTracker().Leave();
    }
    Guarded(commandBars, [&] { OnExecute(); });
}

void CXTPControl::Redraw() const {
    if (m_parent && !IsRectEmpty(&m_rect))
        InvalidateRect(m_parent->Handle(), &m_rect, FALSE);
}

void CXTPControl::DelayLayout() const {
    if (m_parent)
        m_parent->DelayLayout();
}

void CXTPControl::OnExecute() {
    if (m_id != 0 && GetCommandBars())
        PostMessageW(m_parent->GetSite(), WM_COMMAND, MAKEWPARAM(m_id, 0), 0);
}

void CXTPControl::OnIdleUpdate() {
    CXTPCommandBars* commandBars = GetCommandBars();
    const bool asks = commandBars && m_id != 0 && !(m_flags & xtpFlagManualUpdate);
    if (const std::optional<CommandState> state = asks ? commandBars->GetCommandState(m_id) : std::nullopt) {
        SetEnabled(state->enabled);
        SetCheckState(state->check);
        SetVisible(state->visible);
    } else if (const CXTPControlPtr original = GetOriginal()) {
        SetEnabled(original->m_enabled);
        SetCheckState(original->m_checkState);
    }
}

void CXTPControl::OnClick(std::optional<POINT>) {
    if (m_kind == ControlKind::Popup)
        m_parent->OpenPopup(*this);
    else if (m_kind != ControlKind::Label)
        Execute();
}

bool CXTPControl::OpensPopupAt(POINT point) const {
    if (!GetCommandBar())
        return false;
    const RECT arrow = m_parent->GetPaintManager().GetArrowRect(*this);
    return m_kind == ControlKind::Popup || PtInRect(&arrow, point);
}

KeyResult CXTPControl::OnHookKeyDown(UINT, LPARAM) {
    return KeyResult::NotHandled;
}

bool CXTPControl::OnHookMouseWheel(int) {
    return false;
}

bool CXTPControl::OnSetSelected(bool) {
    return true;
}

bool CXTPControl::OnSetPopup(bool open) {
    CXTPPopupBar* popup = GetCommandBar();
    if (open)
        return popup && popup->PopupFrom(*this);

    if (popup && popup->GetParentControl() == this)
        popup->Close();
    return true;
}

void CXTPControl::SetParent(CXTPCommandBar* bar) {
    if (bar == m_parent)
        return;
    if (m_parent)
        m_parent->ForgetControl(*this);
    DelayLayout();
    m_parent = bar;
    DelayLayout();
}

SIZE CXTPControl::GetSize(HDC dc) const {
    return m_parent->GetPaintManager().MeasureControl(dc, *this);
}

void CXTPControl::SetRect(const RECT& rect) {
    m_rect = rect;
}

void CXTPControl::Draw(HDC dc) const {
    m_parent->GetPaintManager().DrawControl(dc, *this);
}

std::optional<ToolTip> CXTPControl::GetToolTip() const {
    const bool isCut = GetSize(MeasuringDC()).cx > Width(m_rect);
    if (m_place == ControlPlace::Menu) {
        const std::wstring text = m_tooltip.empty() && isCut ? PlainCaption(m_caption) : m_tooltip;
        return text.empty() ? std::nullopt : std::optional(ToolTip{{}, text, nullptr, m_rect});
    }

    const std::wstring name = PlainCaption(m_tooltip.empty() ? m_caption : m_tooltip);
    const std::wstring title = name.empty() || m_shortcutText.empty() ? name : name + L" (" + m_shortcutText + L")";
    const std::wstring text = m_description == name ? std::wstring() : m_description;

    const bool titleIsShown = title == PlainCaption(m_caption) && ShowsCaption(*this) && !isCut;
    if (text.empty() && (title.empty() || titleIsShown))
        return std::nullopt;
    return text.empty() ? ToolTip{{}, title, nullptr, m_rect} : ToolTip{title, text, nullptr, m_rect};
}

void CXTPControl::OnHostedCommand(UINT) {}
