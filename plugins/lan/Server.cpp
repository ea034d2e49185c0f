#include "plugins/lan/Server.h"

#include "platform/objects/Registrar.h"
#include "platform/system/CodePages.h"
#include "platform/system/Libraries.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/RegistryBatch.h"
#include "platform/system/Resources.h"
#include "plugins/lan/TDM.h"
#include "plugins/lan/TEventHandler.h"

#include <boost/algorithm/string/replace.hpp>

namespace LumoLan {
namespace {

class EventHandlerFactory final : public Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) override {
        return outer ? CLASS_E_NOAGGREGATION : MakeObject<TEventHandler>()->QueryInterface(iid, result);
    }
};

HRESULT RunScript(HRESULT (ATL::CRegObject::*run)(std::wstring_view) const) {
    return ApiCall([&] {
        const HMODULE module = Platform::ModuleAt(&CLSID_EventHandler);
        std::wstring path =
            Platform::AskText([&](DWORD size, wchar_t* buffer) { return GetModuleFileNameW(module, buffer, size); });
        boost::replace_all(path, L"'", L"''");

        ATL::CRegObject registrar;
        registrar.AddReplacement(L"MODULE", path);
        registrar.AddReplacement(L"MODULE_DIR", path.substr(0, path.rfind(L'/')));
        const auto script = Platform::ResourceBytes(module, L"event-handler", L"REGISTRY");
        // Each start writes it all.
        Platform::RegistryBatch batch;
        ThrowIfFailed(
            (registrar.*run)(Platform::FromUtf8({reinterpret_cast<const char*>(script.data()), script.size()})));
        return HRESULT_FROM_WIN32(batch.Commit());
    });
}

} // namespace
} // namespace LumoLan

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return std::make_shared<LumoLan::TDM>()->CreatePlugin(); });
}

extern "C" HRESULT DllGetClassObject(const CLSID& clsid, const IID& iid, void** result) {
    if (clsid != LumoLan::CLSID_EventHandler)
        return CLASS_E_CLASSNOTAVAILABLE;
    return MakeObject<LumoLan::EventHandlerFactory>()->QueryInterface(iid, result);
}

extern "C" HRESULT DllCanUnloadNow() {
    return Platform::ModuleLock::Count() == 0 ? S_OK : S_FALSE;
}

extern "C" HRESULT DllRegisterServer() {
    return LumoLan::RunScript(&ATL::CRegObject::StringRegister);
}

extern "C" HRESULT DllUnregisterServer() {
    return LumoLan::RunScript(&ATL::CRegObject::StringUnregister);
}
