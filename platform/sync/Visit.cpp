#include "platform/sync/Visit.h"

namespace Platform {

static thread_local Visit current;

Visit ChangeVisit(Visit next) {
    if (next.guest != current.guest) {
        if (current.guest && current.guest->m_countThread)
            current.guest->m_countThread(-1);
        if (next.guest && next.guest->m_countThread)
            next.guest->m_countThread(1);
    }
    return std::exchange(current, next);
}

Additions* GetCallersAdditions() {
    return current.isInProgram ? current.guest->GetAdditions() : current.ofClient;
}

std::shared_ptr<GuestCode> GuestCode::GetRunning() {
    return current.guest && current.guest->IsRunning() ? current.guest->shared_from_this() : nullptr;
}

bool GuestCode::IsRunning() const {
    return current.guest == this && !current.isInProgram;
}

} // namespace Platform
