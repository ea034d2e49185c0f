#include "update/service/ServiceInstaller.h"

#include "platform/objects/ClassObjects.h"
#include "platform/objects/TypeLibrary.h"

using namespace VeskInstallServiceLib;

ComPtr<IVeskServiceInstaller> CreateServiceInstaller() {
    Platform::AddTypeLibrary(GetTypeLibrary());
    ComPtr<IUnknown> object;
    CoCreateInstance(CLSID_VeskServiceInstaller, nullptr, CLSCTX_ALL, IUnknown::kIid,
                     reinterpret_cast<void**>(object.Receive()));
    return object.As<IVeskServiceInstaller>();
}
