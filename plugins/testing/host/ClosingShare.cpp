#include "api/idl/Geometry.h"
#include "platform/windows/Messages.h"
#include "plugins/testing/controls/Contained.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

/// A command that closes the city's window whenever it is asked for its state.
class ClosingCommand final : public WithAppearance<ICommandAction, ICommandState> {
public:
    explicit ClosingCommand(HWND frame) : WithAppearance(L"Closing", L"Уйти"), m_frame(frame) {}

    HRESULT OnCommand() override { return E_NOTIMPL; }
    HRESULT get_Available(VARIANT_BOOL* available) override { return Close(available); }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override { return Close(enabled); }
    HRESULT get_Checked(VARIANT_BOOL* checked) override { return Close(checked); }

private:
    HRESULT Close(VARIANT_BOOL* answer) const {
        return ApiResult(answer, [&] {
            SendMessageW(m_frame, WM_CLOSE, 0, 0);
            return true;
        });
    }

    const HWND m_frame;
};

class ClosingShare final : public Share {
public:
    explicit ClosingShare(const Host& host) {
        const auto group = Ask(CreateTab(host, L"Test.Closing", L"Уход"), &IRibbonTab::CreateGroup,
                               RibbonGroupTypeSimple, L"Test.Closing", L"1", L"Уход");
        Tell(group.As<IControlSet>(), &IControlSet::AddControl,
             MakeObject<ClosingCommand>(Ask(host.frame, &IBaseViewFrame::get_HWindow)).As<IUnknown>());
    }
};

/// Shows a menu while the plug-in ends.
class LastChoiceShare final : public Share {
public:
    explicit LastChoiceShare(const Host& host) : m_host(host) {}

    void Terminate() override {
        const auto menu = Ask(m_host.factory, &IVeskObjectFactory::CreatePopupMenu);
        AddCommand(menu.Get(), L"Late", L"Поздно", [host = m_host] { host.Note(L"late"); });
        Tell(menu, &IPopupMenu::Show, Ask(m_host.factory, &IVeskObjectFactory::CreateDevPoint, 900, 500), nullptr,
             nullptr);
    }

private:
    const Host m_host;
};

const ShareRegistration<ClosingShare> registration(L"closing");
const ShareRegistration<LastChoiceShare> lastChoiceRegistration(L"last-choice");

} // namespace
} // namespace TestPlugin
