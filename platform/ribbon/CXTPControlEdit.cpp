#include "platform/ribbon/CXTPControlEdit.h"

#include "platform/ribbon/CXTPCommandBar.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"

using namespace Platform::Ribbon;

namespace {

constexpr int kStandardWidth = 120;

} // namespace

CXTPControlEdit::CXTPControlEdit() {
    SetBorders({kFieldPadding, 2, kFieldPadding, 2});
}

CXTPControlEdit::~CXTPControlEdit() {
    DestroyEditWindow();
}

void CXTPControlEdit::SetEditText(std::wstring text) {
    if (text == m_text)
        return;

    m_text = std::move(text);
    Redraw();
    if (const HWND window = GetHostedWindow()) {
        m_settingText = true;
        SetWindowTextW(window, m_text.c_str());
        m_settingText = false;
    }
}

void CXTPControlEdit::SetEditHint(std::wstring hint) {
    m_hint = std::move(hint);
    Redraw();
    if (const HWND window = GetHostedWindow())
        SendMessageW(window, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(m_hint.c_str()));
}

void CXTPControlEdit::SetReadOnly(bool readOnly) {
    m_readOnly = readOnly;
    if (const HWND window = GetHostedWindow())
        SendMessageW(window, EM_SETREADONLY, readOnly, 0);
}

void CXTPControlEdit::OnEditChanged() {
    HandTextToOriginal();
}

void CXTPControlEdit::HandTextToOriginal() const {
    if (const auto original = std::dynamic_pointer_cast<CXTPControlEdit>(GetOriginal()))
        original->SetEditText(m_text);
}

void CXTPControlEdit::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlCustom::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const CXTPControlEdit*>(&source)) {
        SetHasEditWindow(other->m_hasEditWindow);
        SetEditText(other->m_text);
        SetEditHint(other->m_hint);
        SetReadOnly(other->m_readOnly);
    }
}

KeyResult CXTPControlEdit::OnHookKeyDown(UINT key, LPARAM keyData) {
    if (key != VK_RETURN || !m_hasEditWindow)
        return CXTPControlCustom::OnHookKeyDown(key, keyData);
    Execute();
    return KeyResult::Handled;
}

bool CXTPControlEdit::OnSetSelected(bool selected) {
    if (selected && !IsFocused())
        SelectAllText();
    return CXTPControlCustom::OnSetSelected(selected);
}

void CXTPControlEdit::OnHostedCommand(UINT code) {
    if (code != EN_CHANGE || m_settingText)
        return;
    m_text = GetWindowTextW(GetHostedWindow());
    OnEditChanged();
}

SIZE CXTPControlEdit::GetSize(HDC) const {
    return {kStandardWidth, kRowHeight};
}

void CXTPControlEdit::SetRect(const RECT& rect) {
    if (!IsRectEmpty(&rect) && m_hasEditWindow && !GetHostedWindow())
        CreateEditWindow();
    CXTPControlCustom::SetRect(rect);
}

void CXTPControlEdit::Draw(HDC dc) const {
    GetParent()->GetPaintManager().DrawFieldFrame(dc, *this);
}

void CXTPControlEdit::SetHasEditWindow(bool has) {
    if (std::exchange(m_hasEditWindow, has) == has)
        return;
    DestroyEditWindow();
    DelayLayout();
}

void CXTPControlEdit::SelectAllText() const {
    if (const HWND window = GetHostedWindow())
        SendMessageW(window, EM_SETSEL, 0, -1);
}

void CXTPControlEdit::CreateEditWindow() {
    const HWND window = CreateWindowExW(0, WC_EDIT, m_text.c_str(), WS_CHILD | ES_AUTOHSCROLL, 0, 0, 0, 0,
                                        GetParent()->GetSite(), nullptr, nullptr, nullptr);
    SendMessageW(window, WM_SETFONT, reinterpret_cast<WPARAM>(GetParent()->GetPaintManager().GetFont()), 0);
    SendMessageW(window, EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, 0);
    SetHostedWindow(window);
    SetEditHint(m_hint);
    SetReadOnly(m_readOnly);
}

void CXTPControlEdit::DestroyEditWindow() {
    const HWND window = GetHostedWindow();
    SetHostedWindow(nullptr);
    if (window)
        DestroyWindow(window);
}
