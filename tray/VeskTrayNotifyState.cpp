#include "tray/VeskTrayNotifyState.h"

#include "platform/sync/Sync.h"
#include "tray/MainProgram.h"

VeskTrayNotifyState::VeskTrayNotifyState(std::function<void(bool isRunning)> onChange)
    : m_onChange(std::move(onChange)),
      m_informEvent(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, L"Local\\VeskInformNotifier")),
      m_thread([this] { Run(); }) {
    m_thread.Start();
}

void VeskTrayNotifyState::Run() const {
    const HANDLE events[] = {m_informEvent.get(), m_thread.GetStopEvent()};
    while (WaitForMultipleObjects(std::size(events), events, FALSE, INFINITE) == WAIT_OBJECT_0) {
        ResetEvent(m_informEvent.get());
        m_onChange(IsMainProgramRunning());
    }
}
