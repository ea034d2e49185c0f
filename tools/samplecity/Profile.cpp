#include "tools/samplecity/Profile.h"

namespace SampleCity {

const Profile& ProfileOf(Size size) {
    // name, radius, satellite, avenues, quarter, valley, diagonals, districts, routes, organisations, branches,
    // networks, connections
    static constexpr Profile kProfiles[] = {
        {L"Ольховец", 900, 260, 800, 430, 75, 0, 3, 6, 300, 390, 6, 1800},
        {L"Светлоречинск", 3900, 520, 1250, 680, 140, 2, 6, 40, 20'000, 26'000, 12, 12'000},
        {L"Великоозёрск", 14'400, 900, 1700, 760, 200, 6, 14, 200, 200'000, 260'000, 40, 100'000},
    };
    return kProfiles[static_cast<int>(size)];
}

} // namespace SampleCity
