#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Feedback {

/// The texts of the drafts in the settings, each with its city and a name in small letters. Any thread may call.
class DraftStore {
public:
    struct Place {
        std::wstring city;
        std::wstring name;
        auto operator<=>(const Place&) const = default;
    };

    static DraftStore& Get();

    /// Of that city, the oldest first.
    std::vector<std::wstring> GetNames(const std::wstring& city);

    /// Empty when there is none.
    std::wstring Load(const Place& place);

    /// False, with nothing changed, when the draft is not what the caller last knew of it. An empty text removes it.
    /// What the settings can't take now counts as written, and follows later.
    bool Replace(const Place& place, const std::wstring& known, const std::wstring& text);

private:
    std::wstring Read(const Place& place) const;

    std::mutex m_mutex;
    /// What the settings will take with their next change. Until then they tell what was there before.
    std::map<Place, std::wstring> m_pending;
};

} // namespace Feedback
