#include "app/shell/splash/DialogThread.h"

#include "app/view/StartUpProgress.h"
#include "core/log/Log.h"
#include "core/system/UiLanguage.h"
#include "platform/windows/Dialogs.h"

namespace {

void RunLoggingErrors(const std::function<void()>& runDialog) try {
    GetUiLanguage().Apply();
    runDialog();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DialogThread") << "The dialog has failed: " << error.what();
}

} // namespace

DialogThread::DialogThread() : m_published(CreateEventW(nullptr, TRUE, FALSE, nullptr)) {}

DialogThread::~DialogThread() {
    if (m_thread) {
        EndDialog(m_dialog, IDCANCEL);
        WaitForSingleObject(m_thread.get(), INFINITE);
    }
    m_posted.Stop();
}

void DialogThread::Start(std::function<void()> runDialog) {
    m_thread.reset(CreateThread(std::bind_front(RunLoggingErrors, std::move(runDialog))));
    const HANDLE outcomes[] = {m_published.get(), m_thread.get()};
    if (m_thread)
        WaitForMultipleObjects(std::size(outcomes), outcomes, FALSE, INFINITE);
}

bool DialogThread::WaitPumpingMessages(HANDLE event) const {
    const HANDLE ends[] = {m_thread.get(), event};
    const DWORD count = event ? 2 : 1;
    while (m_thread && MsgWaitForMultipleObjects(count, ends, FALSE, INFINITE, QS_ALLINPUT) == WAIT_OBJECT_0 + count)
        if (!PumpPendingMessages())
            return false;
    return true;
}

void DialogThread::Publish(HWND dialog) {
    m_dialog = dialog;
    SetEvent(m_published.get());
}
