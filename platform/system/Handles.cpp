#include "platform/system/Handles.h"

#include "platform/system/Errors.h"

#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace Platform {
namespace {

struct HandleTable {
    std::shared_mutex mutex;
    std::unordered_map<HANDLE, std::shared_ptr<KernelObject>> objects;
    UINT_PTR last = 0;
};

HandleTable& Table() {
    static auto& table = *new HandleTable; // static objects of the program close their handles at exit
    return table;
}

std::shared_ptr<KernelObject> Remove(HANDLE handle) {
    std::unique_lock lock(Table().mutex);
    auto node = Table().objects.extract(handle);
    return node ? std::move(node.mapped()) : nullptr;
}

} // namespace

HANDLE OpenHandle(std::shared_ptr<KernelObject> object) {
    std::unique_lock lock(Table().mutex);
    const auto handle = reinterpret_cast<HANDLE>(++Table().last);
    Table().objects.emplace(handle, std::move(object));
    return handle;
}

std::shared_ptr<KernelObject> FindKernelObject(HANDLE handle) {
    std::shared_lock lock(Table().mutex);
    const auto found = Table().objects.find(handle);
    return found == Table().objects.end() ? nullptr : found->second;
}

void ReportInvalidHandle() {
    SetLastError(ERROR_INVALID_HANDLE);
}

} // namespace Platform

BOOL CloseHandle(HANDLE handle) {
    if (Platform::Remove(handle))
        return TRUE;
    Platform::ReportInvalidHandle();
    return FALSE;
}
