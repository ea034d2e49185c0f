#include "api/idl/Geometry.h"
#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "plugins/testing/controls/Contained.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

ComPtr<IUnknown> MakeSquare(const Host& host, LONG side) {
    constexpr OLE_COLOR kOrange = RGB(230, 140, 40);
    const auto fill =
        Ask(host.factory, &IVeskObjectFactory::CreateSimpleFillSymbol, SimpleFillStyleSolid, kOrange, kOrange, nullptr);
    const auto size = Ask(host.factory, &IVeskObjectFactory::CreateDevSize, side, side);
    return Ask(host.factory, &IVeskObjectFactory2::CreateRasterSampleOfSymbol, size, fill.As<ISymbol>()).As<IUnknown>();
}

/// A checked command with an icon. On the ribbon it asks to be large.
class Square final : public WithAppearance<ICommandAction, ICommandState, IPropertySet> {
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
        return ApiResult(value, [] { return LONG{VeskControlStyleIconAndCaptionBelow}; });
    }
    HRESULT put_Property(BSTR, VARIANT) override { return S_FALSE; }

private:
    const Host& m_host;
    std::wstring m_name;
    ComPtr<IUnknown> m_icon;
};

class MenuButton final : public WithAppearance<ICommandPopup> {
public:
    explicit MenuButton(ComPtr<IPopupMenu> menu) : WithAppearance(L"Menu", L"Своё меню"), m_menu(std::move(menu)) {}

    HRESULT get_PopupControl(IUnknown** menu) override {
        return ApiResult(menu, [&] { return m_menu; });
    }

private:
    ComPtr<IPopupMenu> m_menu;
};

/// A group with a large button, a menu with a sub-menu, and an options button.
class CommandsShare final : public Share {
public:
    explicit CommandsShare(const Host& host) {
        const auto tab = CreateTab(host, L"Test.Commands", L"Команды");
        const auto group = Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeEx, L"Test.Buttons", L"1", L"Кнопки");
        Tell(group, &IRibbonGroup::SetIcon, MakeSquare(host, kLarge));
        Tell(group.As<IRibbonGroup2>(), &IRibbonGroup2::putref_OptionsCommand,
             MakeObject<Square>(host, L"Options", L"Параметры", kSmall).As<IUnknown>());

        const auto menu = Ask(host.factory, &IVeskObjectFactory::CreatePopupMenu);
        Tell(Ask(menu, &IMenu::AddSubMenu, L"9000test:Sub", L"Вложенное"), &IControlSet::AddControl,
             MakeObject<Square>(host, L"Item", L"Отмеченный пункт", kSmall).As<IUnknown>());

        const auto controls = group.As<IControlSet>();
        Tell(controls, &IControlSet::AddControl, MakeObject<Square>(host, L"Large", L"Большая", kLarge).As<IUnknown>());
        Tell(controls, &IControlSet::AddControl, MakeObject<MenuButton>(menu).As<IUnknown>());
    }

private:
    static constexpr LONG kSmall = 16;
    static constexpr LONG kLarge = 32;
};

const ShareRegistration<CommandsShare> registration(L"commands");

} // namespace
} // namespace TestPlugin
