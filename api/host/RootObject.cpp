#include "api/host/RootObject.h"

#include "api/host/MarkerWindow.h"
#include "api/host/root/VeskRoot.h"
#include "api/host/server/VeskModule.h"
#include "api/util/ApiCall.h"
#include "core/log/Log.h"
#include "platform/windows/Windows.h"

using VeskCore::IVesk;

namespace {

using Info = VeskLog::Log<VeskLog::lvl::INFO>;

ComPtr<IVesk> RequestFromMarkerWindow(HWND marker, const ClientIdentityPtr& identity) {
    Info(kComRegChannel) << "Root object requested from background thread";
    const auto cookie =
        static_cast<DWORD>(SendMessageW(marker, kMarkerRootRequest, reinterpret_cast<WPARAM>(&identity), 0));
    if (!cookie)
        return nullptr;

    ComPtr<IGlobalInterfaceTable> table;
    ThrowIfFailed(VeskModule::Instance().GetGITPtr(table.Receive()));
    void* taken = nullptr;
    const HRESULT result = table->GetInterfaceFromGlobal(cookie, IVesk::kIid, &taken);
    table->RevokeInterfaceFromGlobal(cookie);
    ThrowIfFailed(result);

    ComPtr<IVesk> root;
    *root.Receive() = static_cast<IVesk*>(taken);
    return root;
}

} // namespace

ComPtr<IVesk> CreateRootObject(const ClientIdentityPtr& identity) {
    const HWND marker = GetMarkerWindow();
    if (!marker)
        return nullptr;
    if (GetWindowThreadProcessId(marker, nullptr) != GetCurrentThreadId())
        return RequestFromMarkerWindow(marker, identity);

    const auto root = MakeObject<VeskRoot>(identity);
    Info(kComRegChannel) << "Root object (" << root->GetAddressText() << ") requested by: " << root->GetClientName();
    return root;
}

HRESULT CreateRootObjectInstance(IVesk** root) {
    return ApiResult(root, [] { return MakeObject<VeskRoot>(nullptr); });
}
