#pragma once

#include <cstdint>
#include <string>

class BaseViewThreadContext;

namespace VeskData {
class query_splash;
}

/// Where a click on a picture of the start-up or shut-down dialog leads.
struct SplashLink {
    /// The numbers are those of the statistics.
    enum class Place { StartUp = 0, ShutDown = 1 };

    /// Of the query's present row.
    static SplashLink Read(VeskData::query_splash& query);

    bool IsClickable() const { return !article.empty(); }

    /// Counts the click and shows the article; for the UI thread. Throws when the article cannot be opened.
    void Follow(BaseViewThreadContext& context, Place place) const;

    std::uint32_t org = 0;
    std::uint32_t adFile = 0;
    std::wstring article;
};
