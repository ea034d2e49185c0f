#pragma once

#include "api/idl/Controls.h"
#include "api/idl/Ribbon.h"
#include "plugins/testing/directory/Appearance.h"

namespace TestPlugin {

/// Shows a control of the program's.
template <class... Interfaces>
class Contained : public WithAppearance<VeskCore::IContainerControl, Interfaces...> {
public:
    Contained(std::wstring name, std::wstring caption, ComPtr<VeskCore::IVeskControl> control)
        : WithAppearance<VeskCore::IContainerControl, Interfaces...>(std::move(name), std::move(caption)),
          m_control(std::move(control)) {}

    HRESULT get_InternalControl(IUnknown** control) override {
        return ApiResult(control, [&] { return m_control; });
    }

protected:
    const ComPtr<VeskCore::IVeskControl>& GetControl() const { return m_control; }

private:
    ComPtr<VeskCore::IVeskControl> m_control;
};

inline ComPtr<VeskCore::IVeskControl> CreateControl(const Host& host, VeskCore::VeskControlType type) {
    return Ask(host.factory, &VeskCore::IVeskObjectFactory2::CreateVeskControl, type);
}

inline ComPtr<VeskCore::IRibbonTab> CreateTab(const Host& host, const wchar_t* tag, const wchar_t* caption) {
    const auto ribbon = Ask(host.frame, &VeskCore::IBaseViewFrame::get_MainRibbonBar);
    return Ask(ribbon, &VeskCore::IRibbonBar::CreateTab, tag, L"9000test", caption);
}

} // namespace TestPlugin
