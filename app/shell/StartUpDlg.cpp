#include "app/shell/StartUpDlg.h"

#include "app/shell/startup/ExecutionParams.h"
#include "app/shell/startup/StartUpWindow.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "platform/windows/Session.h"

namespace {

StartUpDlg::Window::Opening OpeningOf(BaseViewThreadContext& context) {
    const auto follow = [weak = context.weak_from_this()](const SplashLink& link) {
        if (const auto city = weak.lock())
            link.Follow(*city, SplashLink::Place::StartUp);
    };
    return {&context.GetCity().GetDataFile(), follow};
}

} // namespace

StartUpDlg StartUpDlg::Start(BaseViewThreadContext& context, bool allowChange) {
    auto params = std::make_unique<ExecutionParams>(*context.GetBaseReference(), allowChange);
    if (HasUser() && !IsSessionEnding() && GetFrontSplashTable(context.GetCity().GetDataFile()))
        params->thread.Start([&shared = *params, opening = OpeningOf(context)] { Window(shared, opening).DoModal(); });
    return StartUpDlg(std::move(params));
}

StartUpDlg::StartUpDlg(std::unique_ptr<ExecutionParams> params) : m_params(std::move(params)) {}

StartUpDlg::~StartUpDlg() = default;

HWND StartUpDlg::Handle() const {
    return m_params->thread.GetDialog();
}

void StartUpDlg::WaitPumpingMessages() const {
    m_params->thread.WaitPumpingMessages(m_params->GetChoiceEvent());
}

std::optional<std::wstring> StartUpDlg::GetChosenBase() const {
    return m_params->GetChosenBase();
}

void StartUpDlg::Restart(BaseViewThreadContext& context) const {
    const Window::Opening opening = OpeningOf(context);
    SendMessageW(Handle(), Window::kRestartMessage, reinterpret_cast<WPARAM>(&opening), 0);
}
