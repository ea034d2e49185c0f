#include "ui/search/popup/VeskPopupCtrl.h"

#include "core/drawing/WindowPainting.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Look.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/search/popup/Dispatcher.h"

namespace {

constexpr int kRowPadding = 7;
constexpr int kLeastRowHeight = 20;

} // namespace

VeskPopupCtrl::VeskPopupCtrl()
    : m_background(GetSysColor(COLOR_WINDOW)), m_dispatcher(std::make_unique<Dispatcher>(*this)) {}

VeskPopupCtrl::~VeskPopupCtrl() {
    SetPopupListener(nullptr);
    Destroy();
}

LRESULT VeskPopupCtrl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND: OnEraseBackground(reinterpret_cast<HDC>(wParam)); return TRUE;
    case WM_PAINT: PaintNote(); return 0;
    default: return ProcessControlMessage(message, wParam, lParam);
    }
}

LRESULT VeskPopupCtrl::ProcessControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const std::optional<LRESULT> answer = m_dispatcher->OnControlMessage(message, wParam, lParam);
    return answer ? *answer : WindowObject::OnMessage(message, wParam, lParam);
}

void VeskPopupCtrl::OnEraseBackground(HDC dc) const {
    FillSolidRect(dc, ClientRectOf(Handle()), m_background);
}

void VeskPopupCtrl::PaintNote() const {
    const PaintScope dc(Handle());
    SelectObject(dc, m_dispatcher->GetFont());
    Platform::PaintText(dc, GetNote(), m_dispatcher->GetNoteRect(), Platform::kOneLineText,
                        GetVeskPaintManager().GetThemeColor(L"Palette", L"Bad"));
}

void VeskPopupCtrl::SetPopupListener(IVeskPopupCtrlCallback* listener) {
    m_dispatcher->SetCallback(listener);
}

IVeskPopupCtrlCallback* VeskPopupCtrl::GetPopupListener() const {
    return m_dispatcher->GetCallback();
}

void VeskPopupCtrl::SetNavigationMode(NavigationMode mode) {
    m_dispatcher->SetNavigationMode(mode);
}

NavigationMode VeskPopupCtrl::GetNavigationMode() const {
    return m_dispatcher->GetNavigationMode();
}

int VeskPopupCtrl::GetRowHeight() const {
    const HDC dc = GetDC(nullptr);
    SelectObject(dc, m_dispatcher->GetFont());
    SIZE space{};
    GetTextExtentPoint32W(dc, L" ", 1, &space);
    ReleaseDC(nullptr, dc);
    return std::max(space.cy + kRowPadding, kLeastRowHeight);
}

void VeskPopupCtrl::SetBackgroundColor(COLORREF colour) {
    m_background = colour;
    SendMessageW(GetWindows().edit, EM_SETBKGNDCOLOR, 0, colour);
    if (IsWindowVisible(Handle()))
        InvalidateRect(Handle(), nullptr, TRUE);
}

void VeskPopupCtrl::SetEditStyle(DWORD style) {
    m_dispatcher->Edit().SetExtraStyle(style);
}

std::wstring VeskPopupCtrl::GetText() const {
    return m_dispatcher->GetText();
}

void VeskPopupCtrl::SetText(const std::wstring& text) {
    m_dispatcher->Edit().SetText(text);
}

void VeskPopupCtrl::SetTextAndSelect(const std::wstring& text) {
    m_dispatcher->SetTextAndSelect(text, true);
}

void VeskPopupCtrl::MoveCaretToEnd() {
    m_dispatcher->Edit().MoveCaretToEnd();
}

void VeskPopupCtrl::SetHint(const std::wstring& hint) {
    m_dispatcher->Edit().SetHint(hint);
}

const std::wstring& VeskPopupCtrl::GetHint() const {
    return m_dispatcher->Edit().GetHint();
}

void VeskPopupCtrl::SetNote(const std::wstring& note) {
    m_dispatcher->SetNote(note);
}

const std::wstring& VeskPopupCtrl::GetNote() const {
    return m_dispatcher->GetNote();
}

int VeskPopupCtrl::AddItem(PopupCtrlItemPtr item) {
    return m_dispatcher->List().AddItem(std::move(item));
}

void VeskPopupCtrl::ClearItems() {
    m_dispatcher->List().ClearItems();
}

int VeskPopupCtrl::GetItemCount() const {
    return m_dispatcher->List().GetItemCount();
}

PopupCtrlItemPtr VeskPopupCtrl::GetItem(int index) const {
    return m_dispatcher->List().GetItem(index);
}

void VeskPopupCtrl::SelectItem(int index) {
    m_dispatcher->List().SetCurrent(index);
}

void VeskPopupCtrl::ClearSelection() {
    m_dispatcher->List().ClearCurrent(true);
}

int VeskPopupCtrl::GetSelectedIndex() const {
    return m_dispatcher->List().GetCurrent();
}

std::wstring VeskPopupCtrl::GetSelectedText() const {
    return m_dispatcher->GetSelectedText();
}

void VeskPopupCtrl::ShowPopup(bool show) {
    if (show)
        m_dispatcher->ShowList();
    else
        m_dispatcher->HideList();
}

bool VeskPopupCtrl::IsPopupVisible() const {
    return m_dispatcher->List().IsVisible();
}

bool VeskPopupCtrl::IsEditFocused() const {
    const HWND edit = GetWindows().edit;
    return edit && GetFocus() == edit;
}

VeskPopupCtrl::Windows VeskPopupCtrl::GetWindows() const {
    return {Handle(), m_dispatcher->Edit().Handle(), m_dispatcher->List().Handle()};
}
