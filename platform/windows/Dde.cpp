#include "platform/windows/Dde.h"

#include "platform/system/Handles.h"

using namespace Platform;

namespace {

struct PackedParameters final : KernelObject {
    PackedParameters(UINT_PTR first, UINT_PTR second) : low(first), high(second) {}

    const UINT_PTR low;
    const UINT_PTR high;
};

std::shared_ptr<PackedParameters> Find(LPARAM lParam) {
    return FromHandle<PackedParameters>(reinterpret_cast<HANDLE>(lParam));
}

} // namespace

LPARAM PackDDElParam(UINT, UINT_PTR low, UINT_PTR high) {
    return reinterpret_cast<LPARAM>(OpenHandle(std::make_shared<PackedParameters>(low, high)));
}

BOOL UnpackDDElParam(UINT, LPARAM lParam, UINT_PTR* low, UINT_PTR* high) {
    const auto packed = Find(lParam);
    *low = packed ? packed->low : 0;
    *high = packed ? packed->high : 0;
    return packed != nullptr;
}

BOOL FreeDDElParam(UINT, LPARAM lParam) {
    return Find(lParam) && CloseHandle(reinterpret_cast<HANDLE>(lParam));
}
