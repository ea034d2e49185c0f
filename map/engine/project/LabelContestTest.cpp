#include "map/engine/project/LabelContest.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace jqMap {
namespace {

TEST(LabelContest, TurnedBoxesOverlapOnlyWhereTheyReallyDo) {
    const double half = std::sqrt(0.5);
    const LabelBox level{{0, 0}, {1, 0}, 10, 2};
    const std::pair<LabelBox, bool> cases[] = {
        {{{19, 3}, {1, 0}, 10, 2}, true},         {{{0, 4}, {-1, 0}, 10, 2}, false},
        {{{11, 0}, {0, 1}, 10, 2}, true},         {{{13, 5}, {half, half}, 10, 2}, true},
        {{{13, 5}, {half, -half}, 10, 2}, false}, {{{0, 11}, {half, half}, 10, 2}, false},
    };
    for (const auto& [box, overlaps] : cases) {
        EXPECT_EQ(level.Overlaps(box), overlaps) << box.centre.x << ' ' << box.centre.y;
        EXPECT_EQ(box.Overlaps(level), overlaps) << box.centre.x << ' ' << box.centre.y;
    }
}

TEST(LabelContest, ALabelLosesExactlyWhereItMeetsTakenRoom) {
    constexpr std::uint32_t kSide = 30;
    std::mt19937 random(1);
    const auto below = [&](int limit) { return double(random() % limit); };
    std::vector<LabelBox> taken;
    LabelContest contest;
    for (int count = 0; count < 100; ++count) {
        const double angle = below(360);
        taken.push_back({{below(3000), below(3000)}, {std::cos(angle), std::sin(angle)}, 1 + below(400), 5});
        contest.TakeRoom(taken.back());
    }
    for (std::uint32_t id = 0; id < kSide * kSide; ++id)
        contest.Add({.box = {{id % kSide * 100.0, id / kSide * 100.0}, {1, 0}, 30, 1 + below(45)}, .objectId = id});
    contest.Decide();

    for (std::size_t index = 0; index < kSide * kSide; ++index) {
        const auto meets = [&](const LabelBox& box) { return box.Overlaps(contest.GetClaim(index).box); };
        ASSERT_EQ(contest.IsGranted(index), std::ranges::none_of(taken, meets)) << index;
    }
}

TEST(LabelContest, EqualNamesStandApartAndYetAllAlongTheirStreet) {
    constexpr double kGap = 200, kHalf = 50;
    constexpr std::uint32_t kStops = 0, kStreet = 1;
    LabelContest contest;
    contest.Clear(kGap);
    for (const std::uint32_t name : {kStops, kStreet})
        for (int place = 0; place < 200; ++place) // on two carriageways in turn
            contest.Add({.box = {{place * 60.0, name * 100.0 + place % 2 * 20}, {1, 0}, kHalf, 5}, .name = name});
    contest.Decide();

    double last = 0;
    for (std::size_t index = 0; index < 400; ++index) {
        const auto& [box, rank, choice, objectId, name, covers, makeshift] = contest.GetClaim(index);
        if (name == kStops) {
            EXPECT_TRUE(contest.IsGranted(index)) << index;
        } else if (contest.IsGranted(index)) {
            EXPECT_TRUE(last == 0 || box.centre.x - last >= kGap + 2 * kHalf) << box.centre.x;
            EXPECT_LT(box.centre.x - last, 1000);
            last = box.centre.x;
        }
    }
    EXPECT_GT(last, 11000);
}

TEST(LabelContest, OneOfThreeRivalsAlwaysStays) {
    for (int x = 0; x < 1000; x += 10) {
        LabelContest contest;
        contest.Clear(200);
        for (const std::uint32_t id : {1, 2, 3})
            contest.Add({.box = {{x + id * 30.0, 0}, {1, 0}, 50, 5}, .objectId = id, .name = 1 + id % 2});
        contest.Decide();
        EXPECT_EQ(contest.IsGranted(0) + contest.IsGranted(1) + contest.IsGranted(2), 1) << x;
    }
}

TEST(LabelContest, ANameGivesWayToThoseThatWouldLoseMore) {
    for (int x = 0; x < 1000; x += 10) {
        const auto at = [x](double place) { return LabelBox{{x + place, 0}, {1, 0}, 50, 5}; };
        LabelContest contest;
        contest.Add({.box = at(0), .objectId = 1}); // beside one that bars two
        contest.Add({.box = at(70), .objectId = 2});
        contest.Add({.box = at(140), .objectId = 3});
        contest.Add({.box = at(1000), .objectId = 4}); // has another place, which its rival lacks
        contest.Add({.box = at(1200), .choice = 1, .objectId = 4});
        contest.Add({.box = at(1030), .objectId = 5});
        contest.Decide();
        std::string granted;
        for (std::size_t index = 0; index < 6; ++index)
            granted += contest.IsGranted(index) ? '+' : '-';
        EXPECT_EQ(granted, "+-+-++") << x;
    }
}

TEST(LabelContest, ANameIsWrittenWhereAWholeRowOfRivalsHasGivenWay) {
    LabelContest contest;
    for (int place = 0; place < 7; ++place)
        contest.Add({.box = {{place * 70.0, 0}, {1, 0}, 50, 5}, .rank = 7 - place});
    contest.Decide();
    for (std::size_t index = 0; index < 7; ++index)
        EXPECT_EQ(contest.IsGranted(index), index % 2 == 0) << index;
}

TEST(LabelContest, ClaimsBeyondTheReachHaveNoSay) {
    const auto grantedInRow = [](int first, bool isMinor) {
        constexpr double kFar = 1e9;
        LabelContest contest;
        for (int place = first; place < 20; ++place)
            contest.Add({.box = {{place * 70.0, 0}, {1, 0}, 50, 5}, .rank = (isMinor ? -1 : 20) - place});
        contest.Decide(isMinor ? kFar : 300, isMinor ? 300 : kFar);
        std::string granted;
        for (int place = first; place < 20; ++place)
            granted += contest.IsGranted(place - first) ? '+' : '-';
        return granted;
    };
    for (const bool isMinor : {false, true}) {
        EXPECT_EQ(grantedInRow(0, isMinor).substr(0, 5), "+-+-+");
        EXPECT_EQ(grantedInRow(0, isMinor).substr(6), grantedInRow(1, isMinor).substr(5));
    }
}

TEST(LabelContest, ARowOfDoubtfulClaimsIsNotLeftEmpty) {
    constexpr int kCount = 1000;
    LabelContest contest;
    for (int place = 0; place < kCount; ++place)
        contest.Add({.box = {{place * 70.0, 0}, {1, 0}, 50, 5}, .rank = 0});
    contest.Decide(100);
    int granted = 0;
    for (int place = 0; place < kCount; ++place)
        granted += contest.IsGranted(place);
    EXPECT_GT(granted, 300);
}

TEST(LabelContest, HeapsOfSymbolsTakeNoLongerThanTheyNeed) {
    LabelContest contest;
    for (int count = 0; count < 300'000; ++count)
        contest.TakeRoom({{count % 100 * 5.0, 0}, {1, 0}, 8, 8});
    for (std::uint32_t id = 0; id < 100; ++id)
        contest.Add({.box = {{id * 10.0, 0}, {1, 0}, 4, 4}, .objectId = id});
    contest.Decide(); // would last for minutes if symbols were compared with each other
    for (std::uint32_t id = 0; id < 100; ++id)
        EXPECT_EQ(contest.IsGranted(id), id > 50) << id;
}

} // namespace
} // namespace jqMap
