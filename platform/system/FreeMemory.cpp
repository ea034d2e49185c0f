#include "platform/system/FreeMemory.h"

#include <malloc.h>

namespace {

/// Smaller ones come and go too often to be cleared by the system each time.
constexpr int kLargeBlock = 4 << 20;
/// What stays at hand after the last block in use.
constexpr int kSpare = 4 * kLargeBlock;

} // namespace

void ReturnFreeMemory() {
    malloc_trim(0);
}

void KeepLargeBlocksApart() {
    mallopt(M_MMAP_THRESHOLD, kLargeBlock);
    mallopt(M_TRIM_THRESHOLD, kSpare);
}
