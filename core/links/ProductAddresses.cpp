#include "core/links/ProductAddresses.h"

#include "core/registry/SettingsKeys.h"

#include <stdexcept>

namespace {

struct Setting {
    const wchar_t* name;
    const wchar_t* fallback;
};

/// In the order of ProductAddress.
constexpr Setting kSettings[] = {
    {L"SiteAddress", L"www.vesk.test"},
    {L"DevelopersMail", L"developers@vesk.test"},
    {L"UpdateSiteAddress", L"update.vesk.test"},
    {L"PluginsSiteAddress", L"plugins.vesk.test"},
    {L"ReviewsSiteAddress", L"reviews.vesk.test/"},
    {L"RedirectHost", L"go.vesk.test"},
};

} // namespace

std::wstring GetProductAddress(ProductAddress address) {
    const Setting& setting = kSettings[static_cast<int>(address)];
    try {
        return VeskCommon::OpenSettingsKeyRead()->GetString(setting.name, setting.fallback);
    } catch (const std::runtime_error&) {
        return setting.fallback;
    }
}
