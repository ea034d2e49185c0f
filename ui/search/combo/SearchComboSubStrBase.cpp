#include "ui/search/combo/SearchComboSubStrBase.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "platform/windows/ListBox.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

void SearchComboSubStrBase::OnAddedToGroup(VeskSearchGroup& group) {
    SearchComboBox::OnAddedToGroup(group);
    m_idle.emplace(group.GetBaseViewContext().GetMessageLoopImitation(), static_cast<CIdleHandler*>(this));
}

void SearchComboSubStrBase::SyncFrom(SearchComboBox* other) {
    SearchComboBox::SyncFrom(other);
    m_refreshPending = other == this;
}

void SearchComboSubStrBase::OnSelChanged() {
    if (m_busy)
        return;
    SearchComboBox::OnSelChanged();
    ForEachClone(*this, &SearchComboSubStrBase::SuppressRefresh);
}

void SearchComboSubStrBase::SuppressRefresh() {
    m_refreshSuppressed = true;
}

BOOL SearchComboSubStrBase::OnIdle() {
    const bool suppressed = std::exchange(m_refreshSuppressed, false);
    if (!std::exchange(m_refreshPending, false) || suppressed)
        return FALSE;

    m_busy = true;
    try {
        RefreshDropDown();
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::ERROR>(L"SearchComboBox") << error.what();
    }
    m_busy = false;
    return FALSE;
}

void SearchComboSubStrBase::RefreshDropDown() {
    RefillItems();
    ReshowDropDown();
}

bool SearchComboSubStrBase::CanShowDropDown() const {
    return IsFocused() && FindList() && FindList()->GetCount() > 0;
}

void SearchComboSubStrBase::ReshowDropDown() {
    CloseDropDown();
    if (!CanShowDropDown() || !GetParent() || !GetParent()->OpenPopup(*this) || !FindList() || IsEmpty())
        return;

    const HWND list = FindList()->GetListBox();
    const LRESULT first = SendMessageW(list, LB_FINDSTRING, -1, reinterpret_cast<LPARAM>(GetEditText().c_str()));
    if (first != LB_ERR)
        SendMessageW(list, LB_SETTOPINDEX, first, 0);
}
