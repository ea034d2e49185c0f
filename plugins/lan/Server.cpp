#include "plugins/lan/Server.h"

#include "platform/programs/Libraries.h"
#include "plugins/lan/TDM.h"
#include "plugins/lan/TEventHandler.h"
#include "plugins/shared/server/RegistrationScript.h"

namespace LumoLan {
namespace {

class EventHandlerFactory final : public Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) override {
        return outer ? CLASS_E_NOAGGREGATION : MakeObject<TEventHandler>()->QueryInterface(iid, result);
    }
};

HRESULT RunScript(HRESULT (ATL::CRegObject::*run)(std::wstring_view) const) {
    return RunRegistrationScript(Platform::ModuleAt(&CLSID_EventHandler), L"event-handler", run);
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
