#include "plugins/layers/document/Moments.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

TEST(DateTimeText, HasNoSeconds) {
    EXPECT_EQ(DateTimeText(39604 + 10.5 / 24), L"05.06.2008 10:30");
    EXPECT_EQ(DateTimeText(-1.25), L"29.12.1899 06:00");
}
