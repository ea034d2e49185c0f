#include "data/testing/TestCity.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"
#include "tools/probe/SchemaPage.h"
#include "tools/probe/testing/Questions.h"

#include <gmock/gmock.h>

namespace Probe {
namespace {

using testing::EndsWith;
using testing::HasSubstr;

TEST(CheckVerb, FindsNoFaultInTheSampleTowns) {
    const std::string answer = Ask(Testing::SampleTownPath(), "check");
    EXPECT_THAT(answer, HasSubstr("\ntable\torg\t300\n"));
    EXPECT_THAT(answer, EndsWith("\nok\n"));
    EXPECT_THAT(Ask(Testing::BuildPath("cities/real_names.jqdat"), "check"), EndsWith("\nok\n"));
}

TEST(CheckVerb, NamesEachFault) {
    VeskData::data_file_content content;
    content.tables.table("org").add_row({{"name", L"Заря"}});
    content.tables.table("fil").add_row({{"org", 2}});
    content.tables.table("rub2");
    content.tables.table("wrk_time").add_row({{"schedule", L"<week"}});
    content.tables.table("bld_name");
    content.tables.index("id_to_org").add(7, 3);
    content.quick_tables.table("front_splash").add_row({{"org", 1}, {"ad_file", 1}});
    std::string bytes(Tesvil::as_text(encode_data_file(content)));
    bytes.replace(bytes.find("bld_name"), 3, "bad");

    const std::string answer = Ask(Testing::WriteScratchFile("faulty.jqdat", bytes), "check");
    for (const char* line :
         {"fault\tblocks\t", "fault\tbad_name\tTABLES.md has no table or index of this name\n",
          "fault\tfil\tcolumn org, row 1: org has no row 2\n", "fault\tid_to_org\tkey 7: org has no row 3\n",
          "table\torg\t1\n", "fault\trub2\tit is ignored without rub1, which is missing\n",
          "fault\tfront_splash\tcolumn ad_file, row 1: chm_store has no row 1\n",
          "fault\twrk_time\trow 1: `schedule` is no XML\n", "probe: faults: "})
        EXPECT_THAT(answer, HasSubstr(line));
}

TEST(CheckVerb, NamesGapsInTheMapsNumbersAndReferencesIntoThem) {
    using namespace jqMap::jqcmp;
    JQTableWriter parks("UMLRPLCS", {{kOidFieldName, kFieldOid}});
    parks.AddRow({1});
    parks.AddRow({3});
    JQTableWriter districts("UMLRADM0", {{"name", kFieldString}});
    districts.AddRow({L"Заречный"});
    JQDatabaseWriter map;
    map.AddTable(parks);
    map.AddTable(districts);
    VeskData::data_file_content content;
    content.parts[std::string(VeskData::kMapPart)] = map.Finish();
    content.tables.table("territory").add_row({{"name", L"Парк"}, {"map_oid", 4}});
    content.tables.table("district").add_row({{"name", L"Заречный"}, {"map_oid", 1}});
    content.tables.table("district").add_row({{"name", L"Лесной"}, {"map_oid", 9}});

    const std::string bytes(Tesvil::as_text(encode_data_file(content)));
    const std::string answer = Ask(Testing::WriteScratchFile("gaps.jqdat", bytes), "check");
    EXPECT_THAT(answer, HasSubstr("fault\tUMLRPLCS\tno object has the number 2"));
    EXPECT_THAT(answer, HasSubstr("fault\tterritory\trow 1: `map_oid`: the map's table UMLRPLCS has no object 4\n"));
    EXPECT_THAT(answer, HasSubstr("fault\tdistrict\trow 2: `map_oid`: Illegal OID: request OID = 0 or biger then "
                                  "maximumum (the map's table UMLRADM0 has no object 9)\n"));
}

/// A town that is written from the publishers' pages alone, then with one mistake after the other.
TEST(CheckVerb, NamesWhatPublishersGetWrong) {
    const std::string script = Testing::SourcePath("tools/probe/check/testing/mistakes.py").string();
    const std::string probe = Testing::BuildPath("bin/probe").string();
    const std::string arguments = script + "' '" + probe + "' '" + Testing::ScratchFolder().string();
    EXPECT_EQ(std::system(("python3 '" + arguments + '\'').c_str()), 0);
}

TEST(SchemaPage, IsCurrent) {
    EXPECT_EQ(Testing::ReadBytes(Testing::SourcePath("data/TABLES.md")), DescribeSchema())
        << "run build/bin/probe schema >data/TABLES.md";
}

/// The town, damaged in one table or index, or anywhere. Pictures and the map fill most of the file, so damage that is
/// spread evenly would seldom meet the directory.
std::string DamagedTown(unsigned seed) {
    static const std::string town = Testing::ReadBytes(Testing::SampleTownPath());
    static VeskData::vesk_data_file file(Utf8ToWide(Testing::SampleTownPath().string()), false);
    constexpr std::array kSearched = {"org",          "fil",        "fil_contact",     "address_elem",
                                      "org_rub",      "fil_rub",    "addrelem_to_fil", "fil_to_addrelem",
                                      "phone_format", "rub_to_org", "district_to_fil", "org_to_alwaysshowfil",
                                      "org_adprop"};
    if (seed % 4 == 0)
        return Testing::Damaged(town, seed);
    const auto& parts = file.get_tables().parts().entries();
    const Tesvil::file_view& part = seed % 4 == 1 ? std::next(parts.begin(), seed / 4 % parts.size())->second
                                                  : parts.at(kSearched[seed % kSearched.size()]);
    const std::string damaged = Testing::Damaged(town.substr(part.offset(), part.size()), seed);
    return std::string(town).replace(part.offset(), damaged.size(), damaged);
}

TEST(CheckVerb, DamagedTownsGiveAnErrorOrAnswers) {
    const std::string sound = Testing::ReadBytes(Testing::SampleTownPath());
    const std::string everywhere = "--rect -2000000000,-2000000000,2000000000,2000000000";
    for (unsigned seed = 0; seed < Testing::DamageRounds(20); ++seed) {
        const std::string bytes = DamagedTown(seed);
        const std::string city = Testing::WriteScratchFile("damaged.jqdat", bytes);
        const std::string verdict = Ask(city, "check");
        EXPECT_THAT(verdict, HasSubstr(bytes == sound ? "\nok\n" : "probe: ")) << seed;

        const std::string row = std::to_string(1 + seed % 5);
        for (const std::string& options :
             {std::string(), "--name ан --district " + row, "--rubric " + std::to_string(1 + seed % 100),
              "--street " + row + " --advertisers", "--phone 234 " + everywhere, "--phone 5-6 --eaddr w" + row})
            EXPECT_LT(Ask(city, "orgs " + options).size(), sound.size()) << seed;
    }
}

} // namespace
} // namespace Probe
