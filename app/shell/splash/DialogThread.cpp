#include "app/shell/splash/DialogThread.h"

#include "core/log/Log.h"
#include "core/system/UiLanguage.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/ThreadLoop.h"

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
    std::vector<HANDLE> ends;
    for (const HANDLE end : {m_thread.get(), event})
        if (end)
            ends.push_back(end);
    return !m_thread || Platform::WaitInLoop({.objects = std::move(ends), .standsAlone = true});
}

void DialogThread::Publish(HWND dialog) {
    m_dialog = dialog;
    SetEvent(m_published.get());
}
