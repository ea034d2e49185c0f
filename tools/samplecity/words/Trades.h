#pragma once

#include <string_view>
#include <vector>

namespace SampleCity {

/// What a firm's name sounds like. `Numbered` ones are called "Школа №5".
enum class Flavour { Food, Shop, Beauty, Health, Tech, Building, Auto, Business, Leisure, Children, Numbered };
/// Where a trade finds its rooms.
enum class Venue { Shopfront, Office, Works, Clinic, Hall, School, Kindergarten };
enum class Hours { Office, Shop, Evening, Always };

/// A rubric of the third level, and what its firms are like.
struct Trade {
    /// That of a popular rubric begins with a space.
    std::wstring_view name;
    /// What one such firm is called.
    std::wstring_view noun;
    Flavour flavour;
    Venue venue;
    Hours hours;
    /// How common it is.
    double weight;
    /// Lists for `Words`.
    std::wstring_view keywords = {};
    std::wstring_view aliases = {};
};

struct TradeGroup {
    std::wstring_view name;
    std::vector<Trade> trades;
};

struct TradeSection {
    std::wstring_view name;
    std::vector<TradeGroup> groups;
};

/// The rubrics in their three levels, in no particular order. One group has no trades.
const std::vector<TradeSection>& TradeSections();

} // namespace SampleCity
