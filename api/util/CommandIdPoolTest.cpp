#include "api/util/CommandIdPool.h"

#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

using Testing::ErrorOf;

TEST(CommandIdPool, ReusesTheIdReleasedLastAndRunsOut) {
    CommandIdPool pool(10, 12);
    EXPECT_EQ((std::vector{pool.Allocate(), pool.Allocate()}), (std::vector<WORD>{10, 11}));

    for (const WORD id : {10, 11, 11, 12, 9, 13})
        pool.Release(id);
    EXPECT_EQ((std::vector{pool.Allocate(), pool.Allocate(), pool.Allocate()}), (std::vector<WORD>{11, 10, 12}));
    EXPECT_EQ(ErrorOf([&] { pool.Allocate(); }), "no more command ids");
}

TEST(CommandIdPool, RefusesABadRange) {
    for (const auto& range : {std::pair{0, 5}, {5, 5}, {6, 5}, {5, 0xFFFF}})
        EXPECT_EQ(ErrorOf([&] { CommandIdPool(range.first, range.second); }), "invalid command id range");
}
