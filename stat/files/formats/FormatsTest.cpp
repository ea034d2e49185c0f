#include "core/file/CompressedWriter.h"
#include "stat/files/formats/BdUsage.h"
#include "stat/files/formats/Envelope.h"
#include "stat/files/formats/OrgStatFile.h"
#include "stat/files/formats/StatFile.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"

#include <gmock/gmock.h>

using namespace std::literals;
using testing::ElementsAre;
using Testing::ErrorOf;

namespace Stat::ExtStat {
namespace {

constexpr std::wstring_view kSchema = L"<data_structure><table_id><field type='uint' tag='t'/></table_id>"
                                      L"<record_id><field type='string' tag='k'/></record_id><record_content>"
                                      L"<field type='uint' tag='n' agg='sum'/></record_content></data_structure>";

std::string TableFile(std::string_view directory, std::string_view data, std::wstring_view schema = kSchema) {
    std::string payload = "\x04Test";
    Tesvil::append_wide_string(payload, schema);
    return MakeEnvelope("#VS:X:v1#", payload.append(directory), data);
}

/// The record "a" with that count.
std::string Block(char count) {
    return WithChecksum("\x02\x01"s + 'a' + count);
}

std::vector<UINT> CountsOf(StatFile file) {
    std::vector<UINT> counts;
    file.VisitRecords([&](auto&, auto&, const FieldSet& content) { counts.push_back(content.GetValue(L"n").uintVal); });
    return counts;
}

std::string OrganisationFile(char text, const std::string& records) {
    const std::string block = WithChecksum(records);
    return MakeEnvelope("#VS:O:v1#", "\x02\x01n\x01"s + text + static_cast<char>(block.size()), block);
}

std::string UsageFile(const std::string& attributes) {
    return "<stat_bd_usage><bd_usage><city_name>Город</city_name><stat_data issue_date='2010.3.1' " + attributes +
           "/></bd_usage></stat_bd_usage>";
}

TEST(StatFile, LosesOnlyItsBadBlocks) {
    std::string data = Block(1) + Block(2) + WithChecksum("\x7F...") + Block(4);
    data[15] ^= 1;
    StatFile file = StatFile::Load(TableFile("\x01\x08\x02\x08\x03\x08\x04\x08", data));
    EXPECT_THAT(CountsOf(file), ElementsAre(1, 4));

    EXPECT_TRUE(file.Merge(StatFile::Load(TableFile("\x04\x08\x05\x02\x06\x08", Block(3) + Block(9)))));
    EXPECT_THAT(CountsOf(StatFile::Load(file.Save())), ElementsAre(1, 7));

    std::string wrongDataSize = file.Save();
    wrongDataSize[13] = 1;
    EXPECT_THAT(CountsOf(StatFile::Load(wrongDataSize)), ElementsAre(1, 7));
}

TEST(StatFile, DataInABlockWhoseRecordsTakeNoBytesIsDamage) {
    StatFile file = StatFile::Load(TableFile("\x05", WithChecksum("x"), L"<data_structure/>"));
    EXPECT_THAT(CountsOf(file), ElementsAre());
    EXPECT_FALSE(file.Merge(StatFile::Load(TableFile("", ""))));
}

TEST(OrgStatFile, AddsTheCountersOfEqualBlocksAndKeys) {
    OrgStatFile all;
    for (const std::string& file : {OrganisationFile('a', "\5\1\2\3\11\1\1\1"), OrganisationFile('b', "\5\1\1\1"),
                                    OrganisationFile('a', "\5\12\0\0\7\4\4\4"s)})
        all.MergeFile(OrgStatFile::Load(file));
    ASSERT_EQ(all.GetBlocks().size(), 2u);
    using Records = std::map<std::uint32_t, OrgStatFile::Counters>;
    EXPECT_EQ(all.GetBlocks()[0].records, (Records{{5, {11, 2, 3}}, {7, {4, 4, 4}}, {9, {1, 1, 1}}}));

    EXPECT_EQ(ErrorOf([&] { OrgStatFile::Load(all.Save(L"")); }), "OrgStatFile: invalid magic");
    EXPECT_EQ(ErrorOf([] { OrgStatFile::Load(MakeEnvelope("#VS:O:v1#", "", "data")); }),
              "OrgStatFile: invalid header data");
}

TEST(BdUsage, MergesByTheValueOfItsDates) {
    BdUsage usage = ReadUsageXml(UsageFile("run_count='3' first_run='2010.3.7' last_run='2010.3.9'"), L"a");
    usage.Merge(ReadUsageXml(UsageFile("run_count='4' activity='5' first_run='2010.11.2' last_run='2010.11.2'"), L"b"));
    EXPECT_THAT(WriteUsageXml(usage),
                testing::HasSubstr(R"(run_count="7" activity="5" first_run="2010.3.7" last_run="2010.11.2")"));
    EXPECT_EQ(ErrorOf([] { ReadUsageXml(UsageFile("first_run='1'"), L"c"); }),
              "Ошибка при разборе файла db-статистики - c: не найден атрибут last_run");
    for (const std::string date : {"\1", "&#1;", "&#xFFFF;", "&#xD800;", "&amp;#x"})
        EXPECT_ANY_THROW(ReadUsageXml(UsageFile("run_count='1' first_run='1' last_run='" + date + "'"), L"")) << date;
}

TEST(BdUsage, ACityFindsItsRecordAgainWhateverBlanksItsNameHas) {
    BdUsage run;
    run.AddRecord(" Новый  Город ", "2010.3.1", {1, 0, "2010.3.7", "2010.3.7"});
    BdUsage stored = ReadUsageXml(WriteUsageXml(run), L"");
    stored.Merge(run);
    EXPECT_THAT(WriteUsageXml(stored), testing::HasSubstr(R"(run_count="2")"));
    EXPECT_ANY_THROW(run.AddRecord(" ", "2010.3.1", {}));
}

TEST(StatisticsFiles, EndlessNestingIsDamage) {
    std::string xml;
    for (int level = 0; level < 200'000; ++level)
        xml += "<a>";
    EXPECT_ANY_THROW(ReadUsageXml(xml, L""));
    EXPECT_EQ(ErrorOf([&] { StatFile::Load(TableFile("", "", std::wstring(xml.begin(), xml.end()))); }), "wrong file");
}

TEST(StatisticsFiles, RandomDamageGivesAnErrorOrData) {
    const std::string table = TableFile("\x01\x08\x02\x08", Block(1) + Block(2));
    const std::string payload(*WithoutChecksum(OpenEnvelope(std::string_view(table).substr(9))->header));
    const auto load = [](const std::string& bytes) {
        StatFile::Load(StatFile::Load(bytes).Save()).VisitRecords([](auto&...) {});
    };
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        const auto damaged = [seed](const std::string& bytes) { return Testing::Damaged(bytes, seed); };
        ErrorOf([&] { load(damaged(table)); });
        ErrorOf([&] { OrgStatFile::Load(damaged(OrganisationFile('a', "\5\1\2\3"))).Save(L""); });
        ErrorOf(
            [&] { WriteUsageXml(ReadUsageXml(damaged(UsageFile("run_count='3' first_run='1' last_run='2'")), L"")); });

        // With right checksums, so that the damage reaches the parsers.
        ErrorOf(
            [&] { load(MakeEnvelope("#VS:X:v1#", damaged(payload), Block(1) + WithChecksum(damaged("\2\1a\1")))); });
        ErrorOf([&] { OrgStatFile::Load(OrganisationFile('a', damaged("\5\1\2\3\6\1\1\1"))).Save(L""); });
    }
}

} // namespace
} // namespace Stat::ExtStat
