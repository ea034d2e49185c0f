#include "data/file/vesk_data_file.h"

#include "data/testing/Bytes.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

// Worked out by hand; the CRCs are zlib's.
const byte_string kSmallFile = Hex("07 'VDF' EF 2F000000 0D000000"
                                   "F0F296CBB8 01 00 F0C43E4000"
                                   "15 02'bd'03 03'mpd'01 04'name'07 04'arch'02 C09FB0 05 06021430010400 0200"
                                   "F0D46646D1 06 04'data'01 00"
                                   "00000000"
                                   "0B000000 F0ED82CD11 0000 'abcd'");
constexpr std::size_t kHeaderBlock = 13;
constexpr std::size_t kVersion = 18;
constexpr std::size_t kIssueDate = 47;
constexpr std::size_t kMainBlock = 60;
constexpr std::size_t kQuickSize = 73;

byte_string Changed(byte_string bytes, std::size_t offset, std::uint8_t value) {
    bytes.at(offset) = value;
    return bytes;
}

byte_string Cut(byte_string bytes, std::size_t size) {
    bytes.resize(size);
    return bytes;
}

std::string ErrorOfLoading(const byte_string& bytes, bool verify) {
    return ErrorOf([&] {
        vesk_data_file file(ScratchDataFile(bytes), verify);
        file.get_header();
        file.get_tables();
        file.get_aligned_data();
    });
}

data_file_content SmallContent() {
    return {.header = {.bd = 40880, .mpd = 5, .name = L"Да"}, .options = std::nullopt, .aligned_data = Hex("'abcd'")};
}

struct RecordedProgress : i_progress {
    void set_range(std::uint32_t, std::uint32_t high) override { ranges.push_back(high); }
    void set_position(std::uint32_t done) override { positions.push_back(done); }
    bool is_canceled() override { return cancels; }

    std::vector<std::uint32_t> ranges;
    std::vector<std::uint32_t> positions;
    bool cancels = false;
};

TEST(DataFile, WriterMakesTheBytesWorkedOutByHand) {
    EXPECT_EQ(encode_data_file(SmallContent()), kSmallFile);
}

TEST(DataFile, ReadsTheBytesWorkedOutByHand) {
    vesk_data_file file(ScratchDataFile(kSmallFile), true);
    EXPECT_EQ(file.get_header(), (data_file_header{.bd = 40880, .bvd = 40880, .mpd = 5, .name = L"Да"}));
    EXPECT_FALSE(file.is_fully_verified(true));
    EXPECT_EQ(file.get_options(), data_file_options());
    EXPECT_EQ(file.get_aligned_data().offset(), 88U);
    EXPECT_EQ(read_part(file.get_aligned_data()), Hex("'abcd'"));
    EXPECT_TRUE(file.is_fully_verified(true));
    EXPECT_FALSE(file.is_fully_verified(false));
    EXPECT_EQ(ErrorOf([&] { file.get_map_part(); }), "unavailable part requested: map");
    EXPECT_EQ(ErrorOf([&] { file.get_quick_tables(); }), "quickdata block is absent");
}

