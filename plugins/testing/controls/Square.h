#pragma once

#include "api/idl/Geometry.h"
#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "plugins/testing/controls/Contained.h"

namespace TestPlugin {

inline ComPtr<IUnknown> MakeSquare(const Host& host, LONG side) {
    using namespace VeskCore;
    constexpr OLE_COLOR kOrange = RGB(230, 140, 40);
    const auto fill =
        Ask(host.factory, &IVeskObjectFactory::CreateSimpleFillSymbol, SimpleFillStyleSolid, kOrange, kOrange, nullptr);
    const auto size = Ask(host.factory, &IVeskObjectFactory::CreateDevSize, side, side);
    return Ask(host.factory, &IVeskObjectFactory2::CreateRasterSampleOfSymbol, size, fill.As<ISymbol>()).As<IUnknown>();
}

/// A checked command with an icon. On the ribbon it asks to be large.
class Square final : public WithAppearance<VeskCore::ICommandAction, VeskCore::ICommandState, VeskCore::IPropertySet> {
public:
    Square(const Host& host, const wchar_t* name, const wchar_t* caption, LONG side)
        : WithAppearance(name, caption), m_host(host), m_name(name), m_icon(MakeSquare(host, side)) {}

    HRESULT OnCommand() override {
        return ApiCall([&] { m_host.Note(m_name); });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] { return m_icon; });
    }

    HRESULT get_Available(VARIANT_BOOL* available) override {
        return ApiResult(available, [] { return true; });
    }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override { return get_Available(enabled); }
    HRESULT get_Checked(VARIANT_BOOL* checked) override { return get_Available(checked); }

    HRESULT get_Property(BSTR, VARIANT* value) override {
        return ApiResult(value, [] { return LONG{VeskCore::VeskControlStyleIconAndCaptionBelow}; });
    }
    HRESULT put_Property(BSTR, VARIANT) override { return S_FALSE; }

private:
    const Host& m_host;
    std::wstring m_name;
    ComPtr<IUnknown> m_icon;
};

} // namespace TestPlugin
