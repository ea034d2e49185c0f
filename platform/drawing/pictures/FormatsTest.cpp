#include "platform/drawing/pictures/AnyFormat.h"

#include "platform/drawing/Picture.h"
#include "platform/drawing/pictures/testing/Shown.h"
#include "testing/Damage.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;
using Testing::BytesOf;
using Testing::Shown;

std::string Bytes(const auto&... values) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

std::string Header(LONG width, LONG height, WORD bits, DWORD compression = BI_RGB, DWORD colours = 0,
                   DWORD size = sizeof(BITMAPINFOHEADER)) {
    return Bytes(BITMAPINFOHEADER{size, width, height, 1, bits, compression, 0, 0, 0, colours, 0});
}

std::string Bmp(const std::string& header, const std::string& pixels) {
    return "BM" + Bytes(DWORD{0}, DWORD{0}, static_cast<DWORD>(14 + header.size())) + header + pixels;
}

/// With the pages' bitmaps one behind the other.
std::string Ico(const std::vector<std::string>& pages, WORD type = 1) {
    std::string entries, bitmaps;
    for (const std::string& page : pages) {
        entries.append(12, '\0');
        entries += Bytes(static_cast<DWORD>(6 + 16 * pages.size() + bitmaps.size()));
        bitmaps += page;
    }
    return Bytes(WORD{0}, type, static_cast<WORD>(pages.size())) + entries + bitmaps;
}

const std::string kBlackRedGreenBlue = "\0\0\0\0"
                                       "\0\0\xFF\0"
                                       "\0\xFF\0\0"
                                       "\xFF\0\0\0"s;
const std::string kMasksOf565 = Bytes(DWORD{0xF800}, DWORD{0x7E0}, DWORD{0x1F});
const std::string kMasksOf444 = Bytes(DWORD{0xF00}, DWORD{0xF0}, DWORD{0xF});
const std::string kMasksWithAlpha = Bytes(DWORD{0xFF}, DWORD{0xFF00}, DWORD{0xFF0000}, DWORD{0xFF000000});

const struct {
    const char* name;
    std::string file;
    unsigned bits;
    const char* shown;
} kBitmaps[] = {
    {"1 bit", Bmp(Header(9, 1, 1) + kBlackRedGreenBlue.substr(4, 8), "\x0F\x80\0\0"s), 1, "RRRRGGGGG"},
    {"4 bits", Bmp(Header(3, 2, 4, BI_RGB, 4) + kBlackRedGreenBlue, "\x12\x30\0\0\x33\x10\0\0"s), 4, "BBR/RGB"},
    {"8 bits, some without a colour", Bmp(Header(2, 1, 8, BI_RGB, 2) + kBlackRedGreenBlue.substr(0, 8), "\1\2\0\0"s), 8,
     "RK"},
    {"8 bits in runs", Bmp(Header(5, 3, 8, 1, 4) + kBlackRedGreenBlue, "\3\1\2\2\0\0\0\3\1\2\3\0\0\2\1\1\1\3\0\1\5\3"s),
     8, "KKKKB/RGBKK/RRRGG"},
    {"4 bits in runs", Bmp(Header(7, 2, 4, 2, 4) + kBlackRedGreenBlue, "\5\x12\0\0\0\5\x12\x31\x20\0\xFF\x33\0\1"s), 4,
     "RGBRGBB/RGRGRKK"},
    {"16 bits", Bmp(Header(3, 1, 16), Bytes(WORD{0x7C00}, WORD{0x3E0}, WORD{0x1F}, WORD{0})), 16, "RGB"},
    {"16 bits, 6 of them green",
     Bmp(Header(3, 1, 16, BI_BITFIELDS) + kMasksOf565, Bytes(WORD{0xF800}, WORD{0x7E0}, WORD{0x1F}, WORD{0})), 16,
     "RGB"},
    {"12 bits in 16",
     Bmp(Header(3, 1, 16, BI_BITFIELDS) + kMasksOf444, Bytes(WORD{0xF00}, WORD{0xF0}, WORD{0xF}, WORD{0})), 24, "RGB"},
    {"24 bits from the top", Bmp(Header(1, -2, 24), "\0\0\xFF\0\xFF\0\0\0"s), 24, "R/B"},
    {"24 bits, broken off", Bmp(Header(1, 2, 24), "\0\0\xFF\0\xFF"s), 24, "B/R"},
    {"32 bits without alpha", Bmp(Header(2, 1, 32), "\0\0\xFF\0\xFF\0\0\0"s), 32, "RB"},
    {"32 bits with alpha", Bmp(Header(2, 1, 32), "\0\0\xFF\xFF\xFF\0\0\0"s), 32, "R."},
    {"32 bits in another order",
     Bmp(Header(2, 1, 32, BI_BITFIELDS, 0, 108) + kMasksWithAlpha + std::string(52, '\0'), "\0\0\xFF\xFF\xFF\0\0\0"s),
     32, "B."},
    {"the oldest header",
     Bmp(Bytes(DWORD{12}, WORD{2}, WORD{1}, WORD{1}, WORD{1}) + "\xFF\0\0\0\0\xFF"s, "\x40\0\0\0"s), 1, "BR"},
    {"a longer old header",
     Bmp(Header(2, 1, 4, BI_RGB, 4, 64) + std::string(24, '\0') + kBlackRedGreenBlue, "\x12\0\0\0"s), 4, "RG"},
    {"pixels right behind the header", Bmp(Header(1, 1, 24), "\0\0\xFF\0"s).replace(10, 4, 4, '\0'), 24, "R"},
};

