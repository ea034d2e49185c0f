#include "platform/sync/Visit.h"

#include <atomic>

namespace Platform {

static thread_local Visit current;

Visit ChangeVisit(Visit next) {
    if (next.guest != current.guest) {
        if (current.guest)
            current.guest->CountThread(-1);
        if (next.guest)
            next.guest->CountThread(1);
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

void GuestCode::CountThread(int change) {
    std::atomic_ref(*m_threads).fetch_add(static_cast<char>(change), std::memory_order_relaxed);
}

} // namespace Platform
