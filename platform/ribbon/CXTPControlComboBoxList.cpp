#include "platform/ribbon/CXTPControlComboBoxList.h"

#include "platform/ribbon/CXTPControlComboBox.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListBox.h"

using namespace Platform::Ribbon;

namespace {

bool MovesInList(UINT key, bool editable) {
    const bool toEnd = key == VK_HOME || key == VK_END;
    return key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT || (toEnd && !editable);
}

} // namespace

CXTPControlComboBoxList::CXTPControlComboBoxList() {
    m_holder.Create({.parent = HWND_MESSAGE});
    m_listBox =
        CreateWindowExW(0, WC_LISTBOX, L"", WS_CHILD | WS_VISIBLE | LBS_NOTIFY | LBS_COMBOBOX | LBS_OWNERDRAWFIXED, 0,
                        0, 0, 0, m_holder.Handle(), nullptr, nullptr, nullptr);
    Send(LB_SETITEMHEIGHT, 0, kRowHeight);
}

CXTPControlComboBoxList::~CXTPControlComboBoxList() {
    Shut();
}

int CXTPControlComboBoxList::GetCount() const {
    return Send(LB_GETCOUNT);
}

int CXTPControlComboBoxList::InsertString(int index, const std::wstring& text) {
    index = Send(LB_INSERTSTRING, index, reinterpret_cast<LPARAM>(text.c_str()));
    if (index >= 0 && index <= m_selection)
        ++m_selection;
    DelayLayout();
    return index;
}

void CXTPControlComboBoxList::DeleteString(int index) {
    if (Send(LB_DELETESTRING, index) == LB_ERR)
        return;
    if (index <= m_selection)
        m_selection = index == m_selection ? kNoItem : m_selection - 1;
    DelayLayout();
}

void CXTPControlComboBoxList::ResetContent() {
    Send(LB_RESETCONTENT);
    m_selection = kNoItem;
    DelayLayout();
}

void CXTPControlComboBoxList::SetCurSel(int item) {
    m_selection = item >= 0 && item < GetCount() ? item : kNoItem;
    Send(LB_SETCURSEL, m_selection);
}

std::wstring CXTPControlComboBoxList::GetItemText(int item) const {
    std::wstring text;
    Send(LB_GETTEXT, item, reinterpret_cast<LPARAM>(&text));
    return text;
}

int CXTPControlComboBoxList::FindStringExact(const std::wstring& text) const {
    return Send(LB_FINDSTRINGEXACT, kNoItem, reinterpret_cast<LPARAM>(text.c_str()));
}

std::shared_ptr<CXTPPopupBar> CXTPControlComboBoxList::Clone() const {
    const auto clone = std::make_shared<CXTPControlComboBoxList>();
    clone->SetWidth(GetWidth());
    clone->Send(LB_SETITEMHEIGHT, 0, Send(LB_GETITEMHEIGHT));
    for (int item = 0; item < GetCount(); ++item)
        clone->InsertString(kNoItem, GetItemText(item));
    clone->SetCurSel(m_selection);
    return clone;
}

bool CXTPControlComboBoxList::OnKeyDown(UINT key) {
    // Beside a typed text, the pointer may have selected an item by chance.
    const bool isOffered = GetComboBox() && !GetComboBox()->IsEditable() && Send(LB_GETCURSEL) != m_selection;
    if (isOffered && key == VK_TAB)
        return PickAndLeave();
    if (GetComboBox() && key == VK_RETURN)
        PickHighlighted();
    else if (GetComboBox() && MovesInList(key, GetComboBox()->IsEditable()))
        Send(WM_KEYDOWN, key);
    else
        return CXTPControlComboBoxPopupBar::OnKeyDown(key);
    return true;
}

SIZE CXTPControlComboBoxList::Measure(HDC) {
    if (GetCount() == 0 || !GetComboBox())
        return {};

    const int rows = std::clamp(GetComboBox()->GetDropDownItemCount(), 1, GetCount());
    return {std::max(GetWidth(), Width(GetParentControl()->GetRect())),
            rows * Send(LB_GETITEMHEIGHT) + 2 * kMenuPadding};
}

std::vector<CXTPControl*> CXTPControlComboBoxList::Arrange(HDC dc, SIZE) {
    const SIZE size = FitWindow(dc);
    MoveWindow(m_listBox, kMenuPadding, kMenuPadding, size.cx - 2 * kMenuPadding, size.cy - 2 * kMenuPadding, TRUE);
    if (GetParent(m_listBox) != Handle()) {
        SetParent(m_listBox, Handle());
        Send(WM_SETFONT, reinterpret_cast<WPARAM>(GetPaintManager().GetFont()));
        Send(LB_SETTOPINDEX, 0);
        Send(LB_SETCURSEL, m_selection);
    }
    return {};
}

LRESULT CXTPControlComboBoxList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_DRAWITEM && GetComboBox()) {
        Guarded(GetCommandBars(), [&] { GetComboBox()->DrawItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)); });
        return TRUE;
    }
    if (message == WM_COMMAND && HIWORD(wParam) == LBN_CLICKED && GetComboBox()) {
        Guarded(GetCommandBars(), [&] { PickHighlighted(); });
        return 0;
    }
    if (message == WM_DESTROY)
        SetParent(m_listBox, m_holder.Handle());
    return CXTPControlComboBoxPopupBar::OnMessage(message, wParam, lParam);
}

int CXTPControlComboBoxList::Send(UINT message, WPARAM wParam, LPARAM lParam) const {
    return static_cast<int>(SendMessageW(m_listBox, message, wParam, lParam));
}

bool CXTPControlComboBoxList::PickAndLeave() {
    const CXTPControlPtr comboBox = GetComboBox()->shared_from_this();
    PickHighlighted();
    return !comboBox->GetParent() || comboBox->GetParent()->OnKeyDown(VK_TAB);
}

void CXTPControlComboBoxList::PickHighlighted() {
    GetComboBox()->Pick(Send(LB_GETCURSEL));
}
