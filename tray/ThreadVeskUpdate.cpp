#include "tray/ThreadVeskUpdate.h"

#include "platform/sync/Sync.h"
#include "update/engine/UpdateGlobalLocker.h"

ThreadVeskUpdate::ThreadVeskUpdate(std::function<void()> onFinished)
    : m_onFinished(std::move(onFinished)),
      m_finishedEvent(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE,
                                   UpdateUtil::GetUpdateFinishedEventName())),
      m_startedEvent(
          CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, UpdateUtil::GetUpdateStartedEventName())),
      m_thread([this] { Run(); }) {
    m_thread.Start();
}

void ThreadVeskUpdate::Run() const {
    if (Await(m_startedEvent.get()) && Await(m_finishedEvent.get()))
        m_onFinished();
}

bool ThreadVeskUpdate::Await(HANDLE event) const {
    const HANDLE events[] = {event, m_thread.GetStopEvent()};
    return WaitForMultipleObjects(std::size(events), events, FALSE, INFINITE) == WAIT_OBJECT_0;
}
