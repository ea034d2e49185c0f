#include "update/engine/UpdateUtilStrings.h"

#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/ParseXml.h"
#include "platform/programs/Resources.h"
#include "update/settings/UpdateSettings.h"

#include <tinyxml.h>

namespace UpdateUtil {
namespace {

constexpr std::size_t kTitlesInBalloon = 3;

UpdateUtilStrings ReadStrings() {
    const auto bytes = Platform::ResourceBytes(nullptr, L"ID_VESK_UPDATE_UTIL_STRINGS_XML", L"HTML");
    TiXmlDocument document;
    if (!TryParseXml(document, {bytes.begin(), bytes.end()}))
        return {};

    const auto text = [&](const char* key) {
        const TiXmlElement* element = TiXmlHandle(&document).FirstChild("strings").FirstChild(key).ToElement();
        return AnsiToWide(element ? element->GetText() : nullptr);
    };
    return {
        .needAuth = text("NEED_AUTH"),
        .authFail = text("AUTH_FAIL_DESCR"),
        .connectFail = text("CONNECT_FAIL_DESCR"),
        .tooltipChecking = text("ICON_TOOLTIP_UPDATES_DURING_TITLE"),
        .tooltipAvailableBegin = text("ICON_TOOLTIP_UPDATES_AVAILABLE_BEGIN"),
        .tooltipAvailableEnd1 = text("ICON_TOOLTIP_UPDATES_AVAILABLE_END_1"),
        .tooltipAvailableEnd2 = text("ICON_TOOLTIP_UPDATES_AVAILABLE_END_2"),
        .tooltipAvailableEnd11 = text("ICON_TOOLTIP_UPDATES_AVAILABLE_END_11"),
        .tooltipSyncFail = text("ICON_TOOLTIP_SYNCHRONIZE_FAIL"),
        .balloonHead = text("TRAY_BALLOON_UPDATES_AVAILABLE_HEAD"),
        .balloonTitle = text("TRAY_BALLOON_UPDATES_AVAILABLE_TITLE"),
    };
}

} // namespace

const UpdateUtilStrings& GetUpdateUtilStrings() {
    static const UpdateUtilStrings strings = ReadStrings();
    return strings;
}

std::wstring GetNeedAuthText() {
    return GetUpdateUtilStrings().needAuth;
}

std::wstring GetAuthFailText() {
    return GetUpdateUtilStrings().authFail;
}

std::wstring GetConnectFailText() {
    return GetUpdateUtilStrings().connectFail;
}

std::wstring GetTooltipCheckingText() {
    return GetUpdateUtilStrings().tooltipChecking;
}

std::wstring GetTooltipAvailableBeginText() {
    return GetUpdateUtilStrings().tooltipAvailableBegin;
}

std::wstring GetTooltipAvailableEnd1Text() {
    return GetUpdateUtilStrings().tooltipAvailableEnd1;
}

std::wstring GetTooltipAvailableEnd2Text() {
    return GetUpdateUtilStrings().tooltipAvailableEnd2;
}

std::wstring GetTooltipAvailableEnd11Text() {
    return GetUpdateUtilStrings().tooltipAvailableEnd11;
}

std::wstring GetTooltipSyncFailText() {
    return GetUpdateUtilStrings().tooltipSyncFail;
}

std::wstring GetBalloonHeadText() {
    return GetUpdateUtilStrings().balloonHead;
}

std::wstring GetBalloonTitleText() {
    return GetUpdateUtilStrings().balloonTitle;
}

std::wstring GetSyncStateTooltip(SynchronizeType type) {
    if (type == SynchronizeWithServer)
        return GetTooltipCheckingText();
    return type == SynchronizeFail ? GetTooltipSyncFailText() : std::wstring();
}

std::wstring GetUpdatesAvailableTooltip(unsigned count) {
    if (count == 0)
        return {};
    return GetTooltipAvailableBeginText() + L' ' +
           FormatCountWithPlural(count, GetTooltipAvailableEnd1Text(), GetTooltipAvailableEnd2Text(),
                                 GetTooltipAvailableEnd11Text());
}

std::wstring FormatCountWithPlural(unsigned count, std::wstring_view one, std::wstring_view few,
                                   std::wstring_view many) {
    return PluralCountText(static_cast<int>(count), one, few, many, /*html*/ false);
}

bool BuildUpdatesBalloonText(const SharedPackages& updates, std::wstring& title, std::wstring& body) {
    title = GetBalloonTitleText();
    body.clear();
    if (!updates)
        return false;

    std::vector<std::wstring> titles;
    for (const auto& [name, package] : *updates)
        if (RegistryHelper::IsNewerThanStatusVersion(package.parsedName))
            titles.push_back(package.title);
    if (titles.empty())
        return false;

    body = GetBalloonHeadText();
    for (std::size_t index = 0; index < std::min(titles.size(), kTitlesInBalloon); ++index)
        body.append(index == 0 ? L" " : L", ").append(titles[index]);
    body += titles.size() > kTitlesInBalloon ? L", ..." : L".";
    return true;
}

} // namespace UpdateUtil
