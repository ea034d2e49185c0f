#include "plugins/layers/Server.h"

#include "plugins/layers/TDM.h"
#include "plugins/layers/forms/Resources.h"
#include "plugins/shared/server/RegistrationScript.h"

using namespace LumoLayer;

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return std::make_shared<TDM>()->CreatePlugin(); });
}

extern "C" HRESULT DllRegisterServer() {
    return RunRegistrationScript(Module(), L"layer-page", &ATL::CRegObject::StringRegister);
}

extern "C" HRESULT DllUnregisterServer() {
    return RunRegistrationScript(Module(), L"layer-page", &ATL::CRegObject::StringUnregister);
}
