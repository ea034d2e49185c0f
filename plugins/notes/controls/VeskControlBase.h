#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Controls.h"
#include "api/idl/Factory.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

namespace LumoNotes {

/// Where something of the plug-in's stands in the program, and how it looks there.
struct Appearance {
    std::wstring placementCode;
    std::wstring tag;
    std::wstring caption;
    std::wstring description;
    ComPtr<VeskCore::IRaster> icon;
};

/// A control or a command that shows one of the program's own controls.
template <class... Interfaces>
class VeskControlBase : public Object<VeskCore::IContainerControl, VeskCore::IControlPlacement,
                                      VeskCore::IControlAppearance, Interfaces...> {
public:
    HRESULT get_InternalControl(IUnknown** control) override {
        return ApiResult(control, [&] { return m_control; });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return m_appearance.placementCode; });
    }
    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [&] { return m_appearance.tag; });
    }
    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [&] { return m_appearance.caption; });
    }
    HRESULT get_Description(BSTR* description) override {
        return ApiResult(description, [&] { return m_appearance.description; });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] { return m_appearance.icon; });
    }

protected:
    VeskControlBase(ComPtr<VeskCore::IVeskControl> control, Appearance appearance)
        : m_control(std::move(control)), m_appearance(std::move(appearance)) {}

    const ComPtr<VeskCore::IVeskControl>& InternalControl() const { return m_control; }

    /// The host sees a change when it asks the next time.
    Appearance& GetAppearance() { return m_appearance; }

private:
    ComPtr<VeskCore::IVeskControl> m_control;
    Appearance m_appearance;
};

inline ComPtr<VeskCore::IVeskControl> CreateVeskControl(VeskCore::IBaseViewThread* view,
                                                        VeskCore::VeskControlType type) {
    const auto factory = Ask(view, &VeskCore::IBaseViewThread::get_Factory);
    return Ask(factory.As<VeskCore::IVeskObjectFactory2>(), &VeskCore::IVeskObjectFactory2::CreateVeskControl, type);
}

} // namespace LumoNotes
