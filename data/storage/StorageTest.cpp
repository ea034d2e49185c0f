#include "data/storage/field_reader.h"
#include "data/storage/read_cell.h"
#include "data/tables/indexes.h"
#include "data/tables/places/tbl_address_elem.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"
#include "data/testing/Bytes.h"
#include "data/testing/TestCity.h"
#include "data/writer/table_encoding.h"
#include "testing/Damage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>
#include <random>

namespace VeskData {
namespace {

using Numbers = std::vector<std::uint32_t>;

/// One table or index from raw bytes.
template <class Kind>
class RawTable {
public:
    RawTable(std::string_view name, const byte_string& part)
        : m_file(ScratchDataFile(FileWithTable(name, part)), false), m_table(m_file.get_tables().open<Kind>(name)) {}

    const Kind& operator*() const { return *m_table; }
    const Kind* operator->() const { return m_table.get(); }

private:
    vesk_data_file m_file;
    std::unique_ptr<Kind> m_table;
};

byte_string Column(std::string_view directory, std::string_view data) {
    return Container({{"dir", Hex(directory)}, {"data", Hex(data)}});
}

byte_string Encoded(std::string_view table, std::string_view name, const std::vector<cell_value>& values) {
    const table_schema& schema = *find_table_schema(table);
    column_content column(schema.columns[schema.place_of(name)]);
    for (std::uint32_t row = 1; row <= values.size(); ++row)
        column.set(row, values[row - 1]);
    return encode_column(column, values.size());
}

cell_value RandomValue(const column_schema& column, const cell_value& previous, std::mt19937& random) {
    const std::int64_t number = static_cast<std::uint32_t>(random()) >> random() % 32;
    if (column.is_indexed)
        return std::get<std::int64_t>(previous) + static_cast<int>(random() % 20);
    switch (column.type) {
    case value_type::number: return number;
    case value_type::integer: return std::int64_t{static_cast<std::int32_t>(number)};
    case value_type::flag: return number % 2;
    case value_type::text: return std::wstring(random() % 300, L'я') + L"z№" + std::to_wstring(number);
    default: return byte_string(random() % 300, static_cast<std::uint8_t>(number));
    }
}

/// Fills every column with runs of random values.
void Fill(table_content& table, std::uint32_t rows, std::mt19937& random) {
    for (std::uint32_t row = 1; row <= rows; ++row)
        table.add_row({});
    for (const column_content& column : table.columns()) {
        cell_value value = column.at(0);
        for (std::uint32_t row = 1; row <= rows; ++row) {
            if (random() % 3 == 0)
                value = RandomValue(column.schema(), value, random);
            table.column(column.schema().name).set(row, value);
        }
    }
}

TEST(Columns, WriterMakesTheBytesWorkedOutByHand) {
    EXPECT_EQ(Encoded("address_elem", "street", {7, 7, 9}),
              Hex("11 03'dir'10 04'data'04 04'idir'08 01000000 00000000 04000000 04000000 02070109 07000000 FFFFFFFF"));
    EXPECT_EQ(Encoded("address_elem", "priority", {200, 200}),
              Column("01000000 00000000 03000000 04000000", "80C8 80C8"));
    EXPECT_EQ(Encoded("address_elem", "map_x", {-2}), Column("01000000 00000000 02000000 04000000", "FEFFFFFF"));
    EXPECT_EQ(Encoded("address_elem", "is_map", {1, 1, 0}), Column("01000000 00000000 04000000 04000000", "0201 0100"));
    // 02 06 02 14 30 01 04 00 and 02 00 FF, scrambled.
    EXPECT_EQ(Encoded("fil", "office", {L"Да", L"Да"}),
              Column("01000000 00000000 03000000 08000000", "A5A1A5B397A6A3A7"));
    EXPECT_EQ(Encoded("chm_store", "data", {Hex("00FF")}), Column("01000000 00000000 02000000 03000000", "A5A758"));
    EXPECT_EQ(Encoded("chm_store", "data", {}), Hex("0B 03'dir'08 04'data'00 01000000 00000000 00"));
}

TEST(Columns, ReadsBlocksWorkedOutByHand) {
    const byte_string keys = Container({{"dir", Hex("01000000 00000000 E9030000 03000000 EC030000 00000000")},
                                        {"data", Hex("83E805 0209 01F0FFFFFFFE")},
                                        {"idir", Hex("05000000 09000000 FFFFFFFF")}});
    const RawTable<table_base> table(
        "station_type",
        Container({{"type", keys}, {"name", Column("01000000 00000000 03000000 00000000", "A7 A1A5B397A6A3A7")}}));

    key_reader types(*table, "type");
    EXPECT_EQ(types.at(500), 5U);
    EXPECT_EQ(types.same_value_rows(), 501U);
    EXPECT_TRUE(types.skip(501));
    EXPECT_EQ(types.value(), 9U);
    EXPECT_FALSE(types.skip(3));
    EXPECT_EQ(types.rows_of(0xFFFFFFFE), (row_range{1003, 1}));
    EXPECT_EQ(types.rows_of(5), (row_range{1, 1000}));
    EXPECT_FALSE(types.seek_value(0xFFFFFFFF));

    text_reader names(*table, "name");
    EXPECT_EQ(names.at(2), L"Да");
    EXPECT_STREQ(names.at_or_null(1), L"");
    EXPECT_EQ(names.at_or_null(0), nullptr);
    EXPECT_EQ(names.at_or_null(3), nullptr);
}

TEST(Columns, EachDamageGivesItsError) {
    const char* twoRows = "01000000 00000000 03000000 00000000";
    const std::pair<byte_string, const char*> cases[] = {
        {Column(twoRows, "0105 0106"), ""},
        {Column("01000000 00000000 03000000", "0205"), "invalid directory size"},
        {Column("", "0205"), "invalid directory size"},
        {Container({{"dir", Hex(twoRows)}}), "unavailable part requested: data"},
        {Column("03000000 00000000 01000000 00000000", "0205"), "data corrupted"},
        {Column("01000000 09000000 03000000 00000000", "0205"), "read beyond EOF"},
        {Column(twoRows, "0105 0180"), "read beyond EOF"},
        {Column(twoRows, "0105 0006"), "data corrupted"},
        {Column(twoRows, "0305"), "data corrupted"},
        {Column(twoRows, "02 F100000000"), "integer overflow"},
        {Column(twoRows, "02 FC"), "invalid compressed integral format"},
    };
    const byte_string sound = Column(twoRows, "0000");
    for (const auto& [column, error] : cases) {
        const byte_string part = Container({{"speed", column}, {"tr_type", sound}, {"time", sound}});
        EXPECT_EQ(ErrorOf([&] { number_reader(*RawTable<table_base>("route_speed", part), "speed").at(2); }), error);
    }
}

TEST(Columns, EveryTableOfTheSchemaReadsBack) {
    std::mt19937 random(1);
    TestCity city;
    for (const table_schema& schema : table_schemas())
        Fill(city.Table(schema.name), 60, random);

    for (const table_schema& schema : table_schemas()) {
        const auto table = city.Tables().open<table_base>(schema.name);
        ASSERT_EQ(table->table_row_count(), 60U) << schema.name;
        for (const column_content& column : city.Table(schema.name).columns())
            for (std::uint32_t row = 0; row <= 61; ++row)
                ASSERT_EQ(read_cell(*table, column.schema(), row), column.at(row))
                    << schema.name << '.' << column.schema().name << ' ' << row;
    }
}

TEST(Columns, OneReaderFindsRowsAndValuesInAnyOrder) {
    std::mt19937 random(2);
    for (const auto& [name, column] : {std::pair("ctr_keystop", "route"), std::pair("street_alias", "street")}) {
        TestCity city;
        Fill(city.Table(name), 3000, random);
        Numbers keys = {0};
        for (std::uint32_t row = 1; row <= 3000; ++row)
            keys.push_back(city.Table(name).number(row, column));
        const auto table = city.Tables().open<table_base>(name);
        key_reader reader(*table, column);

        for (int round = 0; round < 5000; ++round) {
            const std::uint32_t row = random() % 2 ? random() % 3010 : reader.row() + random() % 40 - 10;
            ASSERT_EQ(reader.at(row), row < keys.size() ? keys[row] : 0) << name << ' ' << row;

            const std::uint32_t key = random() % 2 ? random() % (keys.back() + 50) : reader.value() + random() % 12;
            const auto first = std::lower_bound(keys.begin() + 1, keys.end(), key);
            ASSERT_EQ(reader.seek_value(key) ? reader.row() : keys.size(), first - keys.begin()) << name << ' ' << key;
        }
    }
}

TEST(Columns, DamagedOnesRaiseOrEnd) {
    std::mt19937 random(3);
    table_set_content content;
    Fill(content.table("ctr_route_trip"), 80, random);
    for (std::uint32_t key = 0; key < 300; ++key)
        content.index("id_to_org").add(key * 3, random());
    const byte_string sound = FileWithMainBlock(Container({{"data", encode_table_set(content)}}));

    for (unsigned round = 0; round < Testing::DamageRounds(200); ++round) {
        const std::string damaged = Testing::Damaged(std::string(sound.begin(), sound.end()), round);
        ErrorOf([&] {
            vesk_data_file file(ScratchDataFile({damaged.begin(), damaged.end()}), false);
            const auto table = file.get_tables().open<table_base>("ctr_route_trip");
            const auto index = file.get_tables().open<srv_idx_impl>("id_to_org");
            key_reader routes(*table, "route");
            for (std::uint32_t key = 0; key < 900; key += 7) {
                routes.rows_of(key);
                index->count(key);
            }
            qit_table_filter scan(*table);
            scan.add_substring_filter("name", L"№1");
            EXPECT_LE(scan.visit_rows([] { return true; }), damaged.size());
        });
    }
}

TEST(Writer, RefusesWhatReadersCouldNotFind) {
    data_file_content content;
    table_content& stops = content.tables.table("ctr_keystop");
    EXPECT_THROW(content.tables.table("keystop"), std::logic_error);
    EXPECT_THROW(stops.add_row({{"name", 1}}), std::logic_error);
    EXPECT_THROW(stops.set(1, {"route", -1}), std::logic_error);
    EXPECT_THROW(stops.set(1, {"route", L"1"}), std::logic_error);
    stops.set(1, {"route", 2});
    stops.add_row({{"route", 1}});
    EXPECT_EQ(ErrorOf([&] { encode_data_file(content); }), "table ctr_keystop: route is out of order in row 2");
}

TEST(Indexes, MatchTheBytesWorkedOutByHand) {
    index_content content(*find_index_schema("id_to_org"));
    content.add(5, 10);
    content.add(5, 200);
    EXPECT_EQ(encode_index(content), Hex("0C 04'xdir'10 04'data'05 05000000 00000000 FFFFFFFF 05000000 05030A80C8"));

    const RawTable<srv_idx_impl> index(
        "id_to_org", Container({{"xdir", Hex("05000000 00000000 09000000 07000000 20000000 00000000")},
                                {"data", Hex("05030A80C8 0700 090101 0B0180 0D0104")}}));
    EXPECT_EQ(*index->lookup(5), (Numbers{10, 200}));
    EXPECT_EQ(index->first_value(13), 4U);
    for (const std::uint32_t absent : {0, 4, 6, 7, 8, 10, 14, 31, 32, 1000})
        EXPECT_EQ(index->lookup(absent), nullptr) << absent;
    EXPECT_EQ(ErrorOf([&] { index->count(11); }), "data corrupted");

    srv_idx_impl::cursor cursor = index->make_cursor();
    ASSERT_TRUE(cursor.seek_at_least(6));
    EXPECT_EQ(cursor.key(), 9U);
    EXPECT_FALSE(cursor.seek(4));
    EXPECT_FALSE(cursor.next());
}

TEST(Indexes, OneCursorFindsKeysInAnyOrder) {
    std::mt19937 random(4);
    TestCity city;
    for (int i = 0; i < 4000; ++i)
        city.Index("map_to_building").add(random() % 3000 >> random() % 4, random() >> random() % 32);
    const auto& lists = city.Index("map_to_building").lists();
    srv_idx_impl::cursor cursor = city.Get<idx_map_to_building>().make_cursor();

    std::uint32_t key = 0;
    for (int round = 0; round < 5000; ++round) {
        key = random() % 4 == 0 ? random() % 3100 : key + random() % 6 - 1;
        Numbers values;
        for (bool found = cursor.seek(key); found; found = cursor.next())
            values.push_back(cursor.value);
        ASSERT_EQ(values, lists.contains(key) ? lists.at(key) : Numbers()) << key;
        ASSERT_FALSE(cursor.next());
    }
}

TEST(TableSet, SchemaNamesOnlyTablesThatItLists) {
    const auto isKnown = [](std::string_view name) {
        return name.empty() || find_table_schema(name) || find_index_schema(name);
    };
    for (const table_schema& table : table_schemas()) {
        EXPECT_TRUE(std::ranges::all_of(table.needs, isKnown)) << table.name;
        EXPECT_TRUE(std::ranges::all_of(table.columns, isKnown, &column_schema::refers_to)) << table.name;
    }
    for (const index_schema& index : index_schemas())
        EXPECT_TRUE(std::ranges::all_of(index.needs, isKnown) && isKnown(index.key_table) && isKnown(index.value_table))
            << index.name;
}

TEST(TableSet, TableNeedsItsColumnsAndWhatItsTablesNeed) {
    TestCity city;
    city.Table("street");
    city.Table("address_elem");
    EXPECT_FALSE(city.Tables().has<tbl_address_elem>());
    EXPECT_EQ(city.Tables().get<tbl_address_elem>(), nullptr);

    city.Table("city");
    city.Table("street").column("is_dir").set_stored(false);
    city.Table("fil").add_row({{"wrk_time_comment", L"без обеда"}, {"title", L"офис"}});
    city.Reopen();
    EXPECT_NE(city.Tables().get<tbl_address_elem>(), nullptr);
    EXPECT_TRUE(city.Tables().has<tbl_street>());
    EXPECT_EQ(city.Tables().get<tbl_street>(), nullptr);
    EXPECT_EQ(ErrorOf([&] { city.Tables().open<tbl_street>("street"); }), "unavailable part requested: is_dir");

    const auto branches = city.Tables().open<table_base>("fil");
    EXPECT_TRUE(branches->has_column("title"));
    EXPECT_FALSE(branches->has_column("wrk_time_comment"));
}

TEST(TableSet, ATableThatCantBeReadIsNotAbsent) {
    vesk_data_file file(ScratchDataFile(FileWithTable("city_type", Hex("7F"))), false);
    EXPECT_EQ(file.get_tables().get<tbl_street>(), nullptr);
    EXPECT_FALSE(file.take_table_failure());
    EXPECT_THAT(ErrorOf([&] { file.get_tables().get<tbl_city_type>(); }), testing::HasSubstr("не удалось прочитать"));
    EXPECT_TRUE(file.take_table_failure());
    EXPECT_FALSE(file.take_table_failure());
}

TEST(TableSet, ThreadsShareOneTable) {
    TestCity city;
    city.Table("city");
    city.Table("street");
    const table_set& tables = city.Tables();
    auto other = std::async(std::launch::async, [&] { return tables.get<tbl_street>(); });
    const tbl_street* streets = tables.get<tbl_street>();
    EXPECT_NE(streets, nullptr);
    EXPECT_EQ(streets, other.get());
}

} // namespace
} // namespace VeskData
