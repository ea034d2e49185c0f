#include "platform/drawing/context/ObjectTable.h"

#include <atomic>
#include <mutex>

namespace Platform {
namespace {

constexpr UINT_PTR kSlotCount = 1 << 18;

/// A handle is a serial number times kSlotCount, plus the index of its slot.
struct Slot {
    std::atomic<UINT_PTR> handle;
    DrawingObject* object;
    Slot* nextFree;
};

// Nothing here is ever destroyed, so handles stay usable while static objects and other threads end.
constinit Slot slots[kSlotCount]{};
constinit std::mutex tableMutex;
constinit Slot* firstFree = nullptr;
constinit UINT_PTR slotsUsed = 0;
constinit UINT_PTR lastSerial = 0;

Slot* FindSlot(HGDIOBJ handle) {
    const auto value = reinterpret_cast<UINT_PTR>(handle);
    Slot& slot = slots[value % kSlotCount];
    return value != 0 && slot.handle.load(std::memory_order_acquire) == value ? &slot : nullptr;
}

} // namespace

HGDIOBJ RegisterObject(std::unique_ptr<DrawingObject> object) {
    const std::lock_guard lock(tableMutex);
    if (!firstFree && slotsUsed == kSlotCount)
        return Refuse<HGDIOBJ>(ERROR_NOT_ENOUGH_MEMORY);
    Slot* slot = firstFree ? std::exchange(firstFree, firstFree->nextFree) : &slots[slotsUsed++];
    const UINT_PTR handle = ++lastSerial * kSlotCount + (slot - slots);
    slot->object = object.release();
    slot->handle.store(handle, std::memory_order_release);
    return reinterpret_cast<HGDIOBJ>(handle);
}

DrawingObject* LookUpObject(HGDIOBJ handle) {
    const Slot* slot = FindSlot(handle);
    return slot ? slot->object : nullptr;
}

bool RemoveObject(HGDIOBJ handle) {
    std::unique_ptr<DrawingObject> removed; // Destroyed after the lock is released.
    const std::lock_guard lock(tableMutex);
    Slot* slot = FindSlot(handle);
    if (!slot || slot->object->isStock)
        return slot != nullptr;
    slot->handle.store(0, std::memory_order_release);
    removed.reset(std::exchange(slot->object, nullptr));
    slot->nextFree = std::exchange(firstFree, slot);
    return true;
}

} // namespace Platform
