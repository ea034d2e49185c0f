#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class BaseQueryCache;
class City;
class UniSearchClientCustomized;

namespace CoolRubricator {

class MainRubricsImages;

/// What the pages' links begin with; a rubric's id follows.
constexpr std::wstring_view kRubricScreenAction = L"RubricScreen:";
constexpr std::wstring_view kOpenRubricAction = L"OpenRubric:";

// Names are plain texts, as the tables have them: that of a popular rubric begins with a space.

struct Rubric3Info {
    std::uint32_t id = 0;
    std::wstring name;
    std::uint32_t priority = 0;
};

struct MainRubricInfo {
    std::uint32_t id = 0;
    std::wstring name;
    std::wstring imageName;
    std::uint32_t priority = 0;
    std::vector<Rubric3Info> topSubRubrics;
};

/// The alias through which a rubric was found.
struct KeyWord {
    std::wstring text;
};

struct FoundedRubricInfo {
    std::uint32_t id = 0;
    std::wstring name;
    std::vector<KeyWord> keyWords; ///< None or one.
};

/// A row of two columns.
template <class T>
struct PairVal {
    T left;
    std::optional<T> right;
};

/// The right one is as long as the left one, or one shorter.
template <class T>
struct Columns {
    std::vector<PairVal<T>> Pairs() const {
        std::vector<PairVal<T>> pairs;
        for (std::size_t row = 0; row < left.size(); ++row)
            pairs.push_back({left[row], row < right.size() ? std::optional(right[row]) : std::nullopt});
        return pairs;
    }

    std::vector<T> left;
    std::vector<T> right;
};

/// The level-3 rubrics under a main one, in the order of their rows. Throws when the city lacks a table.
std::vector<Rubric3Info> EnumerateSubRubrics(BaseQueryCache& cache, std::uint32_t mainRubric);

namespace RubricatorModelStates {

/// All main rubrics, by falling priority and then by name, row after row.
struct MainScreen {
    MainScreen(City& city, const MainRubricsImages& images);

    /// The first three by falling priority and then by name.
    static std::vector<Rubric3Info> TopSubRubrics(City& city, std::uint32_t mainRubric);

    Columns<MainRubricInfo> rubrics;
};

/// The level-3 rubrics of one main rubric.
struct RubricScreen {
    RubricScreen(City& city, const MainRubricsImages& images, std::uint32_t mainRubric);

    /// Down the left column, then down the right one.
    Columns<Rubric3Info> Halves() const;

    std::wstring rubricName;
    std::wstring imageName;
    std::vector<Rubric3Info> subRubrics; ///< By name.
};

/// Where a search began.
struct PreviousScreen {
    std::variant<MainScreen, RubricScreen> screen;
    int scrollPosition = 0;
};

/// The rubrics that a text finds, the best first.
struct FoundScreen {
    /// Without a client there are none.
    FoundScreen(UniSearchClientCustomized* client, std::wstring query, PreviousScreen previous);

    std::wstring query;
    PreviousScreen previous;
    std::vector<FoundedRubricInfo> rubrics;
};

using Screen = std::variant<MainScreen, RubricScreen, FoundScreen>;

} // namespace RubricatorModelStates
} // namespace CoolRubricator
