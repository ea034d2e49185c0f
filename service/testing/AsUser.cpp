#include "service/testing/AsUser.h"

#include "platform/sync/Sync.h"

#include <sys/syscall.h>
#include <system_error>
#include <unistd.h>

namespace {

/// The C library's functions would change all threads.
void BecomeUser(unsigned user) {
    if (syscall(SYS_setgroups, 0, nullptr) != 0 || syscall(SYS_setresgid, user, user, user) != 0 ||
        syscall(SYS_setresuid, user, user, user) != 0)
        throw std::system_error(errno, std::generic_category());
}

} // namespace

void AsUser(unsigned user, const std::function<void()>& work) {
    const HANDLE thread = CreateThread([&] {
        BecomeUser(user);
        work();
    });
    WaitForSingleObject(thread, INFINITE);
    CloseHandle(thread);
}
