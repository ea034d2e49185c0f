#include "data/writer/data_file_content.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Questions.h"

#include <gtest/gtest.h>

namespace Probe {
namespace {

TEST(RowVerb, PrintsWhatTheDumpHolds) {
    VeskData::data_file_content content;
    content.tables.table("district").add_row({{"name", L"Старый\tгород\\"}, {"map_oid", 7}, {"uid_pk", 9}});
    content.tables.index("map_to_district").add(7, 1);
    content.quick_tables.table("front_splash").add_row({{"pict", VeskData::byte_string{0x0A, 0xF1}}});
    const std::filesystem::path folder = Testing::ScratchFolder() / "rows";
    const std::string city = folder / "city.jqdat";
    dump_data_file(content, folder);
    write_data_file(content, city);

    EXPECT_EQ(Testing::ReadBytes(folder / "district.tsv"), "row\tname\tmap_oid\tuid_pk\n1\tСтарый\\tгород\\\\\t7\t9\n");
    EXPECT_EQ(Testing::ReadBytes(folder / "map_to_district.tsv"), "key\tvalue\n7\t1\n");
    EXPECT_EQ(Ask(city, "row district 1"), "name\tСтарый\\tгород\\\\\nmap_oid\t7\nuid_pk\t9\n");
    EXPECT_EQ(Ask(city, "row map_to_district 7"), "1\n");
    EXPECT_EQ(Ask(city, "row front_splash 1"), "org\t0\nad_file\t0\nad_article\t\npict\t0af1\n");
    EXPECT_NE(Ask(city, "row district 2").find("no row 2"), std::string::npos);
    EXPECT_NE(Ask(city, "row street 1").find("table street is not available"), std::string::npos);
}

} // namespace
} // namespace Probe
