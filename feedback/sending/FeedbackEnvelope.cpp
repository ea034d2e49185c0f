#include "feedback/sending/FeedbackEnvelope.h"

#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "core/Exceptions.h"
#include "core/registry/SettingsKeys.h"
#include "core/system/Publisher.h"
#include "core/system/VersionInfo.h"
#include "data/format/opening_dates.h"
#include "feedback/sending/XmlFragment.h"

#include <iomanip>
#include <sstream>

namespace Feedback {
namespace {

constexpr const wchar_t* kSection = L"Common\\Feedback";
constexpr const wchar_t* kName = L"sender_name";
constexpr const wchar_t* kContacts = L"sender_contacts";
constexpr const wchar_t* kServer = L"server";

/// Of a std::tm.
constexpr int kFirstYear = 1900;

std::wstring GetVersionText() try {
    const auto [major, minor, build, revision] = VeskCommon::SplitVersion(VeskCommon::CVersionInfo().ProductVersion());
    return std::to_wstring(major) + L'.' + std::to_wstring(minor) + L'.' + std::to_wstring(build) + L'.' +
           std::to_wstring(revision);
} catch (const std::exception&) {
    return {};
}

} // namespace

std::wstring MakeFeedbackXml(const std::wstring& programInfo, const std::wstring& sender, const std::wstring& payload) {
    return MakeElementXml(L"feedback", programInfo + sender + MakeElementXml(L"data", payload));
}

std::wstring MakeProgramInfoXml(VeskCore::IBaseReference* base) {
    using VeskCore::IBaseReference;
    const std::wstring name = Ask(base, &IBaseReference::get_Name);
    const DATE issued = Ask(base, &IBaseReference::get_IssueDate);
    return MakeElementXml(
        L"program_info",
        MakeOptionalTextXml(L"version", GetVersionText()) +
            MakeElementXml(L"issue_date", FormatFeedbackDate(VeskData::kProgramIssueDate, true)) +
            MakeElementXml(L"database", MakeElementXml(L"issue_date", FormatFeedbackDate(issued, true)) +
                                            MakeTextXml(L"city_name", name)));
}

std::wstring MakeSenderXml(const std::wstring& name, const std::wstring& contacts, bool orgMember,
                           bool interestedInAdvertising) {
    if (name.empty() && contacts.empty() && !orgMember && !interestedInAdvertising)
        return {};

    std::wstring xml = L"<sender";
    if (orgMember)
        xml += LR"( org_member="yes")";
    if (interestedInAdvertising)
        xml += LR"( interested_in_advertising="yes")";
    return xml + L">" + MakeOptionalTextXml(L"name", name) + MakeOptionalTextXml(L"contacts", contacts) + L"</sender>";
}

std::wstring FormatFeedbackDate(DATE date, bool dateOnly) {
    SYSTEMTIME time{};
    if (!VariantTimeToSystemTime(date, &time))
        throw Tesvil::exception("not a date");
    return FormatFeedbackDateTm({.tm_min = time.wMinute,
                                 .tm_hour = time.wHour,
                                 .tm_mday = time.wDay,
                                 .tm_mon = time.wMonth - 1,
                                 .tm_year = time.wYear - kFirstYear},
                                dateOnly);
}

std::wstring FormatFeedbackDateTm(const std::tm& time, bool dateOnly) {
    std::wostringstream text;
    text << std::put_time(&time, dateOnly ? L"%Y.%m.%d" : L"%Y.%m.%d %H:%M");
    return text.str();
}

bool SaveSenderInfo(const std::wstring& name, const std::wstring& contacts) try {
    const auto key = VeskCommon::OpenSettingsKeyWrite(kSection);
    return key->SetString(kName, name) == ERROR_SUCCESS && key->SetString(kContacts, contacts) == ERROR_SUCCESS;
} catch (const std::exception&) {
    return false;
}

bool LoadSenderInfo(std::wstring& name, std::wstring& contacts) try {
    const auto key = VeskCommon::OpenSettingsKeyRead(kSection);
    name = key->GetString(kName);
    contacts = key->GetString(kContacts);
    return !name.empty() || !contacts.empty();
} catch (const std::exception&) {
    return false;
}

std::wstring GetFeedbackServer() try {
    const std::wstring server = VeskCommon::OpenSettingsKeyRead(kSection)->GetString(kServer, L"");
    return server.empty() ? GetPublisher().feedbackHost : server;
} catch (const std::exception&) {
    return GetPublisher().feedbackHost;
}

} // namespace Feedback
