#include "platform/drawing/pictures/Formats.h"

#include "platform/drawing/pictures/testing/Shown.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace {

using Testing::BytesOf;
using Testing::Shown;

std::string File(const std::string& name) {
    return Testing::ReadBytes(Testing::SourcePath("platform/drawing/pictures/testing/" + name));
}

fipWinImage Read(const std::string& name, const std::string& file) {
    return name.ends_with("png")   ? Platform::ReadPng(BytesOf(file))
           : name.ends_with("jpg") ? Platform::ReadJpeg(BytesOf(file))
                                   : Platform::ReadGif(BytesOf(file));
}

/// Written by other programs.
const struct {
    const char* name;
    unsigned bits;
    const char* shown;
} kFiles[] = {
    {"grey1.png", 1, "KKWW/WWKK"},
    {"grey2.png", 8, "KKWW/WWKK"},
    {"grey4_clear.png", 8, "KK.W"},
    {"grey8_alpha.png", 32, "K.W"},
    {"grey8_gamma.png", 8, "KKWW"},
    {"palette2.png", 8, "R.BW"},
    {"palette4_interlaced.png", 4, "KBGCRMYW/WYMRCGBK"},
    {"rgb8_clear.png", 32, "R.B"},
    {"rgb16.png", 24, "KBGCRMYW/WYMRCGBK"},
    {"rgba8_interlaced.png", 32, "KBGCRM.W/W.MRCGBK"},
    {"grey.jpg", 8, "WK"},
    {"rgb_progressive.jpg", 24, "RGBW"},
    {"cmyk.jpg", 24, "RGBW"},
    {"palette3_interlaced.gif", 32, "KBGCRMYW/KBGCRMYW/KBGCRMYW/KBGCRMYW/WYMRCGBK/WYMRCGBK/WYMRCGBK/WYMRCGBK"},
};

TEST(LibraryFormats, ReadAnyKindOfFile) {
    for (const auto& [name, bits, shown] : kFiles) {
        const fipWinImage picture = Read(name, File(name));
        EXPECT_EQ(picture.getBitsPerPixel(), bits) << name;
        EXPECT_EQ(Shown(picture, std::string(name).ends_with("jpg") ? 16 : 1), shown) << name;
    }
}

TEST(LibraryFormats, ReadTheSizeFromTheHeader) {
    EXPECT_EQ(Platform::ReadPngSize(BytesOf(File("rgb16.png").substr(0, 60))), (SIZE{8, 2}));
    EXPECT_EQ(Platform::ReadJpegSize(BytesOf(File("cmyk.jpg").substr(0, 300))), (SIZE{64, 16}));
    EXPECT_EQ(Platform::ReadGifSize(BytesOf(File("animation.gif").substr(0, 20))), (SIZE{4, 3}));
    EXPECT_EQ(Platform::ReadPngSize(BytesOf(File("cmyk.jpg"))), SIZE{});
    EXPECT_EQ(Platform::ReadJpegSize(BytesOf("")), SIZE{});
    EXPECT_EQ(Platform::ReadGifSize(BytesOf(File("rgb16.png"))), SIZE{});
}

/// A frame that comes and goes, one that leaves its place clear, one with a clear pixel, and one that leaves the
/// screen.
TEST(LibraryFormats, AnAnimationIsShownFrameByFrame) {
    const std::string file = File("animation.gif");
    fipWinImage screen;
    Platform::GifPlayer player(BytesOf(file), screen);
    const std::pair<const char*, UINT> frames[] = {{"BBBB/BBBB/BBBB", 100},
                                                   {"RRBB/RRBB/BBBB", 0},
                                                   {"BBBB/BGGB/BGGB", 30},
                                                   {"BBWW/B.WB/B..B", 30},
                                                   {"BBWW/B.WB/B..R", 30}};
    for (const int frame : {0, 1, 2, 3, 4, 2, 0, 4}) {
        EXPECT_EQ(player.Show(frame), frames[frame].second) << frame;
        EXPECT_EQ(Shown(screen), frames[frame].first) << frame;
    }
    EXPECT_FALSE(player.Show(5));
    EXPECT_TRUE(player.Show(0));
    EXPECT_EQ(Shown(screen), frames[0].first);
}

TEST(LibraryFormats, AFrameThatLacksPixelsCostsNoOther) {
    using namespace std::string_literals;
    const std::string start = "GIF89a\2\0\1\0\x80\0\0\xFF\0\0\0\0\xFF"s, frame = ",\0\0\0\0\2\0\1\0\0\2"s;
    const std::string file = start + frame + "\1\x44\0"s + frame + "\2\x4C\x0A\0;"s;
    fipWinImage screen;
    Platform::GifPlayer player(BytesOf(file), screen);
    for (const auto& [frame, shown] : {std::pair(0, "RR"), {1, "BB"}}) {
        EXPECT_TRUE(player.Show(frame));
        EXPECT_EQ(Shown(screen), shown);
    }
}

TEST(LibraryFormats, WhatIsWrittenReadsTheSame) {
    for (const auto& [name, bits, shown] : kFiles) {
        const fipWinImage picture = Read(name, File(name));
        const std::string png = Platform::WritePng(picture), jpeg = Platform::WriteJpeg(picture);
        const bool isGif = std::string(name).ends_with("gif"); // and opaque
        EXPECT_EQ(Platform::ReadPng(BytesOf(png)).getBitsPerPixel(), isGif ? 24 : bits) << name;
        EXPECT_EQ(Shown(Platform::ReadPng(BytesOf(png))), Shown(picture)) << name;
        EXPECT_EQ(Platform::ReadJpeg(BytesOf(jpeg)).getWidth(), picture.getWidth()) << name;
    }
    const std::string jpeg = Platform::WriteJpeg(Read("jpg", File("rgb_progressive.jpg")));
    EXPECT_EQ(Shown(Platform::ReadJpeg(BytesOf(jpeg)), 16), "RGBW");
    EXPECT_EQ(Platform::WritePng({}) + Platform::WriteJpeg({}), "");
}

TEST(LibraryFormats, AJpegWithoutEndIsRefused) {
    std::string file = File("rgb_progressive.jpg");
    const std::string scan = file.substr(file.rfind("\xFF\xDA"));
    for (int count = 0; count < 1000; ++count)
        file.insert(file.size() - 2, scan.substr(0, scan.size() - 2));
    EXPECT_FALSE(Platform::ReadJpeg(BytesOf(file)).isValid());
}

TEST(LibraryFormats, AnUnknownPartDoesntSpoilAJpeg) {
    std::string file = File("rgb_progressive.jpg");
    file.insert(file.find("\xFF\xDB"), "\xFF\xF0");
    EXPECT_EQ(Shown(Platform::ReadJpeg(BytesOf(file)), 16), "RGBW");
}

TEST(LibraryFormats, DamagedFilesDoNoHarm) {
    for (unsigned seed = 0; seed < Testing::DamageRounds(40); ++seed)
        for (const std::string name : {"grey4_clear.png", "palette4_interlaced.png", "rgba8_interlaced.png", "grey.jpg",
                                       "rgb_progressive.jpg", "cmyk.jpg", "palette3_interlaced.gif", "animation.gif"}) {
            const std::string file = Testing::Damaged(File(name), seed);
            Read(name, file);
            fipWinImage screen;
            for (Platform::GifPlayer player(BytesOf(file), screen); const int frame : {0, 3, 1})
                player.Show(frame);
        }
}

} // namespace
