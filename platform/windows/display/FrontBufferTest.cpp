#include "platform/windows/display/FrontBuffer.h"

#include <gtest/gtest.h>

using namespace Platform;

namespace {

TEST(FrontBuffer, TellsWhatHasChangedInPicturesOfAnySize) {
    for (const SIZE size : {SIZE{40, 30}, SIZE{2600, 2000}}) {
        Surface drawn(size.cx, size.cy);
        const RECT all = drawn.Bounds();
        FrontBuffer shown;
        EXPECT_EQ(shown.Take(drawn, all), all);
        EXPECT_EQ(shown.Take(drawn, all), RECT{});

        const int first = size.cy / 3, last = size.cy - 2;
        drawn.Row(first)[5] = drawn.Row(last)[7] = 0x123456;
        const RECT part{1, 1, size.cx - 1, size.cy - 1};
        EXPECT_EQ(shown.Take(drawn, part), (RECT{1, first, size.cx - 1, last + 1}));
        shown.Read([&](const Surface& pixels) {
            EXPECT_EQ(pixels.Row(first)[5], 0x123456u);
            EXPECT_EQ(pixels.Row(last)[7], 0x123456u);
        });
    }
}

} // namespace
