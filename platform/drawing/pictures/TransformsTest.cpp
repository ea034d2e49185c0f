#include "platform/drawing/pictures/Transforms.h"

#include <gtest/gtest.h>

using Platform::Filter;

namespace {

/// A line of greys.
std::vector<int> Greys(const fipWinImage& picture) {
    std::vector<int> greys;
    for (unsigned x = 0; x < picture.getWidth(); ++x)
        greys.push_back(picture.getPixelColor(x, 0).rgbGreen);
    return greys;
}

TEST(Transforms, FiltersMixNeighbours) {
    fipWinImage edge(8, 1, 8);
    for (unsigned x = 4; x < 8; ++x)
        edge.setPixelIndex(x, 0, 200);
    EXPECT_EQ(Greys(Platform::Resized(edge, {4, 3}, Filter::Bilinear)), (std::vector{0, 25, 175, 200}));
    EXPECT_EQ(Greys(Platform::Resized(edge, {4, 3}, Filter::BSpline)), (std::vector{0, 39, 161, 200}));
    EXPECT_EQ(Greys(Platform::Resized(edge, {4, 3}, Filter::Lanczos3)), (std::vector{0, 10, 190, 203}));
    EXPECT_EQ(Greys(Platform::Resized(edge, {8, 1}, Filter::BSpline)), Greys(edge));

    EXPECT_EQ(Platform::Resized(edge, {3, 3}, Filter::BSpline).getBitsPerPixel(), 24u);
    edge.paletteAlpha = {0};
    EXPECT_EQ(Platform::Resized(edge, {3, 3}, Filter::BSpline).getBitsPerPixel(), 32u);
    EXPECT_FALSE(Platform::Resized(edge, {100000, 1}, Filter::BSpline).isValid());
}

TEST(Transforms, APictureTurnsAboutItsMiddle) {
    // Its highest pixel at the left is white.
    fipWinImage picture(4, 2, 32);
    picture.Pixels(1)[0] = {255, 255, 255, 255};
    const fipWinImage quarter = Platform::Turned(picture, 90);
    ASSERT_TRUE(quarter.getWidth() == 2 && quarter.getHeight() == 4);
    EXPECT_EQ(quarter.Pixels(0)[0].rgbReserved, 255) << "lowest at the left";
    EXPECT_EQ(Platform::Turned(picture, 180).Pixels(0)[3].rgbReserved, 255);

    fipWinImage square(11, 11, 32);
    square.Pixels(5)[5] = {255, 255, 255, 255};
    const fipWinImage turned = Platform::Turned(square, 45);
    ASSERT_EQ(turned.getWidth(), 17u) << "what its corners need";
    EXPECT_EQ(turned.Pixels(8)[8].rgbReserved, 255);
}

} // namespace
