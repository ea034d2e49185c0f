#include "service/CVeskServiceInstaller.h"

#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "service/CVeskInstallServiceModule.h"
#include "service/CheckedInstallation.h"
#include "strings/ServiceText.h"
#include "update/installer/RemoveOldUpdateCenter.h"
#include "update/settings/OldUpdateConfig.h"

namespace {

HRESULT FailWith(const std::wstring& description) {
    SetErrorInfo(
        0, Platform::MakeErrorInfo(description.empty() ? LoadStringResource(ServiceText::kUnknownError) : description)
               .Get());
    return E_FAIL;
}

bool HasQuote(BSTR text) {
    return BstrView(text).find(L'"') != std::wstring_view::npos;
}

} // namespace

HRESULT CVeskServiceInstaller::InstallPackage(BSTR package, BSTR sign, BSTR log) try {
    if (!package || !sign || !log || HasQuote(package) || HasQuote(log))
        return E_INVALIDARG;
    InstallCheckedPackage(BstrView(package), BstrView(sign), BstrView(log));
    CVeskInstallServiceModule::Instance().EndIfReplaced();
    SetErrorInfo(0, nullptr);
    return S_OK;
} catch (const std::exception& error) {
    return FailWith(AnsiToWide(error.what()));
} catch (...) {
    return FailWith({});
}

HRESULT CVeskServiceInstaller::UnInstallExternalClient() try {
    RemoveOldUpdateCenter();
    return S_OK;
} catch (...) {
    return E_FAIL;
}

HRESULT CVeskServiceInstaller::SaveExternalClientSettings() try {
    UpdateUtil::RegistryHelper::ImportOldUpdateClientOptions();
    return S_OK;
} catch (...) {
    return E_FAIL;
}

HRESULT CVeskServiceInstaller::InterfaceSupportsErrorInfo(const IID& iid) {
    return iid == VeskInstallServiceLib::IVeskServiceInstaller::kIid ? S_OK : S_FALSE;
}
