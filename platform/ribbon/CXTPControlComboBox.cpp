#include "platform/ribbon/CXTPControlComboBox.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/controls/Look.h"

using namespace Platform::Ribbon;

namespace {

constexpr int kNoItem = CXTPControlComboBoxPopupBar::kNoItem;

} // namespace

CXTPControlComboBox::CXTPControlComboBox() : m_popup(std::make_shared<CXTPControlComboBoxList>()) {
    SetKind(ControlKind::ComboBox);
    SetHasEditWindow(false);
}

CXTPControlComboBox::~CXTPControlComboBox() = default;

void CXTPControlComboBox::SetCommandBar(std::shared_ptr<CXTPControlComboBoxPopupBar> popup) {
    if (!popup)
        return;
    if (IsPoppedUp())
        GetParent()->ClosePopup();
    m_popup = std::move(popup);
}

void CXTPControlComboBox::SetCurSel(int item) {
    const int before = GetCurSel();
    m_popup->SetCurSel(item);
    SetEditText(m_popup->GetItemText(GetCurSel()));
    if (GetCurSel() != before)
        OnSelChanged();
}

void CXTPControlComboBox::Pick(int item) {
    const CXTPControlPtr alive = shared_from_this();
    const std::wstring before = GetEditText();
    if (IsPoppedUp()) // whoever hears of the choice may take long
        ShowWindow(m_popup->Handle(), SW_HIDE);
    if (item != kNoItem)
        SetCurSel(item);
    if (IsEditable() && GetEditText() != before) {
        SelectAllText();
        OnEditChanged();
    }

    if (IsPoppedUp())
        GetParent()->ClosePopup();
    Execute();
}

void CXTPControlComboBox::OnSelChanged() {
    if (GetCurSel() != kNoItem)
        SetEditText(m_popup->GetItemText(GetCurSel()));
    HandTextToOriginal();
    Redraw();
}

void CXTPControlComboBox::OnEditChanged() {
    if (GetCurSel() != kNoItem && m_popup->GetItemText(GetCurSel()) != GetEditText())
        m_popup->SetCurSel(kNoItem);
    CXTPControlEdit::OnEditChanged();
}

void CXTPControlComboBox::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlEdit::Copy(source, recursive);
    const auto* other = dynamic_cast<const CXTPControlComboBox*>(&source);
    if (!other)
        return;

    m_dropDownItemCount = other->m_dropDownItemCount;
    const auto own =
        recursive ? std::dynamic_pointer_cast<CXTPControlComboBoxPopupBar>(other->m_popup->Clone()) : nullptr;
    SetCommandBar(own ? own : other->m_popup);
}

bool CXTPControlComboBox::IsFocused() const {
    return CXTPControlEdit::IsFocused() || IsPoppedUp();
}

void CXTPControlComboBox::OnClick(std::optional<POINT> point) {
    if (IsEditable())
        CXTPControlEdit::OnClick(point);
    else
        GetParent()->OpenPopup(*this);
}

bool CXTPControlComboBox::OpensPopupAt(POINT point) const {
    return !IsEditable() || CXTPControlEdit::OpensPopupAt(point);
}

KeyResult CXTPControlComboBox::OnHookKeyDown(UINT key, LPARAM keyData) {
    const bool alt = IsKeyHeld(VK_MENU);
    const bool toggles = alt ? key == VK_DOWN || key == VK_UP : key == VK_F4;
    if (toggles && IsPoppedUp())
        GetParent()->ClosePopup();
    else if (toggles || (key == VK_DOWN && !IsPoppedUp()))
        GetParent()->OpenPopup(*this);
    else if (!IsPoppedUp() || !m_popup->OnKeyDown(key))
        return CXTPControlEdit::OnHookKeyDown(key, keyData);
    return KeyResult::Handled;
}

bool CXTPControlComboBox::OnSetPopup(bool open) {
    if (open && IsEditable() && m_popup->GetItemText(GetCurSel()) != GetEditText())
        m_popup->SetCurSel(m_popup->FindStringExact(GetEditText()));
    return CXTPControlEdit::OnSetPopup(open);
}

void CXTPControlComboBox::OnFocusChanged(bool focused) {
    if (!focused && IsPoppedUp())
        GetParent()->ClosePopup();
}

RECT CXTPControlComboBox::GetHostedRect() const {
    RECT rect = CXTPControlEdit::GetHostedRect();
    rect.right = GetParent()->GetPaintManager().GetArrowRect(*this).left;
    return rect;
}

void CXTPControlComboBox::Draw(HDC dc) const {
    CXTPControlEdit::Draw(dc);
    GetParent()->GetPaintManager().DrawComboBoxArrow(dc, *this);
    if (!IsEditable())
        DrawEditArea(dc, GetHostedRect());
}

void CXTPControlComboBox::DrawEditArea(HDC dc, const RECT& rect) const {
    const CXTPPaintManager& paint = GetParent()->GetPaintManager();
    const BarColours& colours = paint.GetColours();
    const bool showsHint = GetEditText().empty();
    const COLORREF colour = !IsEnabled() ? colours.disabledText : showsHint ? colours.mutedText : colours.text;
    paint.DrawLine(dc, showsHint ? GetEditHint() : GetEditText(), rect, colour);
}

void CXTPControlComboBox::DrawItem(const DRAWITEMSTRUCT& item) const {
    const CXTPPaintManager& paint = GetParent()->GetPaintManager();
    const BarColours& colours = paint.GetColours();
    FillSolidRect(item.hDC, item.rcItem, colours.surface);
    if (item.itemState & ODS_SELECTED)
        Platform::FillRoundedRect(item.hDC, item.rcItem, kCornerRadius, colours.checked);
    paint.DrawLine(item.hDC, m_popup->GetItemText(static_cast<int>(item.itemID)), Inflated(item.rcItem, -kSmallGap, 0),
                   colours.text);
}
