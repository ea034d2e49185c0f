#include "plugins/layers/Server.h"

#include "plugins/layers/TDM.h"
#include "plugins/layers/forms/Resources.h"
#include "plugins/layers/frame/TLayerPage.h"
#include "plugins/shared/server/RegistrationScript.h"

using namespace LumoLayer;

namespace {

class LayerPageFactory final : public Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) override {
        return outer ? CLASS_E_NOAGGREGATION : MakeObject<TLayerPage>()->QueryInterface(iid, result);
    }
};

} // namespace

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return std::make_shared<TDM>()->CreatePlugin(); });
}

extern "C" HRESULT DllGetClassObject(const CLSID& clsid, const IID& iid, void** result) {
    if (clsid != CLSID_LayerPage)
        return CLASS_E_CLASSNOTAVAILABLE;
    return MakeObject<LayerPageFactory>()->QueryInterface(iid, result);
}

extern "C" HRESULT DllCanUnloadNow() {
    return Platform::ModuleLock::Count() == 0 ? S_OK : S_FALSE;
}

extern "C" HRESULT DllRegisterServer() {
    return RunRegistrationScript(Module(), L"layer-page", &ATL::CRegObject::StringRegister);
}

extern "C" HRESULT DllUnregisterServer() {
    return RunRegistrationScript(Module(), L"layer-page", &ATL::CRegObject::StringUnregister);
}
