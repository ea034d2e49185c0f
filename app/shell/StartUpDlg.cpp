#include "app/shell/StartUpDlg.h"

#include "app/shell/startup/ExecutionParams.h"
#include "app/shell/startup/StartUpWindow.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "platform/windows/Session.h"

StartUpDlg StartUpDlg::Start(BaseViewThreadContext& context, bool allowChange) {
    auto params = std::make_unique<ExecutionParams>(*context.GetBaseReference(), allowChange);
    if (HasUser() && !IsSessionEnding() && GetFrontSplashTable(context.GetCity().GetDataFile()))
        params->thread.Start([&shared = *params, &context] { Window(shared, context).DoModal(); });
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
    SendMessageW(Handle(), Window::kRestartMessage, reinterpret_cast<WPARAM>(&context), 0);
}
