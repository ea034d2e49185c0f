#include "tools/samplecity/CityFile.h"

#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/srv_idx_impl.h"
#include "testing/TestFiles.h"
#include "tools/samplecity/Sorting.h"

#include <gtest/gtest.h>
#include <regex>
#include <set>

namespace SampleCity {
namespace {

using Rows = std::vector<std::uint32_t>;

VeskData::byte_string TownBytes(std::uint32_t seed, bool realNames) {
    return VeskData::encode_data_file(AssembleCityFile(MakeCity(Size::Town, seed, 0, {}, realNames)));
}

class CityFileTest : public testing::Test {
protected:
    const VeskData::table_content& Table(std::string_view name) { return m_file.tables.table(name); }

    Rows Lookup(std::string_view index, std::int64_t key) {
        const auto& lists = m_file.tables.index(index).lists();
        return lists.contains(key) ? lists.at(key) : Rows();
    }

    /// The rows of a table in which a column has the value.
    Rows Where(std::string_view table, std::string_view column, std::int64_t value) {
        Rows rows;
        for (std::uint32_t row = 1; row <= Table(table).row_count(); ++row) {
            if (Table(table).number(row, column) == value)
                rows.push_back(row);
        }
        return rows;
    }

    VeskData::data_file_content m_file = AssembleCityFile(MakeCity(Size::Town, 1));
};

TEST_F(CityFileTest, TheSeedDecidesTheBytes) {
    for (const bool realNames : {false, true}) {
        EXPECT_TRUE(TownBytes(7, realNames) == TownBytes(7, realNames));
        EXPECT_FALSE(TownBytes(7, realNames) == TownBytes(8, realNames));
    }
}

TEST_F(CityFileTest, OpensAndVerifies) {
    const auto path = Testing::ScratchFolder() / "town.jqdat";
    VeskData::write_data_file(m_file, path);
    VeskData::vesk_data_file file(Utf8ToWide(path.string()), true);

    EXPECT_EQ(file.get_header().name, Table("city").text(1, "name"));
    EXPECT_GE(file.get_header().bvd, 40878);
    EXPECT_LE(file.get_header().mpd, 40876);
    EXPECT_EQ(file.get_options().rnprj, "UMLRULIC");
    EXPECT_NO_THROW(file.get_ui_part());
    EXPECT_NO_THROW(file.get_transport_part());
    EXPECT_TRUE(file.get_quick_tables().is_available("front_splash"));
    for (const auto& [name, table] : m_file.tables.tables)
        EXPECT_NO_THROW(file.get_tables().open<VeskData::table_base>(name)) << name;
    for (const auto& [name, index] : m_file.tables.indexes)
        EXPECT_NO_THROW(file.get_tables().open<VeskData::srv_idx_impl>(name)) << name;
    EXPECT_TRUE(file.is_fully_verified(false));
}

TEST_F(CityFileTest, EveryTableAndIndexHasContent) {
    // Two stand-ins of older files, and the table of the quick data.
    const std::set<std::string_view> absent = {"fil_phone", "routeedge_to_speed", "front_splash"};
    for (const auto& schema : VeskData::table_schemas())
        EXPECT_EQ(Table(schema.name).row_count() == 0, absent.contains(schema.name)) << schema.name;
    for (const auto& schema : VeskData::index_schemas())
        EXPECT_EQ(m_file.tables.index(schema.name).lists().empty(), absent.contains(schema.name)) << schema.name;
}

TEST_F(CityFileTest, ReferencesLeadToRows) {
    for (const auto& schema : VeskData::table_schemas()) {
        for (const auto& column : schema.columns) {
            for (std::uint32_t row = 1; !column.refers_to.empty() && row <= Table(schema.name).row_count(); ++row)
                ASSERT_LE(Table(schema.name).number(row, column.name), Table(column.refers_to).row_count())
                    << schema.name;
        }
    }
    EXPECT_EQ(Where("street", "city", 0), Rows());
    EXPECT_EQ(Where("city", "default_city", true), Rows{1});
}

TEST_F(CityFileTest, NamesAreInOrder) {
    EXPECT_TRUE(NameBefore(L"Школа №2", L"Школа №10")) << "of which a town has too few";
    const std::pair<std::string_view, std::string_view> tablesWithParents[] = {
        {"org", ""}, {"street", ""}, {"district", ""}, {"rub1", ""}, {"rub2", "rub1"}, {"rub3", "rub2"}};
    for (const auto& [name, parent] : tablesWithParents) {
        const auto& table = Table(name);
        for (std::uint32_t row = 2; row <= table.row_count(); ++row) {
            const bool startsAnew = !parent.empty() && table.number(row - 1, parent) < table.number(row, parent);
            EXPECT_TRUE(startsAnew || CompareNatural(table.text(row - 1, "name"), table.text(row, "name")) <= 0)
                << name;
        }
    }
}

TEST_F(CityFileTest, ABranchIsListedUnderEveryAddressOfItsBuilding) {
    std::set<std::size_t> addressCounts;
    for (std::uint32_t branch = 1; branch <= Table("fil").row_count(); ++branch) {
        const Rows addresses = Lookup("fil_to_addrelem", branch);
        addressCounts.insert(addresses.size());
        for (const std::uint32_t address : addresses) {
            EXPECT_EQ(std::ranges::count(Lookup("addrelem_to_fil", address), branch), 1);
            if (const auto building = Table("address_elem").number(address, "map_oid")) {
                EXPECT_EQ(Lookup("map_to_addrelem", building), addresses);
                EXPECT_EQ(std::ranges::count(Lookup("map_to_org", building), Table("fil").number(branch, "org")), 1);
            }
        }
    }
    EXPECT_EQ(addressCounts, (std::set<std::size_t>{0, 1, 2}));
}

TEST_F(CityFileTest, RubricsListFirmsThatOnlyABranchBringsThere) {
    for (std::uint32_t row = 1; row <= Table("fil_rub").row_count(); ++row) {
        const auto firm = Table("fil").number(Table("fil_rub").number(row, "fil"), "org");
        EXPECT_EQ(std::ranges::count(Lookup("rub_to_org", Table("fil_rub").number(row, "rub")), firm), 1);
    }
}

TEST_F(CityFileTest, HasAFirmWithoutBranchesAndARubricWithoutChildren) {
    const auto childless = [&](std::string_view parents, std::string_view children) {
        int count = 0;
        for (std::uint32_t row = 1; row <= Table(parents).row_count(); ++row)
            count += Where(children, parents, row).empty();
        return count;
    };
    EXPECT_EQ(childless("org", "fil"), 1);
    EXPECT_EQ(childless("rub2", "rub3"), 1);
}

TEST_F(CityFileTest, HasTheExtremesThatCardsAndCalloutsMustBear) {
    const auto longestList = [&](std::string_view index) {
        std::size_t longest = 0;
        for (const auto& [key, rows] : m_file.tables.index(index).lists())
            longest = std::max(longest, rows.size());
        return longest;
    };
    EXPECT_EQ(longestList("map_to_org"), 100u);
    EXPECT_EQ(longestList("map_bld_to_sight"), 3u);
    EXPECT_NE(Where("org", "real_fil_count", 30), Rows());
    EXPECT_NE(Where("fil", "wrk_time", Table("wrk_time").row_count()), Rows()) << "open past midnight";
    for (const char type : std::string_view("pfmwijs"))
        EXPECT_NE(Where("fil_contact", "type", type), Rows()) << type;
}

TEST_F(CityFileTest, PhonesAreInTheirNormalForm) {
    const std::regex normal(R"(\+7 \((\d{3}\) \d{7}|\d{5}\) \d{5}))");
    for (const std::uint32_t row : Where("fil_contact", "type", 'p'))
        EXPECT_TRUE(std::regex_match(WideToUtf8(Table("fil_contact").text(row, "phone")), normal));
}

TEST_F(CityFileTest, StopsAreFoundByTheirMapHashes) {
    const auto& stops = Table("ctr_st_stop");
    const auto& layers = Table("map_layer");
    for (std::uint32_t row = 1; row <= stops.row_count(); ++row) {
        const auto layer = stops.number(row, "layer");
        const auto hash = layers.number(layer, "mul") * stops.number(row, "oid") + layers.number(layer, "add");
        EXPECT_EQ(Lookup("maphash_to_st_stop", hash), Rows{row});
        EXPECT_NE(Lookup("maphash_to_route", hash), Rows());
    }
}

} // namespace
} // namespace SampleCity
