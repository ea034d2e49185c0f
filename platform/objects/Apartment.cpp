#include "platform/objects/Apartment.h"

namespace {
thread_local DWORD threadModel = COINIT_MULTITHREADED;
thread_local unsigned initializations = 0;
} // namespace

HRESULT CoInitializeEx(void* reserved, DWORD model) {
    if (reserved || (model != COINIT_MULTITHREADED && model != COINIT_APARTMENTTHREADED))
        return E_INVALIDARG;
    if (initializations > 0 && model != threadModel)
        return RPC_E_CHANGED_MODE;
    threadModel = model;
    return ++initializations == 1 ? S_OK : S_FALSE;
}

void CoUninitialize() {
    if (initializations > 0)
        --initializations;
}
