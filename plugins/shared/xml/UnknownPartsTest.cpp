#include "plugins/shared/xml/UnknownParts.h"

#include "platform/text/CodePages.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

std::string File(const std::string& objects) {
    return "<kml><Document>" + objects + "</Document></kml>";
}

TEST(UnknownParts, MayHaveOneName) {
    const std::string mark = "<Placemark uid=\"1\"><name>a</name>";
    const UnknownParts parts(File(mark + "<gloss>b</gloss><gloss>c</gloss></Placemark>"), File(mark + "</Placemark>"));
    const auto add = [&](const std::string& text) {
        const std::string file = Platform::ToUtf8(Platform::FromUtf16Bytes(parts.AddedTo(text)));
        return file.substr(file.find("<kml>"));
    };
    const std::string whole = File(mark + "<gloss>b</gloss><gloss>c</gloss></Placemark>");
    EXPECT_EQ(add(File(mark + "</Placemark>")), whole);
    EXPECT_EQ(add(whole), whole);
}

TEST(UnknownParts, TakeLittleLongerThanReadingTheFiles) {
    std::string known, unknown;
    for (int i = 0; i < 20'000; ++i) {
        known += "<Placemark uid=\"" + std::to_string(i) + "\"/>";
        unknown += "<Circle uid=\"c" + std::to_string(i) + "\"/>";
    }
    const std::clock_t start = std::clock();
    EXPECT_TRUE(ParseXml(File(known + unknown)));
    const std::clock_t read = std::clock();
    EXPECT_GT(UnknownParts(File(known + unknown), File(known)).AddedTo(File(known)).size(),
              2 * (known.size() + unknown.size()));
    EXPECT_LT(std::clock() - read, 20 * (read - start));
}

} // namespace
