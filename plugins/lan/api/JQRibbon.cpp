#include "plugins/lan/api/JQRibbon.h"

#include "plugins/shared/api/HostValues.h"
#include "plugins/shared/text/LatinCase.h"

using namespace VeskCore;

namespace LumoLan {

static bool IsButtonStyle(BSTR name) {
    return EqualNoLatinCase(BstrView(name), L"Vesk.ButtonStyle");
}

void TJQControl::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQControl*>(&source))
        TJQControlSettings::operator=(*other);
}

HRESULT TJQControl::get_Property(BSTR name, VARIANT* value) {
    return ApiCall(value, [&] {
        value->vt = VT_NULL;
        if (!HelpPage.empty() && BstrView(name) == L"Vesk.HelpPage") {
            *value = Variant(HelpPage).Detach();
            return S_OK;
        }
        if (!IsButtonStyle(name))
            return S_FALSE;
        *value = Variant(Style).Detach();
        return S_OK;
    });
}

HRESULT TJQControl::put_Property(BSTR name, VARIANT value) {
    return ApiCall([&] {
        if (!IsButtonStyle(name))
            return S_FALSE;
        Style = Variant(value).As(VT_I4).lVal;
        return S_OK;
    });
}

HRESULT TJQControl::get_Available(VARIANT_BOOL* available) {
    return ApiResult(available, [&] { return Available; });
}

HRESULT TJQControl::get_PlacementCode(BSTR* code) {
    return ApiResult(code, [&] { return Placement = TextForHost(Placement); });
}

HRESULT TJQControl::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return Tag = TextForHost(Tag); });
}

HRESULT TJQControl::get_Caption(BSTR* caption) {
    return ApiResult(caption, [&] { return Caption = TextForHost(Caption); });
}

HRESULT TJQControl::get_Description(BSTR* description) {
    return ApiResult(description, [&] { return Desc = TextForHost(Desc); });
}

HRESULT TJQControl::get_Icon(IUnknown** icon) {
    return ApiResult(icon, [&] { return FalseIfNull(Icon); });
}

void TJQChildControl::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    if (const auto* other = dynamic_cast<const TJQChildControl*>(&source))
        Parent = other->Parent;
}

void TJQChildControl::Terminate() {
    Parent = nullptr;
    TJQControl::Terminate();
}

HRESULT TJQChildControl::get_ParentControl(IUnknown** parent) {
    return ApiResult(parent, [&] { return FalseIfNull(Parent); });
}

void TJQCommand::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    if (const auto* other = dynamic_cast<const TJQCommand*>(&source))
        TJQCommandSettings::operator=(*other);
}

void TJQCommand::ClearEvents() {
    TJQControl::ClearEvents();
    OnClick = nullptr;
}

void TJQCommand::Terminate() {
    PopupControl = nullptr;
    TJQControl::Terminate();
}

HRESULT TJQCommand::IsQuickAccessEnabled(VARIANT_BOOL* enabled) {
    return ApiResult(enabled, [&] { return QuickAccessEnabled; });
}

HRESULT TJQCommand::get_PopupControl(IUnknown** control) {
    return ApiResult(control, [&] { return FalseIfNull(PopupControl); });
}

HRESULT TJQCommand::get_Accelerator(LONG* accelerator) {
    return ApiResult(accelerator, [&] { return Accelerator ? std::optional(Accelerator) : std::nullopt; });
}

HRESULT TJQCommand::get_Enabled(VARIANT_BOOL* enabled) {
    return ApiResult(enabled, [&] { return Enabled; });
}

HRESULT TJQCommand::get_Checked(VARIANT_BOOL* checked) {
    return ApiResult(checked, [&] { return Checked; });
}

HRESULT TJQCommand::OnCommand() {
    return ApiCall([&] { Fire(OnClick, *this); });
}

} // namespace LumoLan