TEST(DataFile, EachDamageGivesItsError) {
    const struct {
        byte_string bytes;
        bool verify;
        const char* error;
    } cases[] = {
        {{}, true, "File is empty or did not open"},
        {Cut(kSmallFile, 4), true, "File header read error"},
        {Changed(kSmallFile, 1, 'W'), true, "Invalid file format (bad signature)"},
        {Cut(kSmallFile, 12), true, "Invalid file format (bad file size: 12 bytes)"},
        {Cut(kSmallFile, kQuickSize - 1), true, "file is too short"},
        {Hex("07 'VDF' EF FFFFFFFF 02000000 0000"), true, "file is too short"},
        {Hex("07 'VDF' EF 00000000 00000000"), true, "read beyond EOF"},
        {Changed(kSmallFile, kHeaderBlock + 1, 0), true, "crc check failed"},
        {Changed(kSmallFile, kHeaderBlock + 1, 0), false, ""},
        {Changed(kSmallFile, kVersion, 2), false, "unsupported header version"},
        {Changed(kSmallFile, kIssueDate + 1, 0), false, "crc check failed"},
        {Changed(kSmallFile, kMainBlock + 1, 0), true, "crc check failed"},
        {Changed(kSmallFile, kMainBlock + 1, 0), false, ""},
        {Changed(kSmallFile, kMainBlock, 0xFC), false, "invalid compressed integral format"},
        {Changed(kSmallFile, kMainBlock + 5, 0x08), false, "invalid file view bounds"},
        {Changed(kSmallFile, kMainBlock + 5, 0x05), false, "read beyond EOF"},
        {Changed(kSmallFile, kMainBlock + 7, 'D'), false, "unavailable part requested: data"},
        {Changed(kSmallFile, kMainBlock + 11, 2), false, "invalid file view bounds"},
        {Changed(kSmallFile, kSmallFile.size() - 1, 0), true, "crc check failed"},
        {Cut(kSmallFile, kQuickSize + 4), true, "aligneddata block is absent"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ErrorOfLoading(test.bytes, test.verify), test.error) << "case " << &test - cases;
}

TEST(DataFile, OnlyAFileThatEndsBetweenBlocksIsFullyVerified) {
    for (std::size_t size = kQuickSize + 4; size <= kSmallFile.size(); ++size) {
        vesk_data_file file(ScratchDataFile(Cut(kSmallFile, size)), true);
        file.get_header();
        file.ensure_data_opened();
        EXPECT_EQ(file.is_fully_verified(true), size == kQuickSize + 4 || size == kSmallFile.size()) << size;
    }
}

TEST(DataFile, AlignedDataFollowsAnOversizedQuickBlock) {
    vesk_data_file file(ScratchDataFile(Changed(kSmallFile, kQuickSize, 0x7F)), true);
    file.get_header();
    EXPECT_EQ(read_part(file.get_aligned_data()), Hex("'abcd'"));
    EXPECT_FALSE(file.has_quickdata());
    EXPECT_FALSE(file.is_fully_verified(true));
}

TEST(DataFile, EverythingWrittenReadsBack) {
    TestCity city;
    city.content.header = {1,    2,     3,   4, L"Город N", 6, Hex("01"), Hex("0203"), L"c", L"f", {7, 0xFFFFFFFF},
                           L"m", L"ru", L"s"};
    city.content.options = {true,
                            1,
                            true,
                            {{L"+7", L"8"}, {L"", L"810"}},
                            {"ref", {1, 2, 3, 4}},
                            true,
                            2,
                            3,
                            true,
                            true,
                            4,
                            true,
                            traffic_side::left,
                            5,
                            "a",
                            "b",
                            "c",
                            "d"};
    city.content.parts = {{"map", Hex("01")}, {"VeskUI", Hex("02")}, {"ctrmt", {}}};
    city.content.quick_tables.table("front_splash").add_row({{"org", 1}});

    vesk_data_file& file = city.File();
    EXPECT_EQ(file.get_header(), city.content.header);
    EXPECT_EQ(file.get_options(), city.content.options);
    EXPECT_EQ(read_part(file.get_map_part()), Hex("01"));
    EXPECT_EQ(read_part(file.get_ui_part()), Hex("02"));
    EXPECT_EQ(file.get_transport_part().size(), 0U);
    EXPECT_TRUE(file.get_quick_tables().is_available("front_splash"));
    EXPECT_FALSE(file.get_tables().is_available("front_splash"));
    EXPECT_TRUE(file.is_fully_verified(false));
}

TEST(DataFile, MissingTextOptionsAreEmptyAndOthersKeepTheirDefaults) {
    const byte_string options =
        Container({{"rnprj", Hex("01'A'")}, {"rotr", Hex("01'x'")}, {"dphcr", Hex("00 0201'8' 0201'9' 0201'0'")}});
    vesk_data_file file(ScratchDataFile(FileWithMainBlock(Container({{"opt", options}}))), false);
    EXPECT_EQ(file.get_options(), (data_file_options{.dphcr = {{L"", L"8"}}, .rnprj = "A", .dcw = ""}));
}

TEST(DataFile, DamagedQuickDataCountsAsAbsentAfterOneTry) {
    data_file_content content;
    content.quick_tables.table("front_splash");
    byte_string bytes = encode_data_file(content);
    ++bytes.back();
    vesk_data_file file(ScratchDataFile(bytes), true);
    EXPECT_EQ(ErrorOf([&] { file.get_quick_tables(); }), "crc check failed");
    EXPECT_EQ(ErrorOf([&] { file.get_quick_tables(); }), "quickdata block is absent");
}

TEST(DataFile, CheckReportsOneRisingProgressAndCanBeCancelled) {
    TestCity city;
    city.content.parts["map"] = byte_string(150000, 1);
    city.content.aligned_data = byte_string(70000, 2);

    RecordedProgress cancelled;
    cancelled.cancels = true;
    EXPECT_EQ(ErrorOf([&] { city.File().ensure_data_opened(&cancelled); }), "crc check canceled");

    RecordedProgress progress;
    city.File().ensure_data_opened(&progress);
    city.File().ensure_data_opened(&progress);
    ASSERT_EQ(progress.ranges, cancelled.ranges);
    ASSERT_EQ(progress.positions.size(), 9U); // For each block: its start, its chunks, its end.
    EXPECT_EQ(progress.positions[1], 65536U);
    EXPECT_TRUE(std::ranges::is_sorted(progress.positions));
    EXPECT_EQ(progress.positions.back(), progress.ranges.at(0));
}

} // namespace
} // namespace VeskData
