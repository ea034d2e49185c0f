#include "ui/search/combo/SearchComboBox.h"

#include "app/view/BaseViewThreadContext.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListBox.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

namespace {

/// What an entry keeps free at both of its sides together.
constexpr int kEntryPadding = 8;

} // namespace

SearchComboBox::SearchComboBox() {
    SetEditable(true);
    SetFlags(xtpFlagManualUpdate);
}

SearchComboBox::~SearchComboBox() = default;

void SearchComboBox::OnAddedToGroup(VeskSearchGroup& group) {
    m_group = &group;
    m_filter.emplace(group.GetBaseViewContext().GetMessageLoopImitation(), static_cast<CMessageFilter*>(this));
}

void SearchComboBox::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlComboBox::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const SearchComboBox*>(&source); other && other->m_group)
        OnAddedToGroup(*other->m_group);
}

void SearchComboBox::SyncFrom(SearchComboBox* other) {
    Redraw();
    SetEditText(other->GetEditText());
}

void SearchComboBox::SyncClones() {
    ForEachClone(*this, &SearchComboBox::SyncFrom, this);
}

void SearchComboBox::Clear() {
    SetEditText({});
    CloseDropDown();
    SetFocused(false);
    SyncClones();
}

void SearchComboBox::OnEditChanged() {
    CXTPControlComboBox::OnEditChanged();
    SyncClones();
}

KeyResult SearchComboBox::OnHookKeyDown(UINT key, LPARAM keyData) {
    if (key != VK_RETURN)
        return CXTPControlComboBox::OnHookKeyDown(key, keyData);

    // The entry that the arrow keys have reached is the one to search for.
    if (IsPoppedUp())
        CXTPControlComboBox::OnHookKeyDown(key, keyData);
    if (m_group)
        m_group->DoSearch();
    return KeyResult::Handled;
}

void SearchComboBox::OnExecute() {
    CloseDropDown();
}

void SearchComboBox::CloseDropDown() {
    if (IsPoppedUp())
        GetParent()->ClosePopup();
}

CXTPControlComboBoxList* SearchComboBox::FindList() const {
    return dynamic_cast<CXTPControlComboBoxList*>(GetCommandBar());
}

void SearchComboBox::AddToHistory(const std::wstring& text) {
    if (GetList().FindStringExact(text) == CXTPControlComboBoxList::kNoItem)
        GetList().InsertString(CXTPControlComboBoxList::kNoItem, text);
}

BOOL SearchComboBox::PreTranslateMessage(MSG* message) {
    const CXTPControlComboBoxList* list = IsPoppedUp() ? FindList() : nullptr;
    if (!list || message->hwnd != list->GetListBox())
        return FALSE;

    if (!m_listTips)
        m_listTips = std::make_unique<RibbonToolTipsHelper>(m_group->GetBaseViewContext().GetCommandBars(),
                                                            message->hwnd, static_cast<IToolTipsHandler*>(this));
    m_listTips->FilterToolTipMessage(message->message, message->wParam, message->lParam);
    return FALSE;
}

std::shared_ptr<EmbeddedToolTipInfo> SearchComboBox::GetToolTip(POINT point) {
    const CXTPControlComboBoxList* list = IsPoppedUp() ? FindList() : nullptr;
    if (!list)
        return nullptr;

    const auto entry = static_cast<int>(SendMessageW(list->GetListBox(), LB_GETCURSEL, 0, 0));
    RECT rect{};
    SendMessageW(list->GetListBox(), LB_GETITEMRECT, entry, reinterpret_cast<LPARAM>(&rect));
    const std::wstring text = list->GetItemText(entry);
    const int width = list->GetPaintManager().MeasureLine(Platform::Ribbon::MeasuringDC(), text);
    if (!PtInRect(&rect, point) || width + kEntryPadding <= Width(rect))
        return nullptr;

    const auto tip = std::make_shared<EmbeddedToolTipInfo>();
    tip->text = text;
    tip->rect = rect;
    return tip;
}
