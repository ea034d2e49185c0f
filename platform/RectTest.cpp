#include "platform/Rect.h"

#include <gtest/gtest.h>

TEST(Rect, EmptyOperandsDoNotCount) {
    const RECT square{10, 10, 20, 20}, touching{20, 10, 30, 20}, empty{50, 50, 50, 60};
    RECT result;
    EXPECT_FALSE(IntersectRect(&result, &square, &touching));
    EXPECT_EQ(result, RECT{});
    EXPECT_TRUE(UnionRect(&result, &empty, &square));
    EXPECT_EQ(result, square);
}
