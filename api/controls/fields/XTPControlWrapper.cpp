#include "api/controls/fields/XTPControlWrapper.h"

#include "api/util/ApiCall.h"

using namespace VeskCore;

static_assert(static_cast<int>(ButtonStyle::IconAndCaptionBelow) == VeskControlStyleIconAndCaptionBelow);

void VeskXTPControlPersistanceGuard::Save(const CXTPControl& control) {
    m_style = control.GetStyle();
    m_width = control.GetWidth();
    m_height = control.GetHeight();
}

void VeskXTPControlPersistanceGuard::Restore(CXTPControl& control) const {
    control.SetStyle(m_style);
    control.SetWidth(m_width);
    control.SetHeight(m_height);
}

HRESULT XTPControlWrapper::get_ControlType(VeskControlType* type) {
    return ApiResult(type, [&] { return m_type; });
}

HRESULT XTPControlWrapper::get_Style(VeskControlStyle* style) {
    return ApiResult(style, [&] { return GetControl()->GetStyle(); });
}

HRESULT XTPControlWrapper::put_Style(VeskControlStyle style) {
    return ApiCall([&] {
        RequireArgument(style >= VeskControlStyleAutomatic && style <= VeskControlStyleIconAndCaptionBelow);
        GetControl()->SetStyle(static_cast<ButtonStyle>(style));
    });
}

HRESULT XTPControlWrapper::get_Focused(VARIANT_BOOL* focused) {
    return ApiResult(focused, [&] { return GetControl()->IsFocused(); });
}

HRESULT XTPControlWrapper::put_Focused(VARIANT_BOOL focused) {
    return ApiCall([&] { GetControl()->SetFocused(focused != VARIANT_FALSE); });
}

HRESULT XTPControlWrapper::get_Width(LONG* width) {
    return ApiResult(width, [&] { return GetControl()->GetWidth(); });
}

HRESULT XTPControlWrapper::put_Width(LONG width) {
    return ApiCall([&] { GetControl()->SetWidth(width); });
}

HRESULT XTPControlWrapper::get_Height(LONG* height) {
    return ApiResult(height, [&] { return GetControl()->GetHeight(); });
}

HRESULT XTPControlWrapper::put_Height(LONG height) {
    return ApiCall([&] { GetControl()->SetHeight(height); });
}

CXTPControlPtr XTPControlWrapper::GetControl() {
    if (m_control)
        return m_control;

    const CXTPControlPtr control = m_control = CreateXTPControl();
    if (const auto guard = m_guard)
        guard->Restore(*control);
    return control;
}

void XTPControlWrapper::OnControlReleased(const CXTPControl& control) {
    if (&control != m_control.get())
        return;

    m_guard = NewPersistanceGuard();
    m_guard->Save(control);
    ReleaseControl();
}

void XTPControlWrapper::Disconnect() {
    if (m_control)
        OnControlReleased(*m_control);
    if (m_guard)
        m_guard->ReleaseReferences();
}

void XTPControlWrapper::ReleaseControl() {
    if (const CXTPControlPtr control = std::exchange(m_control, nullptr))
        ForgetControl(*control);
}

std::unique_ptr<VeskXTPControlPersistanceGuard> XTPControlWrapper::NewPersistanceGuard() const {
    return std::make_unique<VeskXTPControlPersistanceGuard>();
}
