#include "plugins/layers/kml/GroupPictures.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/layers/kml/Uids.h"

namespace LumoLayer {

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

void GroupPictures::DropOthers(const std::wstring& pictures) const {
    namespace fs = std::filesystem;
    const auto latest = fs::file_time_type::clock::now() - std::chrono::minutes(10);
    std::error_code ignored; // what remains goes after the next save
    for (const auto& [folder, names] : m_names)
        for (const fs::directory_entry& entry :
             fs::directory_iterator(Platform::NativePath(pictures + folder), ignored))
            if (!names.contains(entry.path().filename().native()) && entry.last_write_time(ignored) < latest)
                fs::remove(entry.path(), ignored);
}

} // namespace LumoLayer
