#include "data/format/constants.h"
#include "data/writer/data_file_content.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Questions.h"

#include <gmock/gmock.h>

namespace Probe {
namespace {

std::string CityWithPage(const std::string& name, const std::string& page) {
    std::string header = "PK\3\4" + std::string(26, '\0');
    header[18] = static_cast<char>(page.size());
    header[26] = static_cast<char>(name.size());
    const std::string archive = header + name + page;

    VeskData::data_file_content content;
    content.parts.emplace(VeskData::kUiPart, VeskData::byte_string(archive.begin(), archive.end()));
    const std::string city = Testing::ScratchFolder() / "pages.jqdat";
    write_data_file(content, city);
    return city;
}

TEST(HtmlVerb, ShowsChangesAndClicksAPageOfTheCity) {
    const std::string city =
        CityWithPage("common/style_sample.html", "<style>body{margin:0} a{display:block;height:20px;width:50px}</style>"
                                                 "<a href=one></a><div id=more></div>");
    const std::string picture = Testing::ScratchFolder() / "page.png";
    EXPECT_EQ(
        Ask(city, "html style_sample.html --width 80 --set \"more=<a href=two>\" --click 5,30 --click 70,5 " + picture),
        "link two\nleft click 70,5\ncontent 50x40\nbox more 0,20,80,40\n");
    EXPECT_THAT(Testing::ReadBytes(picture), testing::StartsWith("\x89PNG"));
    EXPECT_THAT(Ask(city, "html none.html --width 80 " + picture), testing::HasSubstr("can't read none.html"));
}

} // namespace
} // namespace Probe
