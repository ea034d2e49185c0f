#include "data/tables/places/address_stretches.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <random>

namespace VeskData {
namespace {

TEST(AddressStretches, AnAreaGetsAllItsRowsInOrderAndFewOthers) {
    constexpr std::int32_t kHalfCity = 50'000, kReach = 3'000;
    std::mt19937 random(1);
    const auto anywhere = [&] { return static_cast<std::int32_t>(random() % (2 * kHalfCity)) - kHalfCity; };
    std::map<std::uint32_t, std::pair<std::int32_t, std::int32_t>> points;
    address_stretches stretches;
    for (std::uint32_t street = 1, row = 1; street <= 500; ++street) {
        std::int32_t x = anywhere(), y = anywhere();
        for (std::uint32_t houses = random() % 40; houses > 0; --houses, row += 1 + random() % 3) {
            points[row] = {x += 30, y -= 20};
            stretches.add(row, street, x, y);
        }
    }
    stretches.arrange();

    for (int question = 0; question < 100; ++question) {
        const std::int32_t x = anywhere(), y = anywhere();
        const spatial_bounds area{x - kReach, x + kReach, y - kReach, y + kReach};
        std::vector<std::uint32_t> inside;
        for (const auto& [row, point] : points)
            if (area.contains(point.first, point.second))
                inside.push_back(row);
        const std::vector<std::uint32_t> near = stretches.rows_near(area);
        EXPECT_EQ(std::ranges::adjacent_find(near, std::greater_equal()), near.end());
        EXPECT_TRUE(std::ranges::includes(near, inside));
        EXPECT_TRUE(std::ranges::all_of(near, [&](std::uint32_t row) { return points.contains(row); }));
        EXPECT_LT(near.size(), inside.size() + points.size() / 100);
    }
}

} // namespace
} // namespace VeskData
