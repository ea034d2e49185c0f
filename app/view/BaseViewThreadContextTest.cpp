#include "app/view/BaseViewThreadContext.h"

#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace {

TEST(BaseViewThreadContext, OpensItsCityAndKnowsItsNetworks) {
    VeskData::data_file_content content{.header = {.name = L"Вельск"}};
    content.tables.table("route_edge");
    BaseViewThreadContext context(VeskData::ScratchDataFile(encode_data_file(content)));
    EXPECT_EQ(context.GetDataFile().get_header().name, L"Вельск");
    EXPECT_TRUE(context.HasRoadNetwork());
    EXPECT_FALSE(context.HasTransportNetwork());

    EXPECT_THROW(BaseViewThreadContext(VeskData::ScratchDataFile({1, 2, 3})), std::runtime_error);
}

} // namespace
