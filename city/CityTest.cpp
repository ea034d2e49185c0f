#include "city/City.h"

#include "city/Opening.h"
#include "data/format/constants.h"
#include "data/testing/TestCity.h"
#include "data/writer/container_writer.h"
#include "map/view/testing/TestMap.h"
#include "search/writer/CityDictionary.h"

#include <gmock/gmock.h>

namespace {

TEST(City, OpensItsFileAndKnowsItsNetworks) {
    VeskData::data_file_content content{.header = {.name = L"Вельск"}};
    content.tables.table("route_edge");
    City city(VeskData::ScratchDataFile(encode_data_file(content)));
    EXPECT_EQ(city.GetDataFile().get_header().name, L"Вельск");
    EXPECT_TRUE(city.HasRoadNetwork());
    EXPECT_FALSE(city.HasTransportNetwork());

    EXPECT_THROW(City(VeskData::ScratchDataFile({1, 2, 3})), std::runtime_error);
}

/// Whatever keeps the program from opening a city keeps a publisher from publishing it.
TEST(Opening, TellsWhichPartAViewCouldNotDoWithout) {
    using VeskData::byte_string;
    constexpr double kIssued = 41000;
    const auto faultOf = [&](const std::function<void(VeskData::data_file_content&)>& spoil) {
        VeskData::data_file_content content{.header = {.bd = kIssued, .name = L"Вельск"}};
        content.tables.table("city").add_row({{"name", L"Вельск"}, {"default_city", true}});
        content.parts[std::string(VeskData::kMapPart)] = jqMap::TestMap().Write();
        content.aligned_data = UniSearch::Dictionary::CompileCityDictionary(content.tables);
        spoil(content);
        return VeskData::ErrorOf([&] { CheckOpening(VeskData::ScratchDataFile(encode_data_file(content))); });
    };
    EXPECT_EQ(faultOf([](auto&) {}), "");
    EXPECT_THAT(faultOf([](auto& content) { content.header.name.clear(); }), testing::HasSubstr("\"name\" is empty"));
    EXPECT_THAT(faultOf([](auto& content) {
                    content.parts[std::string(VeskData::kMapPart)] = {1, 2, 3};
                }),
                testing::HasSubstr("\"map\" can't be read"));
    EXPECT_THAT(faultOf([](auto& content) { content.aligned_data = byte_string(100); }),
                testing::HasSubstr("dictionary"));
    EXPECT_THAT(faultOf([](auto& content) {
                    content.options.reset();
                    content.parts[std::string(VeskData::kOptionsPart)] =
                        VeskData::container_writer().add("abtct", byte_string()).bytes();
                }),
                testing::HasSubstr("\"opt\" can't be read: read beyond EOF in \"abtct\""));
}

} // namespace
