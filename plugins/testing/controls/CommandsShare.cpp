#include "plugins/testing/controls/Contained.h"
#include "plugins/testing/controls/Square.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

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
