#include "city/City.h"

#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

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

} // namespace
