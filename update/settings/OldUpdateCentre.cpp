#include "update/settings/OldUpdateCentre.h"

#include "core/log/Log.h"
#include "core/registry/RegistryRead.h"
#include "update/settings/store/BuildSettings.h"
#include "update/settings/store/Keys.h"

namespace UpdateUtil::RegistryHelper {
namespace {

constexpr const wchar_t* kProductsPath =
    L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Installer\\UserData\\S-1-5-18\\Products";
constexpr DWORD kLongestKeyName = 256;

/// Accepts the value of exactly that name when it holds one of the texts.
struct KeyValuesMatchFunctor {
    bool operator()(const std::wstring& name, const std::wstring& text) const {
        const auto isHeld = [&](const std::wstring& wanted) { return text.find(wanted) != text.npos; };
        return name == wantedName && std::ranges::any_of(wantedTexts, isHeld);
    }

    std::wstring wantedName;
    std::vector<std::wstring> wantedTexts;
};

bool IsOldUpdateCentre(const VeskCommon::RegistryRead& products, const std::wstring& product) try {
    const VeskCommon::RegistryRead properties(products.Key(), product + L"\\InstallProperties");
    return properties.FindStringValueExtended(
        KeyValuesMatchFunctor{L"UninstallString", GetOldUpdateCentreProductCodes()});
} catch (const std::exception&) {
    return false;
}

} // namespace

const std::vector<std::wstring>& GetOldUpdateCentreProductCodes() {
    return GetBuildSettings().oldCentreProductCodes;
}

bool IsOldUpdateCentreInstalled() try {
    const VeskCommon::RegistryRead products(HKEY_LOCAL_MACHINE, kProductsPath);
    wchar_t product[kLongestKeyName];
    for (DWORD index = 0; RegEnumKeyW(products.Key(), index, product, kLongestKeyName) == ERROR_SUCCESS; ++index)
        if (IsOldUpdateCentre(products, product))
            return true;
    return false;
} catch (const std::exception&) {
    VeskLog::Log<VeskLog::lvl::ERROR>(kLogChannel) << "Cannot open registry key " << kProductsPath;
    return false;
}

} // namespace UpdateUtil::RegistryHelper
