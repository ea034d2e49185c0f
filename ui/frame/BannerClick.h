#pragma once

#include <cstdint>
#include <string>

/// The numbers are those of the statistics' exclusive records.
enum class BannerKind { Main = 2, Toolbar = 3 };

/// The user wants to see a banner's advertiser.
struct BannerClick {
    BannerKind kind;
    /// A row of the organisation table.
    std::uint32_t organisation;
    /// Of the search that shows it; the description is criteria XML.
    std::wstring caption;
    std::wstring description;
};
