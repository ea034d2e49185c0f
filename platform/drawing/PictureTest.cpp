#include "platform/drawing/Picture.h"

#include "platform/drawing/pictures/Formats.h"
#include "platform/drawing/testing/PlainPicture.h"
#include "platform/drawing/vector/PaperGround.h"
#include "platform/sync/Clock.h"

#include <gtest/gtest.h>

#include <cairo.h>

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

/// Or the program would stand still while it moves.
TEST(Picture, StaysLongerThanItTakesToRead) {
    constexpr int kPixels = 2048 * 2048, kInBlock = 120;
    std::string frame = "!\xF9\4\0\2\0\0\0,\0\0\0\0\0\x08\0\x08\0\7"s;
    for (int pixel = 0; pixel < kPixels; pixel += kInBlock)
        frame += "\x79\x80" + std::string(kInBlock, '\0');
    frame += "\1\x81\0"s;
    const std::string repeats = "!\xFF\x0BNETSCAPE2.0\3\1\0\0\0"s;
    const auto picture =
        Platform::Picture::Decode("GIF89a\0\x08\0\x08\x80\0\0\xFF\0\0\0\0\xFF"s + repeats + frame + frame);
    ASSERT_TRUE(picture);
    UINT longest = 0;
    for (int i = 0; i < 20 && longest <= 20; ++i, picture->Frame()) // a busy machine may take away the time
        longest = picture->FrameDelay();
    EXPECT_GT(longest, 20u);
}

TEST(Picture, ShowsTheStartOfABrokenOffFile) {
    constexpr std::size_t kEnd = 12;
    const std::string file = Platform::WritePng(Testing::PlainPicture({1, 1}, RGB(0, 0, 255)));
    const auto picture = Platform::Picture::Decode(file.substr(0, file.size() - kEnd));
    ASSERT_TRUE(picture);
    EXPECT_EQ(cairo_image_surface_get_data(picture->Frame())[0], 255);
}

} // namespace
