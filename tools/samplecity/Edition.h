#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

namespace SampleCity {

/// What may differ between two files of one city.
struct Edition {
    enum class Splash { None, Tiles, Single };

    std::chrono::year_month_day issued = std::chrono::year(2011) / 12 / 1;
    /// Seconds that the start-up dialog stays after loading; without a number it waits for the user.
    std::optional<std::uint32_t> countdown = 0;
    /// The start-up dialog's pictures. Without them there are no farewell pictures either.
    Splash splash = Splash::Tiles;
    bool feedback = true; ///< The program offers to report mistakes.
};

} // namespace SampleCity