TEST(Bmp, OfAnyKindShowsItsPixels) {
    for (const auto& [name, file, bits, shown] : kBitmaps) {
        const fipWinImage picture = Platform::ReadBmp(BytesOf(file));
        EXPECT_EQ(Shown(picture), shown) << name;
        EXPECT_EQ(picture.getBitsPerPixel(), bits) << name;
        EXPECT_EQ(Platform::ReadBmpSize(BytesOf(file)), SIZE(picture.getWidth(), picture.getHeight())) << name;
    }
}

/// Of 2 x 1 pixels, the second hidden by the mask.
std::string Page(WORD bits, const std::string& coloursAndPixels) {
    return Header(2, 2, bits) + coloursAndPixels + "\x40\0\0\0"s;
}

const std::string kPageOf24Bits = Page(24, "\0\0\xFF\0\xFF\0\0\0"s);

TEST(Ico, TakesAlphaFromTheMaskWherePixelsHaveNone) {
    const struct {
        std::string page;
        const char *shown, *withAlpha;
    } cases[] = {
        {Page(1, kBlackRedGreenBlue.substr(4, 8) + "\x40\0\0\0"s), "RG", "R."},
        {Page(4, kBlackRedGreenBlue + std::string(48, '\0') + "\x12\0\0\0"s), "RG", "R."},
        {Page(16, Bytes(WORD{0x7C00}, WORD{0x3E0})), "RG", "R."},
        {kPageOf24Bits, "RG", "R."},
        {Page(32, "\0\0\xFF\0\0\xFF\0\0"s), "R.", "R."},
        {Page(32, "\0\0\xFF\0\0\xFF\0\xFF"s), ".G", ".G"},
    };
    for (const auto& [page, shown, withAlpha] : cases) {
        const std::string file = Ico({page});
        EXPECT_EQ(Shown(Platform::ReadIco(BytesOf(file), 0, false)), shown);
        EXPECT_EQ(Shown(Platform::ReadIco(BytesOf(file), 0, true)), withAlpha);
        EXPECT_EQ(Platform::ReadIcoSize(BytesOf(file)), SIZE(2, 1));
    }
}

TEST(Ico, HasPagesOfBothKinds) {
    const std::string png = Platform::WritePng(fipWinImage(3, 1, 24));
    for (const WORD type : {1, 2}) {
        const std::string file = Ico({png, kPageOf24Bits}, type);
        EXPECT_EQ(Platform::CountIcoPages(BytesOf(file)), 2);
        EXPECT_EQ(Platform::ReadIcoSize(BytesOf(file)), SIZE(3, 1));
        EXPECT_EQ(Shown(Platform::ReadIco(BytesOf(file), 0, true)), "KKK");
        EXPECT_EQ(Shown(Platform::ReadIco(BytesOf(file), 1, true)), "R.");
        EXPECT_FALSE(Platform::ReadIco(BytesOf(file), 2, true).isValid());
    }
}

TEST(Ico, TheLargestPageHasTheMostColours) {
    const std::string small = Page(32, std::string(8, '\0')), fine = Page(24, std::string(8, '\0'));
    const std::string coarse = Page(4, std::string(68, '\0')), png = Platform::WritePng(fipWinImage(2, 1, 24));
    const auto find = [](const std::vector<std::string>& pages) {
        std::string file = Ico(pages);
        for (std::size_t page = 1; page < pages.size(); ++page)
            file[6 + 16 * page] = 2;
        file[6] = 1;
        return Platform::FindLargestIcoPage(BytesOf(file));
    };
    EXPECT_EQ(find({small, coarse, fine}), 2);
    EXPECT_EQ(find({small, fine, coarse}), 1);
    EXPECT_EQ(find({small, fine, png}), 2);
    EXPECT_EQ(find({small}), 0);
}

