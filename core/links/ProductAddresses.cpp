#include "core/links/ProductAddresses.h"

#include "core/registry/SettingsKeys.h"
#include "core/system/Publisher.h"

#include <stdexcept>

namespace {

struct Setting {
    const wchar_t* name;
    std::wstring fallback;
};

const Setting& SettingOf(ProductAddress address) {
    // In the order of ProductAddress.
    static const Setting kSettings[] = {
        {L"SiteAddress", L"www.vesk.test"},
        {L"DevelopersMail", L"developers@vesk.test"},
        {L"UpdateSiteAddress", L"update.vesk.test"},
        {L"PluginsSiteAddress", GetPublisher().pluginsPage},
        {L"ReviewsSiteAddress", L"reviews.vesk.test/"},
        {L"RedirectHost", L"go.vesk.test"},
    };
    return kSettings[static_cast<int>(address)];
}

} // namespace

std::wstring GetProductAddress(ProductAddress address) {
    const Setting& setting = SettingOf(address);
    try {
        return VeskCommon::OpenSettingsKeyRead()->GetString(setting.name, setting.fallback);
    } catch (const std::runtime_error&) {
        return setting.fallback;
    }
}
