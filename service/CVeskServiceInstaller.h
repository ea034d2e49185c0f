#pragma once

#include "platform/objects/DualInterface.h"
#include "platform/objects/ErrorInfo.h"
#include "platform/objects/Object.h"
#include "update/service/Installer.h"

/// The one class of the service. Paths are used with the caller's own rights.
class CVeskServiceInstaller final
    : public Object<DualInterface<VeskInstallServiceLib::IVeskServiceInstaller>, ISupportErrorInfo> {
public:
    HRESULT InstallPackage(BSTR package, BSTR sign, BSTR log) override;
    HRESULT UnInstallExternalClient() override;
    HRESULT SaveExternalClientSettings() override;

    HRESULT InterfaceSupportsErrorInfo(const IID& iid) override;
};
