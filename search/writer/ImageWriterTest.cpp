#include "search/writer/ImageWriter.h"

#include "search/dictionary/DictionaryUnit.h"
#include "search/dictionary/Words.h"
#include "testing/ErrorOf.h"

#include <cstring>
#include <gtest/gtest.h>

namespace UniSearch::Dictionary {
namespace {

constexpr std::uint32_t kNo = 0xFFFFFFFF;

// Worked out by hand from FORMAT.md, as 32-bit numbers. The words are "10", "2" and "мира".
// clang-format off
const std::vector<std::uint32_t> kImage = {
    0x31445356, 28, 7, 44, 3, 236, 2,               //   0 header
    0x00300031, 0x043C0032, 0x04400438, 0x0430,     //  28 letters: 10 2 мира
    0, 0x00020002, 2, 0x00010001, 3, 0x00030004,    //  44 words
    's',                                            //  68 key
    1, kNo, 0, 0, kNo, 1,                           //  72 entries
    0,                                              //  96 places
    2,                                              // 100 text
    2, 0, kNo, 1,                                   // 104 terms
    0x04000000,                                     // 120 postings
    'h',                                            // 124 key
    2, kNo, 0, 1, 0, 1, 0, kNo, 4,                  // 128 entries: house 2 comes before house 10
    1, 0,                                           // 164 places
    1, 0, kNo, 1,                                   // 172 text
    0, 0, 1, 1, kNo, 3,                             // 188 terms
    0x04000001, 0x04000000, 0x04000001,             // 212 postings
    0, 1,                                           // 224 child starts
    1,                                              // 232 children
    kNo, 68, 1, 72, 2, 96, 1, 100, 1, 104, 2, 120, 1, 0, 0, 0, 0,       // 236 tables
    0, 124, 1, 128, 3, 164, 2, 172, 4, 188, 3, 212, 3, 224, 2, 232, 1,
};
// clang-format on

std::string ErrorOfOpening(const std::vector<std::uint32_t>& image) {
    return Testing::ErrorOf([&] {
        Binary::Impl::DictionaryUnit({reinterpret_cast<const std::uint8_t*>(image.data()), image.size() * 4});
    });
}

TEST(DictionaryImage, HasTheBytesOfItsFormat) {
    const auto bytes =
        WriteImage({{"s", {}, {{{L"Мира"}, L"Мира"}}}, {"h", 0, {{{L"10", L"2"}, L"10", 1}, {{L"2"}, L"2"}}}});
    std::vector<std::uint32_t> numbers(bytes.size() / 4);
    std::memcpy(numbers.data(), bytes.data(), numbers.size() * 4);
    EXPECT_EQ(numbers, kImage);
}

TEST(DictionaryImage, DamagedFrameIsRefused) {
    EXPECT_EQ(ErrorOfOpening(kImage), "");
    const std::pair<std::size_t, std::uint32_t> kDamages[] = {
        {0, 0},   // signature
        {3, 46},  // words not aligned
        {4, kNo}, // too many words
        {6, 3},   // more tables than there are
        {59, 0},  // a table that is its own parent
        {63, 0},  // no sentinel among the entries
    };
    for (const auto& [index, value] : kDamages) {
        std::vector<std::uint32_t> image = kImage;
        image[index] = value;
        EXPECT_EQ(ErrorOfOpening(image), "search dictionary is damaged") << index;
    }
    EXPECT_EQ(ErrorOfOpening({}), "search dictionary is damaged");
}

TEST(Words, AreCutAndFolded) {
    using Words = std::vector<Word>;
    EXPECT_EQ(SplitWords(L"25к1"), (Words{u"25", u"к", u"1"}));
    EXPECT_EQ(SplitWords(L" «ЁЛКИ-палки»,WiFi\u00A0№7/2 "), (Words{u"елки", u"палки", u"wifi", u"7", u"2"}));
    EXPECT_EQ(SplitWords(L"номер: Школа номер 5"), (Words{u"номер", u"школа", u"5"}));
    EXPECT_EQ(SplitWords(L"Б-р Б.Р. пр-кт,пр-ту р-"), (Words{u"бульвар", u"б", u"р", u"проспект", u"пр", u"ту", u"р"}));
}

} // namespace
} // namespace UniSearch::Dictionary
