#include "platform/drawing/Picture.h"

#include "platform/drawing/pictures/Formats.h"
#include "platform/drawing/testing/PlainPicture.h"
#include "platform/drawing/vector/PaperGround.h"
#include "platform/sync/Clock.h"

#include <gtest/gtest.h>

#include <cairo.h>
#include <ctime>

namespace {

using namespace std::string_literals;

/// An animation of one pixel, which is red for 100 ms and then blue.
std::string Gif(const std::string& extension) {
    const std::string frame = "!\xF9\4\0\x0A\0\0\0,\0\0\0\0\1\0\1\0\0\2\2"s;
    return "GIF89a\1\0\1\0\x80\0\0\xFF\0\0\0\0\xFF"s + extension + frame + "\x44\1\0"s + frame + "\x4C\1\0;"s;
}

TEST(Picture, MovesAsOftenAsItsFileSays) {
    const std::string repeats = "!\xFF\x0BNETSCAPE2.0\3\1"s;
    const VirtualClock clock;
    for (const auto& [extension, expected] :
         {std::pair(""s, "rbbbbb"), {repeats + "\1\0\0"s, "rbrbbb"}, {repeats + "\0\0\0"s, "rbrbrb"}}) {
        const auto picture = Platform::Picture::Decode(Gif(extension));
        ASSERT_TRUE(picture);
        const auto* const pixels = cairo_image_surface_get_data(picture->Frame());
        std::string seen;
        for (int frame = 0; frame < 6; ++frame, Sleep(101)) {
            EXPECT_EQ(cairo_image_surface_get_data(picture->Frame()), pixels) << "the screen was copied";
            seen += pixels[0] ? 'b' : 'r';
            const auto* const printed = cairo_image_surface_get_data(Platform::LaidOver(0, picture->Frame()));
            EXPECT_EQ(printed[0], pixels[0]) << "an earlier frame is printed";
        }
        EXPECT_EQ(seen, expected);
        EXPECT_EQ(picture->FrameDelay() > 0, extension.ends_with("\0\0\0"s));
    }
}

/// In every other frame a pixel is blue.
std::string LargeRedGif() {
    constexpr int kPixels = 4096 * 4096, kInBlock = 120;
    const std::string frame = "!\xF9\4\0\2\0\0\0,\0\0\0\0"s;
    std::string file = "GIF89a\0\x10\0\x10\x80\0\0\xFF\0\0\0\0\xFF!\xFF\x0BNETSCAPE2.0\3\1\0\0\0"s + frame;
    file += "\0\x10\0\x10\0\7"s;
    for (int pixel = 0; pixel < kPixels; pixel += kInBlock)
        file += "\x79\x80" + std::string(kInBlock, '\0');
    return file + "\1\x81\0"s + frame + "\1\0\1\0\0\2\2\x4C\1\0;"s;
}

/// Or an open page with a large one would keep the processor busy.
TEST(Picture, RestsFarLongerThanALargeFrameTakes) {
    const VirtualClock clock;
    const auto picture = Platform::Picture::Decode(LargeRedGif());
    ASSERT_TRUE(picture);
    std::clock_t taken = 0;
    for (const bool isBlue : {true, false}) {
        Sleep(picture->FrameDelay());
        taken = -std::clock();
        cairo_surface_t* const frame = picture->Frame({1000, 500});
        taken += std::clock();
        EXPECT_EQ(cairo_image_surface_get_data(frame)[0] > 0, isBlue);
    }
    const UINT delay = picture->FrameDelay();
    EXPECT_GT(delay, 4 * taken * 1000 / CLOCKS_PER_SEC);
    for (int width = 400; width < 410; ++width)
        picture->Frame({width, width});
    EXPECT_LT(picture->FrameDelay(), 2 * delay) << "it stops while its window is resized";
}

/// A page is laid out several times while it opens, and each time it asks for all its photos.
TEST(Picture, IsReadOnceWhileItShows) {
    constexpr SIZE kPhoto{2000, 1500};
    std::vector<std::shared_ptr<Platform::Picture>> shown;
    for (int round = 0; round < 2; ++round)
        for (const COLORREF colour : {RGB(1, 0, 0), RGB(2, 0, 0), RGB(3, 0, 0)})
            shown.push_back(Platform::Picture::Decode(Platform::WriteBmp(Testing::PlainPicture(kPhoto, colour))));
    EXPECT_TRUE(std::equal(shown.begin(), shown.begin() + 3, shown.begin() + 3));
}

TEST(Picture, ShowsTheStartOfABrokenOffFile) {
    constexpr std::size_t kEnd = 12;
    const std::string file = Platform::WritePng(Testing::PlainPicture({1, 1}, RGB(0, 0, 255)));
    const auto picture = Platform::Picture::Decode(file.substr(0, file.size() - kEnd));
    ASSERT_TRUE(picture);
    EXPECT_EQ(cairo_image_surface_get_data(picture->Frame())[0], 255);
}

} // namespace
