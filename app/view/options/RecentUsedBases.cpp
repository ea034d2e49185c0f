#include "app/view/options/RecentUsedBases.h"

#include "core/registry/SettingsKeys.h"
#include "core/text/Conversion.h"
#include "platform/sync/WallClock.h"

#include <algorithm>
#include <boost/algorithm/string.hpp>
#include <charconv>
#include <ctime>
#include <map>

namespace {

/// Among the paths, but no time.
constexpr const wchar_t* kKeptOpen = L"KeptOpen";

const std::wstring kListSection = std::wstring(VeskCommon::kCommonSection) + L"\\RecentlyUsed";
const std::wstring kCitiesSection = kListSection + L"\\Cities";

std::shared_ptr<VeskCommon::RegistryWrite> OpenList() {
    return VeskCommon::OpenSettingsKeyWrite(kListSection);
}

std::optional<std::int64_t> ParseTime(const std::string& text) {
    std::int64_t seconds = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(seconds) : std::nullopt;
}

std::multimap<std::int64_t, std::wstring> ReadPathsByTime(const VeskCommon::RegistryRead& list) {
    std::multimap<std::int64_t, std::wstring> byTime;
    list.FindStringValue([&](const std::wstring& path, const std::wstring& text) {
        if (const auto time = ParseTime(WideToAnsi(text)))
            byTime.emplace(*time, path);
        return false;
    });
    return byTime;
}

/// Paths with the same time are listed in the order in which they were stored.
void Store(VeskCommon::RegistryWrite& list, const std::wstring& path, std::int64_t time) {
    list.DeleteValue(path);
    list.SetString(path, std::to_wstring(time));
}

} // namespace

RecentUsedBases& RecentUsedBases::Instance() {
    static RecentUsedBases& bases = *new RecentUsedBases;
    return bases;
}

RecentUsedBases::RecentUsedBases() {
    try {
        for (const auto& [time, path] : ReadPathsByTime(*OpenList()))
            m_paths.push_back(path);
    } catch (const std::runtime_error&) {
        // An empty list serves as well.
    }
}

void RecentUsedBases::Add(const std::wstring& path) try {
    std::erase(m_paths, path);
    m_paths.push_back(path);
    const auto list = OpenList();
    const std::int64_t now = GetWallClockSeconds();
    // What a clock that was ahead has stored would stay the newest for years, also to older versions.
    for (const auto& [time, other] : ReadPathsByTime(*list))
        if (time >= now)
            Store(*list, other, now - 1);
    Store(*list, path, now);
} catch (const std::runtime_error&) {
    // The list holds for this run all the same.
}

void RecentUsedBases::SetCity(const std::wstring& path, const std::wstring& name) try {
    VeskCommon::OpenSettingsKeyWrite(kCitiesSection)->SetString(path, name);
} catch (const std::runtime_error&) {
    // The path alone tells which file it is.
}

std::wstring RecentUsedBases::GetCity(const std::wstring& path) try {
    return VeskCommon::OpenSettingsKeyRead(kCitiesSection)->GetString(path, L"");
} catch (const std::runtime_error&) {
    return {};
}

bool RecentUsedBases::FindNewest(const std::function<bool(const std::wstring&)>& predicate) const {
    return std::any_of(m_paths.rbegin(), m_paths.rend(), predicate);
}

void RecentUsedBases::KeepOpen(const std::vector<std::wstring>& paths) try {
    OpenList()->SetString(kKeptOpen, boost::join(paths, L"\n"));
} catch (const std::runtime_error&) {
    // The one that is closed last opens all the same.
}

std::vector<std::wstring> RecentUsedBases::TakeKeptOpen() try {
    const auto key = OpenList();
    const std::wstring joined = key->GetString(kKeptOpen);
    key->DeleteValue(kKeptOpen);
    std::vector<std::wstring> paths;
    return boost::split(paths, joined, boost::is_any_of(L"\n"));
} catch (const std::runtime_error&) {
    return {};
}