/// An icon's largest page, and a GIF's screen, whatever its frame covers; without one, that frame.
TEST(AnyFormat, AllReadersTakeTheSamePicture) {
    std::string icon = Ico({Platform::WritePng(fipWinImage(1, 1, 24)), kPageOf24Bits});
    icon[6] = 1;
    icon[6 + 16] = 2;
    const std::string gif = "GIF89a\2\0\1\0\x80\0\0\xFF\0\0\0\0\xFF"s;
    const std::string wideFrame = ",\0\0\0\0\3\0\1\0\0\2\2\4\x0A\0;"s, smallFrame = ",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;"s;
    std::string withoutScreen = gif + ",\0\0\0\0\2\0\1\0\0\2\2\4\x0A\0;"s;
    withoutScreen[6] = withoutScreen[8] = 0;
    for (const auto& [file, shown] :
         {std::pair(icon, "R."), {gif + wideFrame, "RR"}, {gif + smallFrame, "R."}, {withoutScreen, "RR"}}) {
        EXPECT_EQ(Shown(Platform::ReadPicture(BytesOf(file), true)), shown);
        EXPECT_EQ(Platform::ReadPictureSize(BytesOf(file)), SIZE(2, 1)) << shown;
        const auto picture = Platform::Picture::Decode(file);
        EXPECT_EQ(picture ? picture->Size() : SIZE{}, SIZE(2, 1)) << shown;
    }
}

TEST(Ico, ADamagedPageTakesItsShareOfTheRoom) {
    const std::string small = Platform::WritePng(fipWinImage(1, 1, 1));
    std::string page = Platform::WritePng(fipWinImage(8192, 8192, 1));
    page[page.size() / 2] ^= 1;
    EXPECT_EQ(Platform::ReadPages(BytesOf(Ico({small, page, small}))).size(), 2u) << "The second doesn't fit.";
    EXPECT_TRUE(Platform::ReadPages(BytesOf(Ico({page, small}))).empty());
}

TEST(BmpAndIco, AreWrittenAsOtherProgramsReadThem) {
    fipWinImage picture(2, 1, 32);
    picture.Pixels(0)[0] = {0, 0, 255, 255};
    EXPECT_EQ(Platform::WriteBmp(picture),
              "BM" + Bytes(DWORD{62}, DWORD{0}, DWORD{54}) + Header(2, 1, 32) + "\0\0\xFF\xFF\0\0\0\0"s);
    EXPECT_EQ(Platform::WriteIco(picture), Bytes(WORD{0}, WORD{1}, WORD{1}) + "\2\1\0\0"s +
                                               Bytes(WORD{1}, WORD{32}, DWORD{52}, DWORD{22}) + Header(2, 2, 32) +
                                               "\0\0\xFF\xFF\0\0\0\0\x40\0\0\0"s);
    EXPECT_EQ(Platform::WriteIco(fipWinImage(257, 1, 1)), "") << "no icon is that large";

    for (const auto& [name, file, bits, shown] : kBitmaps) {
        const fipWinImage read = Platform::ReadBmp(BytesOf(file));
        EXPECT_EQ(Shown(Platform::ReadBmp(BytesOf(Platform::WriteBmp(read)))), shown) << name;
        EXPECT_EQ(Shown(Platform::ReadIco(BytesOf(Platform::WriteIco(read)), 0, true)), shown) << name;
    }
}

TEST(BmpAndIco, RefuseWhatNoPictureCanBe) {
    const std::string pixels(4000, '\1');
    for (const std::string& bitmap :
         {""s, Header(0, 1, 24), Header(-1, 1, 24), Header(1, 0, 24), Header(1, INT32_MIN, 24), Header(40000, 1, 1),
          Header(16384, 8192, 1), Header(1, 1, 2), Header(1, 1, 64), Header(1, 1, 24, 1), Header(1, 1, 24, 4)}) {
        EXPECT_FALSE(Platform::ReadBmp(BytesOf(Bmp(bitmap, pixels))).isValid());
        EXPECT_EQ(Platform::ReadBmpSize(BytesOf(Bmp(bitmap, pixels))), SIZE());
    }
    for (const std::string& file : {""s, "BM"s, Bmp(Header(1, 1, 24), ""), Bmp(Header(8000, 8000, 24), pixels)})
        EXPECT_FALSE(Platform::ReadBmp(BytesOf(file)).isValid());
    for (const std::string& file :
         {""s, "\0\0\1\0\1\0"s, Ico({Header(1, -2, 24) + pixels}), Ico({Header(1, 2, 1)}), Ico({"PNG"})})
        EXPECT_FALSE(Platform::ReadIco(BytesOf(file), 0, true).isValid());
}

TEST(BmpAndIco, SurviveDamage) {
    for (unsigned seed = 0; seed < Testing::DamageRounds(2000); ++seed) {
        const std::string bmp = Testing::Damaged(kBitmaps[seed % std::size(kBitmaps)].file, seed);
        Platform::ReadBmp(BytesOf(bmp));
        const std::string ico = Testing::Damaged(Ico({bmp.substr(std::min<std::size_t>(14, bmp.size()))}), seed);
        Platform::ReadIco(BytesOf(ico), 0, true);
    }
}

} // namespace
