#include "ui/search/rubrictree/ComboBoxTreePopupBar.h"

#include "platform/ribbon/CXTPControlComboBox.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"

namespace {

constexpr RECT kTreeRect{0, 0, 340, 300};

bool MovesInTree(UINT key) {
    return key == VK_UP || key == VK_DOWN || key == VK_LEFT || key == VK_RIGHT || key == VK_PRIOR || key == VK_NEXT;
}

} // namespace

/// A key that sent the focus back to the field is still addressed to the tree.
LRESULT VeskCustomTree::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if ((message == WM_KEYDOWN || message == WM_CHAR) && GetFocus() != Handle())
        return SendMessageW(GetFocus(), message, wParam, lParam);
    return VeskCustomTreeCtrl::OnMessage(message, wParam, lParam);
}

ComboBoxTreePopupBar::ComboBoxTreePopupBar(std::shared_ptr<IVeskCustomTreeDrawConfigurator> configurator)
    : m_configurator(std::move(configurator)), m_tree(*m_configurator, [this] {
          if (CXTPControlComboBox* comboBox = GetComboBox())
              comboBox->OnSelChanged();
      }) {
    m_holder.Create({.parent = HWND_MESSAGE});
    m_tree.CreateIn(m_holder.Handle(), kTreeRect, 0);

    const auto host = std::make_shared<TreePopupControl>();
    host->SetHostedWindow(m_tree.Handle());
    GetControls().Add(host);
}

ComboBoxTreePopupBar::~ComboBoxTreePopupBar() {
    Shut();
}

bool ComboBoxTreePopupBar::TreeHasFocus() const {
    return GetFocus() == m_tree.Handle();
}

void ComboBoxTreePopupBar::GiveFocusToField() {
    if (const CXTPControlComboBox* comboBox = GetComboBox(); comboBox && TreeHasFocus())
        SetFocus(comboBox->GetHostedWindow());
}

int ComboBoxTreePopupBar::GetCurSel() const {
    return NumberOf(m_tree.GetSelectedItem());
}

void ComboBoxTreePopupBar::SetCurSel(int item) {
    if (const HTREEITEM found = FindItem(item))
        m_tree.SelectItem(found);
}

std::wstring ComboBoxTreePopupBar::GetItemText(int item) const {
    return TreeView_GetItem(m_tree.Handle(), FindItem(item)).text;
}

int ComboBoxTreePopupBar::FindStringExact(const std::wstring& text) const {
    return NumberOf(m_tree.FindItemByText(text, TVI_ROOT, true));
}

bool ComboBoxTreePopupBar::OnKeyDown(UINT key) {
    if (!MovesInTree(key)) {
        GiveFocusToField();
        return CXTPControlComboBoxPopupBar::OnKeyDown(key);
    }

    if (!TreeHasFocus()) {
        if (key == VK_DOWN)
            SetFocus(m_tree.Handle());
        return key == VK_DOWN;
    }
    if (key == VK_UP && IsFirstItemSelected())
        GiveFocusToField();
    else
        SendMessageW(m_tree.Handle(), WM_KEYDOWN, key, 0);
    return true;
}

bool ComboBoxTreePopupBar::OnMnemonic(const MSG& message) {
    if (message.message != WM_CHAR)
        return CXTPControlComboBoxPopupBar::OnMnemonic(message);
    GiveFocusToField();
    DispatchMessageW(&message);
    return true;
}

bool ComboBoxTreePopupBar::IsFirstItemSelected() const {
    const HTREEITEM selected = m_tree.GetSelectedItem();
    return !selected || selected == TreeView_GetNextItem(m_tree.Handle(), nullptr, TVGN_ROOT);
}
