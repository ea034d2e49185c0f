#include "platform/sync/Visit.h"

#include <exception>
#include <utility>

namespace Platform {

static thread_local Visit current;
static thread_local std::exception_ptr keptFailure;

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
    return IsRunning(nullptr) ? nullptr : current.guest->shared_from_this();
}

bool GuestCode::IsRunning(const GuestCode* owner) {
    return owner == (current.isInProgram ? nullptr : current.guest);
}

void GuestCode::RunForCaller(const std::function<void()>& work) noexcept {
    const VisitScope scope({current.guest, true});
    try {
        work();
    } catch (...) {
        if (!keptFailure) // the others may follow from it
            keptFailure = std::current_exception();
    }
}

void ThrowKeptFailure() {
    if (keptFailure)
        std::rethrow_exception(std::exchange(keptFailure, nullptr));
}

} // namespace Platform
