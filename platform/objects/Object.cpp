#include "platform/objects/Object.h"

namespace Platform {
namespace {
std::atomic<ULONG> moduleLocks = 0;
}

ModuleLock::ModuleLock() {
    ++moduleLocks;
}

ModuleLock::~ModuleLock() {
    --moduleLocks;
}

ULONG ModuleLock::Count() {
    return moduleLocks;
}

} // namespace Platform
