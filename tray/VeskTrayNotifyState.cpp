#include "tray/VeskTrayNotifyState.h"

#include "platform/sync/Sync.h"
#include "tray/MainProgram.h"

/// A main program that is killed signals nothing.
constexpr DWORD kCheckInterval = 60'000;

VeskTrayNotifyState::VeskTrayNotifyState(std::function<void(bool isRunning)> onChange)
    : m_onChange(std::move(onChange)),
      m_informEvent(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, L"Local\\VeskInformNotifier")),
      m_thread([this] { Run(); }) {
    m_thread.Start();
}

void VeskTrayNotifyState::Run() const {
    const HANDLE events[] = {m_informEvent.get(), m_thread.GetStopEvent()};
    bool isRunning = false;
    for (;;) {
        const DWORD result =
            WaitForMultipleObjects(std::size(events), events, FALSE, isRunning ? kCheckInterval : INFINITE);
        if (result != WAIT_OBJECT_0 && result != WAIT_TIMEOUT)
            return;
        ResetEvent(m_informEvent.get());
        const bool wasRunning = std::exchange(isRunning, IsMainProgramRunning());
        if (result == WAIT_OBJECT_0 || isRunning != wasRunning)
            m_onChange(isRunning);
    }
}
