#pragma once

#include "tools/samplecity/words/Grammar.h"

#include <array>

namespace SampleCity {

struct StreetNoun {
    /// In the order of `Case`.
    std::array<std::wstring_view, 3> cases;
    std::wstring_view abbreviation;
};

constexpr StreetNoun kStreet{{L"улица", L"улицу", L"улице"}, L"ул."};
constexpr StreetNoun kAvenue{{L"проспект", L"проспект", L"проспекту"}, L"просп."};
constexpr StreetNoun kBoulevard{{L"бульвар", L"бульвар", L"бульвару"}, L"б-р"};
constexpr StreetNoun kHighway{{L"шоссе", L"шоссе", L"шоссе"}, L"ш."};
constexpr StreetNoun kEmbankment{{L"набережная", L"набережную", L"набережной"}, L"наб."};
constexpr StreetNoun kLane{{L"переулок", L"переулок", L"переулку"}, L"пер."};
constexpr StreetNoun kPassage{{L"проезд", L"проезд", L"проезду"}, L"пр-д"};
constexpr StreetNoun kDeadEnd{{L"тупик", L"тупик", L"тупику"}, L"туп."};

} // namespace SampleCity
