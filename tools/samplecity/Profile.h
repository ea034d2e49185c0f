#pragma once

#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// What differs between the sizes. Lengths are in metres.
struct Profile {
    std::wstring_view name;
    double radius = 0;
    double satelliteRadius = 0;
    double avenueSpacing = 0;
    /// The side of the largest piece of land that no main street crosses.
    double quarterSize = 0;
    /// From the middle of the river to an embankment.
    double valleyWidth = 0;
    std::uint32_t diagonals = 0;
    std::uint32_t districts = 0;
    std::uint32_t routes = 0;
    std::uint32_t organisations = 0;
    std::uint32_t branches = 0;
    std::uint32_t networks = 0;
    /// The houses that the networks cover, counted once for each network.
    std::uint32_t connections = 0;
};

const Profile& ProfileOf(Size size);

} // namespace SampleCity
