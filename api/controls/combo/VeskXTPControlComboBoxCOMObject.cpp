#include "api/controls/combo/VeskXTPControlComboBoxCOMObject.h"

#include "api/controls/combo/VeskXTPControlComboBoxPersistanceGuard.h"
#include "api/util/ApiCall.h"
#include "platform/windows/ListBox.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

using namespace VeskCore;

// The entries

HRESULT VeskXTPControlComboBoxCOMObject::ResetContent() {
    return ApiCall([&] { GetBox()->ResetContent(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::AddString(BSTR text, VARIANT data, LONG* index) {
    return InsertString(text, VeskXTPControlComboBox::kNoItem, data, index);
}

HRESULT VeskXTPControlComboBoxCOMObject::InsertString(BSTR text, LONG position, VARIANT data, LONG* index) {
    return ApiResult(index, [&] { return GetBox()->InsertString(position, {std::wstring(BstrView(text)), data}); });
}

HRESULT VeskXTPControlComboBoxCOMObject::GetString(LONG index, BSTR* text) {
    return ApiResult(text, [&] {
        const auto box = GetBox();
        if (index < 0 || index >= box->GetList().GetCount())
            RefuseCall(E_FAIL);
        return box->GetList().GetItemText(index);
    });
}

HRESULT VeskXTPControlComboBoxCOMObject::GetData(LONG index, VARIANT* data) {
    return ApiResult(data, [&] { return GetBox()->GetItemData(index); });
}

HRESULT VeskXTPControlComboBoxCOMObject::DeleteString(LONG index) {
    return ApiCall([&] { GetBox()->DeleteString(index); });
}

HRESULT VeskXTPControlComboBoxCOMObject::FindStringExact(LONG start, BSTR text, LONG* index) {
    return ApiResult(index, [&] { return GetBox()->FindStringExact(start, std::wstring(BstrView(text))); });
}

HRESULT VeskXTPControlComboBoxCOMObject::FindString(LONG start, BSTR text, LONG* index) {
    return ApiResult(index, [&] { return GetBox()->FindString(start, std::wstring(BstrView(text))); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_Count(LONG* count) {
    return ApiResult(count, [&] { return GetBox()->GetList().GetCount(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::put_CurSel(LONG index) {
    return ApiCall([&] {
        const auto box = GetBox();
        box->SetCurSel(index);
        // A text that was typed goes even when the selection stays the same.
        box->SetTextOfAllCopies(box->GetEditText());
    });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_CurSel(LONG* index) {
    return ApiResult(index, [&] { return GetBox()->GetCurSel(); });
}

// The field and its drop-down

HRESULT VeskXTPControlComboBoxCOMObject::put_ComboBoxStyle(ComboBoxStyle style) {
    return ApiCall([&] {
        RequireArgument(style == ComboBoxStyleDropDown || style == ComboBoxStyleDropDownList);
        GetBox()->SetComboStyle(style == ComboBoxStyleDropDown);
    });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_ComboBoxStyle(ComboBoxStyle* style) {
    return ApiResult(style, [&] { return GetBox()->IsEditable() ? ComboBoxStyleDropDown : ComboBoxStyleDropDownList; });
}

HRESULT VeskXTPControlComboBoxCOMObject::put_DropDownWidth(LONG width) {
    return ApiCall([&] { GetBox()->GetList().SetWidth(width); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_DropDownWidth(LONG* width) {
    return ApiResult(width, [&] { return GetBox()->GetList().GetWidth(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::put_TopIndex(LONG index) {
    return ApiCall([&] { GetBox()->SendToList(LB_SETTOPINDEX, index); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_TopIndex(LONG* index) {
    return ApiResult(index, [&] { return GetBox()->SendToList(LB_GETTOPINDEX); });
}

HRESULT VeskXTPControlComboBoxCOMObject::DropDown(VARIANT_BOOL* opened) {
    return ApiResult(opened, [&] { return GetBox()->ShowDropDown(true); });
}

HRESULT VeskXTPControlComboBoxCOMObject::CloseUp(VARIANT_BOOL* closed) {
    return ApiResult(closed, [&] { return GetBox()->ShowDropDown(false); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_DroppedDown(VARIANT_BOOL* open) {
    return ApiResult(open, [&] { return GetBox()->IsPoppedUp(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_DropDownCount(LONG* count) {
    return ApiResult(count, [&] { return GetBox()->GetDropDownItemCount(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::put_DropDownCount(LONG count) {
    return ApiCall([&] { GetBox()->SetDropDownItemCount(count); });
}

// Drawing by the plug-in

bool VeskXTPControlComboBoxCOMObject::Offers(const IID& iid) const {
    return iid != ICustomDrawVeskControlComboBox::kIid || GetType() == VeskControlTypeCustomDrawComboBox;
}

HRESULT VeskXTPControlComboBoxCOMObject::SetListBoxItemDrawer(IListBoxItemDrawer* drawer) {
    return ApiCall([&] { GetBox()->SetDrawers({drawer, GetBox()->GetDrawers().editArea}); });
}

HRESULT VeskXTPControlComboBoxCOMObject::SetEditAreaDrawer(IEditAreaDrawer* drawer) {
    return ApiCall([&] { GetBox()->SetDrawers({GetBox()->GetDrawers().listBoxItem, drawer}); });
}

HRESULT VeskXTPControlComboBoxCOMObject::get_ItemHeight(LONG* height) {
    return ApiResult(height, [&] { return GetBox()->GetItemHeight(); });
}

HRESULT VeskXTPControlComboBoxCOMObject::put_ItemHeight(LONG height) {
    return ApiCall([&] { GetBox()->SetItemHeight(height); });
}

// The control

CXTPControlPtr VeskXTPControlComboBoxCOMObject::CreateXTPControl() {
    const auto box = MakeControl<RibbonControlCloneController<VeskXTPControlComboBox>>();
    box->SetEventSink(this);
    return box;
}

std::unique_ptr<VeskXTPControlPersistanceGuard> VeskXTPControlComboBoxCOMObject::NewPersistanceGuard() const {
    return std::make_unique<VeskXTPControlComboBoxPersistanceGuard>();
}

void VeskXTPControlComboBoxCOMObject::ForgetControl(CXTPControl& control) {
    auto& box = static_cast<VeskXTPControlComboBox&>(control);
    box.SetEventSink(nullptr);
    box.SetDrawers({});
}

void VeskXTPControlComboBoxCOMObject::FireDropDownState(bool opened) {
    opened ? m_events.Fire_OnDropDown() : m_events.Fire_OnCloseUp();
}

bool VeskXTPControlComboBoxCOMObject::FireKeyDown(UINT key) {
    return IsHandled([&](IStatusFeedback* feedback) { m_events.Fire_OnKeyDown(key, feedback); });
}
