#include "plugins/layers/api/JQCommands.h"

#include "plugins/shared/api/HostValues.h"

using namespace VeskCore;

namespace LumoLayer {

/// For ApiResult, where no text means S_FALSE.
static std::optional<std::wstring> FalseIfEmpty(std::wstring text) {
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

void TJQControl::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    TakeSettings<TJQControlSettings>(*this, source);
}

void TJQControl::ClearEvents() {
    TJQImplementor::ClearEvents();
    OnGetPlacement = nullptr;
}

void TJQControl::Terminate() {
    Raster.Terminate();
    ParentControl = nullptr;
}

HRESULT TJQControl::get_ParentControl(IUnknown** parent) {
    return ApiResult(parent, [&] { return FalseIfNull(ComPtr(ParentControl ? ParentControl->Unk() : nullptr)); });
}

HRESULT TJQControl::get_Available(VARIANT_BOOL* available) {
    return ApiResult(available, [&] { return Visible; });
}

HRESULT TJQControl::get_PlacementCode(BSTR* code) {
    return ApiResult(code, [&] { return FalseIfEmpty(Adjusted(PlaceCode, OnGetPlacement, *this)); });
}

HRESULT TJQControl::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return FalseIfEmpty(Tag); });
}

HRESULT TJQControl::get_Caption(BSTR* caption) {
    return ApiResult(caption, [&] { return TextForHost(Caption); });
}

HRESULT TJQControl::get_Description(BSTR* description) {
    return ApiResult(description, [&] { return TextForHost(Description); });
}

HRESULT TJQControl::get_Icon(IUnknown** icon) {
    return ApiResult(icon, [&] { return FalseIfNull(Raster.GetUnk()); });
}

void TJQCommand::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    TakeSettings<TJQCommandSettings>(*this, source);
}

void TJQCommand::ClearEvents() {
    TJQControl::ClearEvents();
    OnClick = nullptr;
    OnGetChecked = nullptr;
    OnGetEnabled = nullptr;
}

HRESULT TJQCommand::get_Property(BSTR name, VARIANT* value) {
    return ApiResult(
        value, [&] { return BstrView(name) == L"Vesk.ButtonStyle" ? std::optional(Variant(BtnStyle)) : std::nullopt; });
}

HRESULT TJQCommand::get_Enabled(VARIANT_BOOL* enabled) {
    return ApiResult(enabled, [&] { return Adjusted(Enabled, OnGetEnabled, *this); });
}

HRESULT TJQCommand::get_Checked(VARIANT_BOOL* checked) {
    return ApiResult(checked, [&] { return Adjusted(Checked, OnGetChecked, *this); });
}

HRESULT TJQCommand::get_Accelerator(LONG* accelerator) {
    return ApiResult(accelerator, [&] { return Accelerator ? std::optional(Accelerator) : std::nullopt; });
}

HRESULT TJQCommand::OnCommand() {
    Notify(OnClick, *this);
    return S_OK;
}

HRESULT TJQMenu::AddToMenu(const ComPtr<IMenu>& menu) const {
    if (!menu)
        return E_INVALIDARG;
    for (const auto& [command, subMenu] : Items) {
        if (subMenu.Items.empty()) {
            menu->AddControl(command->Unk());
        } else if (command->Visible) {
            ComPtr<ISubMenu> added;
            menu->AddSubMenu(Bstr(command->PlaceCode).Get(), Bstr(command->Caption).Get(), added.Receive());
            subMenu.AddToMenu(added);
        }
    }
    return S_OK;
}

void TJQMenu::InitRasters(const ComPtr<IVeskObjectFactory>& factory) const {
    for (const auto& [command, subMenu] : Items) {
        command->InitRaster(factory);
        subMenu.InitRasters(factory);
    }
}

void TJQMenu::TerminateAll() const {
    for (const auto& [command, subMenu] : Items) {
        subMenu.TerminateAll();
        command->Terminate();
    }
}

void TJQMenu::ClearAllEvents() const {
    for (const auto& [command, subMenu] : Items) {
        command->ClearEvents();
        subMenu.ClearAllEvents();
    }
}

void TJQCustomPage::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    if (const auto* page = dynamic_cast<const TJQCustomPage*>(&source)) {
        Removable = page->Removable;
        OnGetControl = page->OnGetControl;
    }
}

void TJQCustomPage::ClearEvents() {
    TJQControl::ClearEvents();
    OnGetControl = nullptr;
}

void TJQCustomPage::Terminate() {
    Unregister();
    TJQControl::Terminate();
}

HRESULT TJQCustomPage::Register(const ComPtr<ICustomPageCollection>& collection) {
    if (collection)
        Unregister();
    return m_collection.Add(collection, this);
}

void TJQCustomPage::Unregister() {
    const bool removable = std::exchange(Removable, true);
    m_collection.Remove(this);
    Removable = removable;
}

void TJQCustomPage::Activate() {
    if (const auto collection = m_collection.Get())
        collection->ActivatePage(this);
}

HRESULT TJQCustomPage::get_CanRemove(VARIANT_BOOL* canRemove) {
    return ApiResult(canRemove, [&] { return Removable; });
}

HRESULT TJQCustomPage::get_Control(IUnknown** control) {
    return ApiResult(control, [&] {
        if (!OnGetControl)
            RefuseCall(E_NOTIMPL);
        return FalseIfNull(Adjusted(ComPtr<IUnknown>(), OnGetControl, *this));
    });
}

} // namespace LumoLayer
