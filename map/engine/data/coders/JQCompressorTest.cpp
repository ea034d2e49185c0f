#include "map/engine/data/coders/JQCompressor.h"

#include "map/engine/data/coders/JQShapeCompressor.h"
#include "map/engine/data/coders/JQTextCompressor.h"
#include "map/engine/data/stream/JQMemoryStream.h"
#include "map/engine/data/testing/ErrorText.h"
#include "map/engine/data/testing/ShapeText.h"

#include <gtest/gtest.h>

namespace jqMap::jqcmp {
namespace {

using Bytes = std::vector<std::uint8_t>;
using Texts = std::vector<std::string>;
using Numbers = std::vector<std::int32_t>;
using namespace std::literals;

/// Bits in the order of the stream; spaces are for the reader.
Bytes Bits(std::string_view text) {
    Bytes bytes;
    std::size_t count = 0;
    for (const char bit : text) {
        if (bit == ' ')
            continue;
        bytes.resize(count / 8 + 1);
        bytes.back() |= (bit - '0') << count++ % 8;
    }
    return bytes;
}

BitReader ReaderOf(Bytes bytes) {
    JQMemoryInputStream input(std::move(bytes));
    return BitReader(input);
}

Bytes Written(const std::function<void(BitWriter&)>& write) {
    JQMemoryOutputStream output;
    BitWriter writer(output);
    write(writer);
    writer.Flush();
    return output.GetBytes();
}

Bytes Compressed(JQCompressor&& coder, const std::vector<JQValue>& values) {
    return Written([&](BitWriter& writer) { coder.Compress(values, writer); });
}

template <class Value>
std::vector<Value> Decoded(JQCompressor&& coder, Bytes bytes, std::size_t rows) {
    BitReader reader = ReaderOf(std::move(bytes));
    coder.LoadTables(reader);
    std::vector<Value> values(rows);
    for (Value& value : values) {
        bool isNull = false;
        EXPECT_TRUE(coder.Decode(&value, isNull));
    }
    return values;
}

std::string ErrorOf(const std::function<void()>& action) {
    return Testing::ErrorText<JqException>(action);
}

TEST(BitStreams, NumbersLieLowBitsFirst) {
    const Bytes bytes = Bits("000101 100000  000000  101  1" + std::string(30, '0') + "1");
    EXPECT_EQ(bytes, Written([](BitWriter& writer) {
                  writer.WriteVarUInt(40);
                  writer.WriteVarUInt(0);
                  writer.WriteBits(0xFD, 3);
                  writer.WriteBits(0x80000001, 32);
              }));

    BitReader reader = ReaderOf(bytes);
    EXPECT_EQ(reader.ReadVarUInt(), 40u);
    EXPECT_EQ(reader.ReadVarUInt(), 0u);
    EXPECT_EQ(reader.ReadBits(0), 0u);
    EXPECT_EQ(reader.ReadBits(3), 5u);
    EXPECT_EQ(reader.ReadBits(32), 0x80000001u);
    EXPECT_THROW(reader.ReadBits(4), JqException);
    EXPECT_THROW(reader.ReadRaw(UINT32_MAX), JqException);
    reader.Reset(0);
    EXPECT_EQ(reader.ReadVarUInt(), 40u);
    EXPECT_THROW(ReaderOf(Bytes(20, 0xFF)).ReadVarUInt(), JqException);
}

TEST(Huffman, TreesHaveTheBitsWorkedOutByHand) {
    const struct {
        std::vector<std::uint32_t> counts;
        std::string tableAndCodes;
    } cases[] = {
        {{7}, "100000 100000  0"},
        {{4, 4}, "010000 100000  01 10  1 0   0 1"},
        {{1, 1, 2}, "110000 010000  010 100 001 110  01 10 00   10 11 0"},
    };
    for (const auto& [counts, bits] : cases) {
        const JQHuffmanTree built = BuildHuffmanTree(counts);
        EXPECT_EQ(Bits(bits), Written([&, size = counts.size()](BitWriter& writer) {
                      built.WriteTable(writer);
                      for (std::uint32_t index = 0; index < size; ++index)
                          built.WriteCode(index, writer);
                  }));

        BitReader reader = ReaderOf(Bits(bits));
        JQHuffmanTree loaded;
        loaded.loadTable(reader);
        for (std::uint32_t index = 0; index < counts.size(); ++index)
            EXPECT_EQ(loaded.Decode(reader), index) << bits;
    }
    EXPECT_THROW(BuildHuffmanTree({}), JqException);
}

TEST(Huffman, CodesLongerThanAWordDecode) {
    std::vector<std::uint32_t> counts{1, 1};
    while (counts.size() < 45)
        counts.push_back(counts.back() + counts[counts.size() - 2]);
    const JQHuffmanTree built = BuildHuffmanTree(counts);
    BitReader reader = ReaderOf(Written([&](BitWriter& writer) {
        built.WriteTable(writer);
        for (std::uint32_t index = 0; index < counts.size(); ++index)
            built.WriteCode(index, writer);
    }));
    JQHuffmanTree loaded;
    loaded.loadTable(reader);
    for (std::uint32_t index = 0; index < counts.size(); ++index)
        EXPECT_EQ(loaded.Decode(reader), index);
}

TEST(Huffman, DamagedTablesAreRefused) {
    const std::pair<const char*, const char*> cases[] = {
        {"no symbols", "000000 100000"},
        {"leaves of 33 bits", "100000 100001 100000"},
        {"a loop", "110000 010000  010 100 001 100  01 10 00"},
        {"a child beyond the leaves", "110000 010000  010 100 101 110  01 10 00"},
        {"more nodes than bits", "111111 111111 111111 111111 111110 100000"},
        {"a leaf beyond the symbols", "100000 100000 1  100000 000000"},
        {"a symbol that is no integer's", "100000 100000 0  100000 001111 110000"},
    };
    for (const auto& [what, tree] : cases) {
        const Bytes block = Bits("000 1 000000 "s + tree);
        EXPECT_EQ(ErrorOf([&] { Decoded<std::int32_t>(JQIntegerCompressor(), block, 1); }),
                  "JQHuffmanTree::loadTable corrupted stream")
            << what;
    }
}

TEST(IntegerCoder, SymbolsAndExtraBitsAreThoseWorkedOutByHand) {
    const std::string ones(29, '1');
    const std::pair<std::int32_t, std::string> cases[] = {
        {0, "000000"},
        {1, "100000"},
        {-2, "010000"},
        {-1, "110000"},
        {2, "001000"},
        {-3, "111000"},
        {4, "000100 0"},
        {7, "100100 1"},
        {-8, "010100 1"},
        {-5, "110100 0"},
        {1000, "001001 100000 00101111"},
        {INT32_MIN, "010111 110000 " + ones},
        {INT32_MAX, "100111 110000 " + ones},
    };
    for (const auto& [value, symbolAndExtra] : cases) {
        const Bytes block = Bits("000 1 000000  100000 100000 0  100000 " + symbolAndExtra);
        EXPECT_EQ(Compressed(JQIntegerCompressor(), {value}), block) << value;
        EXPECT_EQ(Decoded<std::int32_t>(JQIntegerCompressor(), block, 1), Numbers{value});
    }
}

TEST(IntegerCoder, RepeatsCostOneBitAndDifferencesFollowTheValueBefore) {
    // The symbols 5 and 12 stand for the differences 3 and 10.
    const Bytes block = Bits("100 0 000000  010000 100000 01 10 1 0  010000 101000 001100   0 1 10  1  0 0");
    EXPECT_EQ(Compressed(JQIntegerCompressor(true, false, std::nullopt), {10, 10, 13}), block);
    EXPECT_EQ(Decoded<std::int32_t>(JQIntegerCompressor(), block, 3), (Numbers{10, 10, 13}));
}

TEST(IntegerCoder, EveryModeReadsBack) {
    const std::vector<JQValue> values{0, 0, INT32_MAX, INT32_MIN, INT32_MIN, {}, {}, -77, 123456};
    const Numbers expected{0, 0, INT32_MAX, INT32_MIN, INT32_MIN, kNullInteger, kNullInteger, -77, 123456};
    for (int mode = 0; mode < 8; ++mode) {
        const auto base = mode & 4 ? std::optional(-500) : std::nullopt;
        const Bytes block = Compressed(JQIntegerCompressor(mode & 1, mode & 2, base), values);
        EXPECT_EQ(Decoded<std::int32_t>(JQIntegerCompressor(), block, values.size()), expected) << mode;
    }
    EXPECT_THROW(Compressed(JQIntegerCompressor(), {"text"sv}), JqException);
}

TEST(IntegerCoder, RareNumbersHaveLongCodesAndReadBack) {
    Numbers numbers;
    for (int size = 0; size < 16; ++size)
        for (int i = 0; i < 1 << size; ++i)
            numbers.push_back((1 << 20 >> size) + i % 2 * 2);
    const std::vector<JQValue> values(numbers.begin(), numbers.end());
    for (const bool repeat : {false, true}) {
        const Bytes block = Compressed(JQIntegerCompressor(repeat), values);
        EXPECT_EQ(Decoded<std::int32_t>(JQIntegerCompressor(), block, values.size()), numbers) << repeat;
    }
}

TEST(TextCoders, WordsLoseSpareSpacesAndBytesDoNot) {
    const std::vector<JQValue> values{""sv, " one  two "sv, " one  two "sv, {}, "\xFF two"sv};
    for (const bool repeat : {false, true}) {
        EXPECT_EQ(Decoded<std::string>(JQChWordCompressor(), Compressed(JQChWordCompressor(256, repeat), values), 5),
                  (Texts{"", "one two", "one two", "", "\xFF two"}));
        for (const bool fullIndex : {false, true}) {
            const Bytes block = Compressed(JQCharStringCompressor(256, repeat, fullIndex), values);
            EXPECT_EQ(Decoded<std::string>(JQCharStringCompressor(), block, 5),
                      (Texts{"", " one  two ", " one  two ", "", "\xFF two"}));
        }
    }
}

TEST(TextCoders, LengthsAreBounded) {
    const std::string longest(256, 'a');
    EXPECT_EQ(Decoded<std::string>(JQCharStringCompressor(), Compressed(JQCharStringCompressor(), {longest}), 1)[0],
              longest);
    EXPECT_EQ(ErrorOf([&] { Compressed(JQCharStringCompressor(), {longest + 'a'}); }),
              "JQSymbolStringFreqTable String too long");
    EXPECT_EQ(ErrorOf([&] { Compressed(JQCharStringCompressor(2), {"abc"sv}); }),
              "code symbol error last symbol not equal zero ");

    // At most two bytes; bit 0 is the end, bit 1 the letter "a".
    const std::string table = "000 010000  010000 100000 01 10 1 0  010000 00000000 10000110 ";
    const char* unterminated = "decode symbol error last symbol not equal zero ";
    EXPECT_EQ(Decoded<std::string>(JQCharStringCompressor(), Bits(table + "1110"), 1)[0], "aaa");
    EXPECT_EQ(ErrorOf([&] { Decoded<std::string>(JQCharStringCompressor(), Bits(table + "11110"), 1); }), unterminated);

    const Bytes onlyTheEmptyWord = Bits("000 010000  100000 100000 0  100000 100000 00000000");
    EXPECT_EQ(ErrorOf([&] { Decoded<std::string>(JQChWordCompressor(), onlyTheEmptyWord, 1); }), unterminated);
}

GeoObject ObjectWithEveryKindOfPart() {
    GeoComplex points(kPartPoints, {{INT32_MIN, INT32_MAX}, {INT32_MAX, INT32_MIN}});
    points.SetStyle(7);
    GeoComplex ring(kPartRing, {{0, 0}, {90, 0}, {0, 90}}, kOuterRing);
    ring.SetHeight(-12);
    GeoComplex annotation(kPartAnnotation, {{5, 5}, {50, 5}});
    annotation.SetStyle(3);
    annotation.SetText(L"Парк");
    GeoComplex logo(kPartLogo, {{8, 8}});
    logo.SetLogoCode(0);
    logo.SetVisible(false);

    GeoObject object;
    for (const GeoComplex& part : {points, ring, GeoComplex(kPartRing, {{9, 9}, {20, 9}, {9, 20}}, kHoleRing),
                                   GeoComplex(kPartPolyline, {{1, 2}, {3, 4}, {1, 2}}), annotation, logo})
        object.AddPart(part);
    object.SetLayerCode(41);
    object.SetHeight(900);
    return object;
}

TEST(ShapeCoder, EachVersionKeepsTheAttributesThatItKnows) {
    const GeoObject object = ObjectWithEveryKindOfPart();
    for (const int version : {2, 3, 4}) {
        SCOPED_TRACE(version);
        const Bytes block = Compressed(JQShapeCompressor(version), {{}, &object, &object});
        const auto shapes = Decoded<GeoObject>(JQShapeCompressor(version), block, 3);

        GeoObject expected = version == 4 ? object : GeoObject();
        expected.SetLayerCode(41);
        for (int i = 0; version < 4 && i < object.GetPartCount(); ++i) {
            GeoComplex part = object.GetPart(i);
            if (version == 2)
                part.GetAttributes().Remove(part.GetType() == kPartPoints ? kTagStyle : kTagVisible);
            expected.AddPart(part);
        }
        EXPECT_TRUE(shapes[0].IsEmpty());
        EXPECT_EQ(Testing::ShapeText(&shapes[1]), Testing::ShapeText(&expected));
        EXPECT_EQ(Testing::ShapeText(&shapes[2]), Testing::ShapeText(&expected));
    }
}

TEST(ShapeCoder, SkippedRecordsDecodeFromTheirPlaces) {
    const GeoObject object = ObjectWithEveryKindOfPart();
    const GeoObject line({kPartPolyline, {{7, 7}, {70, 7}}});
    for (const int version : {2, 3, 4}) {
        const Bytes block = Compressed(JQShapeCompressor(version), {&object, {}, &line, &object});
        const auto shapes = Decoded<GeoObject>(JQShapeCompressor(version), block, 4);

        JQShapeCompressor coder(version);
        BitReader reader = ReaderOf(block);
        coder.LoadTables(reader);
        std::vector<JQShapeCompressor::Place> places;
        for (std::size_t row = 0; row < shapes.size(); ++row) {
            places.push_back(coder.GetPlace());
            coder.Skip();
        }
        for (const int row : {3, 0, 2, 1}) {
            coder.GoTo(places[row]);
            GeoObject shape;
            bool isNull = false;
            coder.Decode(&shape, isNull);
            EXPECT_EQ(Testing::ShapeText(&shape), Testing::ShapeText(&shapes[row])) << version << ' ' << row;
        }
    }
}

/// Version 1: one ring a record from the origin (1, 2), in layer 1, with steps of (0 or 3, 0 or 3).
std::string FirstVersionBlock(const std::string& pointCountSymbol) {
    const std::string oneSymbol = "000 1 000000  100000 100000 0  100000 ";
    const std::string steps = "000 1 000000  010000 100000 01 10 1 0  010000 000000 101000 ";
    return "0 1 1 010000  100000 010000 000000 000000 " + oneSymbol + "100000 " + oneSymbol + pointCountSymbol + steps +
           steps;
}

TEST(ShapeCoder, ABlockMadeByHandDecodes) {
    const Bytes block = Bits(FirstVersionBlock("101000") + "1 00 01 10   0 00 01 10");
    const auto shapes = Decoded<GeoObject>(JQShapeCompressor(1), block, 2);
    EXPECT_EQ(Testing::ShapeText(&shapes[0]), "1: 2+(1,2)(1,5)(4,5) ");
    EXPECT_EQ(Testing::ShapeText(&shapes[1]), "1: 2-(4,5)(7,8)(4,8) ");
}

TEST(ShapeCoder, RefusesWhatItCannotCode) {
    const GeoObject object = ObjectWithEveryKindOfPart();
    EXPECT_EQ(ErrorOf([] { Decoded<GeoObject>(JQShapeCompressor(2), Bits("1"), 1); }),
              "Angle algorithm not supported!");
    EXPECT_EQ(ErrorOf([] { Decoded<GeoObject>(JQShapeCompressor(5), Bits("0"), 1); }), "invalid compress version");
    EXPECT_EQ(ErrorOf([&] { Compressed(JQShapeCompressor(1), {&object}); }), "invalid compress version");
    EXPECT_THROW(Compressed(JQShapeCompressor(4), {JQValue()}), JqException);
    EXPECT_TRUE(Compressed(JQShapeCompressor(4), {}).empty());

    const Bytes billionsOfPoints = Bits(FirstVersionBlock("100111 110000") + std::string(64, '1'));
    EXPECT_EQ(ErrorOf([&] { Decoded<GeoObject>(JQShapeCompressor(1), billionsOfPoints, 1); }),
              "More points than the map data block can hold");
}

} // namespace
} // namespace jqMap::jqcmp
