#include "map/ui/panels/IconButtonEmbedded.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Hotkeys.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/windows/WindowParts.h"
#include "stat/counting/UiElementsCounter.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/commands/ItemCommandButton.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

using namespace VeskCore;

namespace {

constexpr int kIconPadding = 5;

} // namespace

IconButtonEmbedded::IconButtonEmbedded(BaseViewThreadContext& context, HWND window, IEmbeddedCallback& panel,
                                       ComPtr<ICommandAction> command, bool largeIcon)
    : m_context(context), m_window(window), m_panel(panel), m_command(std::move(command)),
      m_commandId(context.GetCommandBars().AddAction(m_command.Get())),
      m_filter(context.GetMessageLoopImitation(), this) {
    const CXTPImageManager& icons = context.GetImageManager();
    m_icon = largeIcon ? icons.GetLargestIcon(m_commandId) : icons.GetSmallestIcon(m_commandId);

    if (m_command.As<IControlAppearance>() && m_command.As<IControlPlacement>())
        OfferForQuickAccess();
    if (VeskUtil::GetCommandAccelerator(m_command) != 0)
        Tell(QueryAs<IControlSet>(&context.GetAcceleratorTable()), &IControlSet::AddControl, m_command);
}

void IconButtonEmbedded::OfferForQuickAccess() {
    m_ribbonButton = MakeControl<CXTPControlButton>();
    DescribeCommand(*m_ribbonButton, m_command.Get());
    m_ribbonButton->SetID(m_commandId);
    m_context.GetMainRibbonBar().RegisterQuickAccessControl(m_ribbonButton);
}

SIZE IconButtonEmbedded::GetSize() const {
    if (!m_icon)
        return {};
    return {m_icon->GetSize().cx + 2 * kIconPadding, m_icon->GetSize().cy + 2 * kIconPadding};
}

RECT IconButtonEmbedded::GetRect() const {
    if (!m_corner)
        return {};
    return {m_corner->x, m_corner->y, m_corner->x + GetSize().cx, m_corner->y + GetSize().cy};
}

bool IconButtonEmbedded::Contains(POINT point) const {
    const RECT rect = GetRect();
    return PtInRect(&rect, point);
}

void IconButtonEmbedded::UpdateState() {
    if (!m_icon && (m_icon = m_context.GetImageManager().GetLargestIcon(m_commandId)))
        m_panel.Relayout();

    const auto state = m_command.As<ICommandState>();
    if (!state)
        return;

    const std::pair before(m_enabled, m_checked);
    VARIANT_BOOL value = VARIANT_FALSE;
    if (SUCCEEDED(state->get_Enabled(&value))) {
        m_enabled = value;
        if (SUCCEEDED(state->get_Checked(&value)))
            m_checked = value;
    }
    if (before != std::pair(m_enabled, m_checked))
        m_panel.Invalidate();
}

void IconButtonEmbedded::Draw(HDC dc) {
    if (!m_icon || !m_corner)
        return;
    const UINT state = (m_hot || m_pressed ? kFaceHighlighted : 0) | (m_hot && m_pressed ? kFacePressed : 0) |
                       (m_checked ? kFaceChecked : 0) | (m_enabled ? kFaceEnabled : 0);
    GetVeskPaintManager().DrawEmbeddedButton(dc, GetRect(), state, m_icon.get());
}

std::unique_ptr<EmbeddedToolTipInfo> IconButtonEmbedded::GetToolTip(POINT point) {
    const auto appearance = m_command.As<IControlAppearance>();
    if (!appearance || !Contains(point))
        return nullptr;

    std::wstring title = Ask(appearance, &IControlAppearance::get_Caption);
    if (const LONG accelerator = VeskUtil::GetCommandAccelerator(m_command))
        title += L" (" + HotkeyText(accelerator) + L")";
    return std::make_unique<EmbeddedToolTipInfo>(
        EmbeddedToolTipInfo{.text = Ask(appearance, &IControlAppearance::get_Description),
                            .title = std::move(title),
                            .identifier = m_commandId,
                            .rect = GetRect()});
}

BOOL IconButtonEmbedded::PreTranslateMessage(MSG* message) {
    if (!m_hot || m_pressed)
        return FALSE;
    const bool here = message->hwnd == m_window;
    if (message->message == WM_MOUSEMOVE)
        SetHot(here && Contains(PointFromLParam(message->lParam)));
    else if (message->message == WM_MOUSELEAVE && here)
        SetHot(false);
    return FALSE;
}

void IconButtonEmbedded::SetHot(bool hot) {
    if (std::exchange(m_hot, hot) != hot)
        m_panel.Invalidate();
}

bool IconButtonEmbedded::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    const POINT point = PointFromLParam(lParam);
    switch (message) {
    case WM_MOUSEMOVE: return OnMouseMove(Contains(point));
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: m_isSecondClick = message == WM_LBUTTONDBLCLK; return OnLButtonDown(Contains(point));
    case WM_LBUTTONUP: return OnLButtonUp(Contains(point));
    case WM_CAPTURECHANGED: return OnCaptureChanged();
    case WM_RBUTTONUP: return OnRButtonUp(point);
    case WM_GETPARTS: TellPart(lParam); return false;
    default: return false;
    }
}

bool IconButtonEmbedded::OnMouseMove(bool inside) {
    if (!m_enabled || (!inside && !m_hot))
        return false;
    SetHot(inside);
    return true;
}

bool IconButtonEmbedded::OnLButtonDown(bool inside) {
    if (!inside || !m_enabled || m_pressed)
        return false;
    m_panel.SetCapture(*this, true);
    m_pressed = true;
    m_panel.Invalidate();
    return true;
}

bool IconButtonEmbedded::OnLButtonUp(bool inside) {
    if (!m_pressed)
        return false;
    m_releasedInside = inside;
    m_panel.SetCapture(*this, false);
    return true;
}

// The command runs only now, so that it finds the mouse free.
bool IconButtonEmbedded::OnCaptureChanged() {
    if (!std::exchange(m_pressed, false))
        return false;
    m_panel.Invalidate();
    // The second half of a double click switches nothing back.
    if (std::exchange(m_releasedInside, false) && !(m_isSecondClick && HasSwitched())) {
        m_context.GetUiElementsCounter().CountCommand(m_command.Get());
        m_wasChecked = m_checked;
        Tell(m_command, &ICommandAction::OnCommand);
    }
    return true;
}

bool IconButtonEmbedded::HasSwitched() {
    UpdateState();
    return m_checked != m_wasChecked;
}

bool IconButtonEmbedded::OnRButtonUp(POINT point) {
    if (!Contains(point))
        return false;
    if (m_ribbonButton && !m_pressed && ClientToScreen(m_window, &point))
        m_context.GetMainRibbonBar().OnControlContextMenu(*m_ribbonButton, point);
    return true;
}

void IconButtonEmbedded::TellPart(LPARAM parts) const {
    PartsOf(parts).push_back({.rect = GetRect(),
                              .tag = m_context.GetCommandBars().GetActionTag(m_commandId),
                              .id = m_commandId,
                              .enabled = m_enabled,
                              .checked = m_checked});
}
