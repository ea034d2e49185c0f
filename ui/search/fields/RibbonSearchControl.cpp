#include "ui/search/fields/RibbonSearchControl.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "platform/ribbon/CXTPCommandBar.h"
#include "platform/windows/Input.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/search/VeskSearchGroup.h"

namespace {

constexpr int kBorder = 1;

} // namespace

LRESULT RibbonSearchControl::FramedPopupCtrl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT answer = VeskPopupCtrl::OnMessage(message, wParam, lParam);
    if (message != WM_ERASEBKGND)
        return answer;

    const VeskPaintManager& look = GetVeskPaintManager();
    RECT frame = ClientRectOf(Handle());
    InflateRect(&frame, kBorder, kBorder);
    look.DrawSearchFieldFrame(reinterpret_cast<HDC>(wParam), frame, IsWindowEnabled(Handle()),
                              GetBackgroundColor() == look.GetWindowBackColor(true), !GetText().empty());
    return answer;
}

RibbonSearchControl::~RibbonSearchControl() {
    Detach();
}

// Setting up

void RibbonSearchControl::Initialize(const SearchControlSetup& setup) {
    if (!setup.owner)
        throw Tesvil::exception("Cannot make initialization with null");

    m_owner = setup.owner;
    m_context = &m_owner->GetBaseViewContext();
    SetFlags(xtpFlagManualUpdate);
    SetWidth(setup.width);
    SetEnabled(setup.client != nullptr);
    SetCaption(LoadStringResource(setup.caption));
    SetTooltip(GetCaption());
    SetDescription(LoadStringResource(setup.tooltip));

    CreatePopupCtrl();
    m_popup.SetHint(LoadStringResource(setup.hint));
    AttachBehavior(setup.client);
    AttachWindows();
}

void RibbonSearchControl::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlCustom::Copy(source, recursive);
    const auto* other = dynamic_cast<const RibbonSearchControl*>(&source);
    if (!other || !other->GetBehavior())
        return;

    m_owner = other->m_owner;
    m_context = other->m_context;
    CreatePopupCtrl();
    m_popup.SetNavigationMode(other->m_popup.GetNavigationMode());
    m_popup.SetHint(other->m_popup.GetHint());
    AttachBehavior(other->GetBehavior()->GetSearchClient());
    GetBehavior()->SetOptions(other->GetBehavior()->GetOptions());

    CopyTextFrom(other);
    for (int index = 0; index < other->m_popup.GetItemCount(); ++index)
        AddItemFrom(other, other->m_popup.GetItem(index));
    CopySelectionFrom(other, false);
    AttachWindows();
}

void RibbonSearchControl::CreatePopupCtrl() {
    if (!m_popup.Create(
            {.style = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, .parent = m_context->GetCommandBars().GetSite()}))
        throw Tesvil::exception("Error during raw control creation");
}

void RibbonSearchControl::AttachBehavior(std::shared_ptr<UniSearchClientCustomized> client) {
    UniSearchPopupControlBehavior& behavior = CreatePopupBehavior();
    behavior.AttachPopupCtrl(&m_popup);
    behavior.SetSearchContext(this, std::move(client));

    // The behaviour has given it another font.
    MoveWindow(m_popup.Handle(), 0, 0, GetWidth(), m_popup.GetRowHeight(), FALSE);
}

void RibbonSearchControl::AttachWindows() {
    SetBorders({kBorder, kBorder, kBorder, kBorder});
    SetHostedWindow(m_popup.Handle(), m_popup.GetWindows().edit);
    m_popup.SetPopupListener(this);
}

void RibbonSearchControl::OnRemoved() {
    Detach();
    CXTPControlCustom::OnRemoved();
}

void RibbonSearchControl::Detach() {
    m_popup.SetPopupListener(nullptr);
    if (CXTPCommandBars* bars = GetCommandBars())
        bars->RemoveTrustedWindow(m_popup.GetWindows().list);

    SetHostedWindow(nullptr);
    DeletePopupBehavior();
    m_popup.Destroy();
    m_owner = nullptr;
}

BaseViewThreadContext& RibbonSearchControl::GetBaseViewContext() const {
    if (!m_context)
        throw Tesvil::exception("the search field is in no group");
    return *m_context;
}

// Searching

bool RibbonSearchControl::SearchEnabled() const {
    return !IsTextEmpty() && m_popup.GetItemCount() > 0;
}

std::wstring RibbonSearchControl::GetUnfoundText() const {
    return GetBehavior() ? GetBehavior()->GetUnfoundText() : std::wstring();
}

std::function<void()> RibbonSearchControl::Remember() {
    PopupCtrlItems items;
    for (int index = 0; index < m_popup.GetItemCount(); ++index)
        items.push_back(m_popup.GetItem(index));

    return [weak = weak_from_this(), text = m_popup.GetText(), items = std::move(items),
            selected = m_popup.GetSelectedIndex(), note = m_popup.GetNote(),
            typed = GetBehavior() ? GetBehavior()->GetTypedText() : std::wstring()] {
        const auto field = std::static_pointer_cast<RibbonSearchControl>(weak.lock());
        if (!field || !field->GetBehavior())
            return;

        field->m_popup.ShowPopup(false);
        field->m_popup.SetTextAndSelect(text);
        field->FillPopup(field->m_popup, items);
        field->m_popup.SelectItem(selected);
        field->m_popup.SetNote(note);
        field->GetBehavior()->CancelQuery(typed);
        ForEachClone(*field, &RibbonSearchControl::CopyTextFrom, field.get());
        field->ShareSelection(false);
    };
}

