#include "api/host/MarkerWindow.h"

#include "api/host/RootObject.h"
#include "api/host/server/VeskModule.h"
#include "platform/objects/ComError.h"
#include "platform/windows/WindowObject.h"

#include <mutex>

namespace {

class VeskMarkerWindow final : public WindowObject {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_CLOSE: return 0;
        case kMarkerDestroyRequest: return OnDestroyRequest();
        case kMarkerRootRequest: return OnRootRequest(reinterpret_cast<const ClientIdentityPtr*>(wParam));
        default: return WindowObject::OnMessage(message, wParam, lParam);
        }
    }

    LRESULT OnDestroyRequest() {
        Destroy();
        return 0;
    }

    static DWORD OnRootRequest(const ClientIdentityPtr* identity) try {
        const auto root = identity && *identity ? CreateRootObject(*identity) : nullptr;
        if (!root)
            return 0;

        ComPtr<IGlobalInterfaceTable> table;
        ThrowIfFailed(VeskModule::Instance().GetGITPtr(table.Receive()));
        DWORD cookie = 0;
        ThrowIfFailed(table->RegisterInterfaceInGlobal(root.Get(), VeskCore::IVesk::kIid, &cookie));
        return cookie;
    } catch (const std::exception&) {
        return 0;
    }
};

} // namespace

HWND GetMarkerWindow() {
    // Never destroyed: at the process's end its thread may read no messages any more.
    static auto& window = *new VeskMarkerWindow;
    static std::mutex mutex;

    const std::lock_guard lock(mutex);
    if (!IsWindow(window.Handle()) && !window.Create())
        return nullptr;
    return window.Handle();
}
