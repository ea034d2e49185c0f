#include "plugins/layers/kml/GroupPictures.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/layers/kml/Uids.h"

#include <algorithm>
#include <array>
#include <chrono>

namespace LumoLayer {
namespace {

namespace fs = std::filesystem;

/// Since the computer's start, as a file's time: all other clocks can jump. No file is as old as that. Older programs
/// lack GetTickCount64, and would refuse the plug-in.
fs::file_time_type UptimeForFiles() {
    constexpr std::chrono::sys_time<fs::file_time_type::duration> kOrigin =
        std::chrono::sys_days(std::chrono::January / 1 / 1990);
    return fs::file_time_type::clock::from_sys(kOrigin) + std::chrono::steady_clock::now().time_since_epoch();
}

} // namespace

std::wstring GroupPictures::FolderOf(const std::wstring& city, std::uint64_t groupUid) {
    return std::wstring(kStart) + UidText(std::hash<std::wstring>()(city + L'/' + UidText(groupUid))) + L'/';
}

std::wstring GroupPictures::PlaceOf(const std::wstring& link) {
    const std::wstring name = ExtractBareFileName(link);
    const std::wstring folder = link.substr(0, std::max(link.size() - name.size(), std::size_t(1)) - 1);
    const std::wstring last = folder.substr(folder.find_last_of(L"/\\") + 1);
    return last.starts_with(kStart) && !name.empty() ? last + L'/' + name : name;
}

std::wstring GroupPictures::Add(const std::wstring& folder, std::wstring_view name, const std::string& file) {
    const std::wstring own = std::to_wstring(std::hash<std::string>()(file)) + L'_' + std::wstring(WithoutNumber(name));
    m_names[folder].insert(Platform::ToUtf8(own));
    return folder + own;
}

void GroupPictures::AddFrom(const std::wstring& folder, std::wstring_view html) {
    std::set<std::string>& names = m_names[folder];
    for (std::size_t at = 0; (at = html.find(folder, at)) != html.npos;) {
        at += folder.size();
        names.insert(Platform::ToUtf8(html.substr(at, html.find(L'"', at) - at)));
    }
}

void GroupPictures::MarkAsNew(const std::wstring& picture) {
    std::error_code ignored; // then it only has less time
    fs::last_write_time(Platform::NativePath(picture), UptimeForFiles(), ignored);
}

void GroupPictures::DropOthers(const std::wstring& pictures) const {
    std::error_code ignored; // what remains goes after the next save
    const std::array clocks{UptimeForFiles(), fs::file_time_type::clock::now()}; // older versions mark none
    const auto isNew = [&](fs::file_time_type time) {
        return std::ranges::any_of(clocks,
                                   [&](auto now) { return time <= now && now - time < std::chrono::minutes(10); });
    };
    for (const auto& [folder, names] : m_names)
        for (const fs::directory_entry& entry :
             fs::directory_iterator(Platform::NativePath(pictures + folder), ignored))
            if (!names.contains(entry.path().filename().native()) && !isNew(entry.last_write_time(ignored)))
                fs::remove(entry.path(), ignored);
}

} // namespace LumoLayer