void RibbonSearchControl::OnEnter() {
    if (m_owner && m_owner->IsSearchEnabled())
        m_owner->DoSearch();
}

void RibbonSearchControl::FillPopup(VeskPopupCtrl& control, const PopupCtrlItems& items) {
    UniSearchControlCallbackBase::FillPopup(control, items);

    ForEachClone(*this, &RibbonSearchControl::ClearItemsFrom, this);
    for (int index = 0; index < control.GetItemCount(); ++index)
        ForEachClone(*this, &RibbonSearchControl::AddItemFrom, this, control.GetItem(index));
}

// What the popup control reports

void RibbonSearchControl::OnTextChanged() {
    GetBehavior()->OnTextChanged();

    ForEachClone(*this, &RibbonSearchControl::CopyTextFrom, this);
    if (m_popup.GetItemCount() == 0)
        ForEachClone(*this, &RibbonSearchControl::ClearItemsFrom, this);
    UpdateFrame();
}

void RibbonSearchControl::OnItemChosen(bool withText) {
    ShareSelection(withText);
    GetBehavior()->OnItemChosen(withText);
}

void RibbonSearchControl::OnSearchKey() {
    GetBehavior()->OnSearchKey();
}

void RibbonSearchControl::OnPopupShown(bool shown) {
    GetBehavior()->OnPopupShown(shown);

    if (!m_context->GetFrame())
        return;
    if (shown)
        m_context->GetCommandBars().AddTrustedWindow(m_popup.GetWindows().list);
    else
        m_context->GetCommandBars().RemoveTrustedWindow(m_popup.GetWindows().list);
}

// The bar follows the focus of the hosted window by itself.

void RibbonSearchControl::OnSetFocus(HWND previous) {
    GetBehavior()->OnSetFocus(previous);
}

void RibbonSearchControl::OnKillFocus(HWND next) {
    GetBehavior()->OnKillFocus(next);
}

void RibbonSearchControl::OnContextMenu(int x, int y) {
    // The menu runs a loop, in which the copy on a collapsed group may be let go.
    const CXTPControlPtr alive = shared_from_this();
    SetFocused(true);
    GetBehavior()->OnContextMenu(x, y);
}

// Copies

void RibbonSearchControl::ShareSelection(bool withText) {
    ForEachClone(*this, &RibbonSearchControl::CopySelectionFrom, this, withText);
}

bool RibbonSearchControl::Follows(const RibbonSearchControl* other) const {
    return other != this && GetBehavior();
}

void RibbonSearchControl::CopyTextFrom(const RibbonSearchControl* other) {
    if (!Follows(other))
        return;

    m_popup.SetTextAndSelect(other->m_popup.GetText());
    m_popup.SetNote(other->m_popup.GetNote());
    GetBehavior()->CopyTypedTextFrom(*other->GetBehavior());
    UpdateFrame();
}

void RibbonSearchControl::CopySelectionFrom(const RibbonSearchControl* other, bool withText) {
    if (!Follows(other))
        return;

    m_popup.ClearSelection();
    m_popup.SelectItem(other->m_popup.GetSelectedIndex());
    if (withText)
        m_popup.SetTextAndSelect(other->m_popup.GetSelectedText());
    m_popup.SetNote(other->m_popup.GetNote());
    GetBehavior()->CopyTypedTextFrom(*other->GetBehavior());
}

void RibbonSearchControl::AddItemFrom(const RibbonSearchControl* other, const PopupCtrlItemPtr& item) {
    if (Follows(other))
        m_popup.AddItem(item);
}

void RibbonSearchControl::ClearItemsFrom(const RibbonSearchControl* other) {
    if (Follows(other))
        m_popup.ClearItems();
}

// The bar

KeyResult RibbonSearchControl::OnHookKeyDown(UINT key, LPARAM keyData) {
    if (key != VK_ESCAPE || !IsFocused())
        return CXTPControlCustom::OnHookKeyDown(key, keyData);
    if (m_popup.IsPopupVisible())
        return KeyResult::ToWindow;

    const bool inPopup = GetParent()->IsPopup();
    SetFocused(false);
    return inPopup ? KeyResult::Handled : KeyResult::NotHandled;
}

bool RibbonSearchControl::OnSetPopup(bool open) {
    if (!open)
        m_popup.ShowPopup(false);
    return true;
}

void RibbonSearchControl::OnIdleUpdate() {
    CXTPControlCustom::OnIdleUpdate();
    UpdateFrame();
    UpdateHoverColour();
}

/// A field with a text has another border.
void RibbonSearchControl::UpdateFrame() {
    if (std::exchange(m_drawnEmpty, IsTextEmpty()) == IsTextEmpty())
        return;
    Redraw();
    InvalidateRect(m_popup.Handle(), nullptr, TRUE);
}

void RibbonSearchControl::UpdateHoverColour() {
    if (m_popup.IsEditFocused() || !IsWindowEnabled(m_popup.Handle()))
        return;

    const COLORREF colour = GetVeskPaintManager().GetWindowBackColor(IsHot() && IsTextEmpty());
    if (colour != m_popup.GetBackgroundColor())
        m_popup.SetBackgroundColor(colour);
}

void RibbonSearchControl::Draw(HDC dc) const {
    GetVeskPaintManager().DrawFieldFrame(dc, *this);
}
