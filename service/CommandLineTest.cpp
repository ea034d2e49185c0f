#include "service/CommandLine.h"

#include <gtest/gtest.h>

TEST(ServiceCommandLine, TheFirstRegisteringSwitchDecidesElseService) {
    using enum ServiceSwitch;
    const std::pair<std::vector<std::string>, ServiceSwitch> lines[] = {
        {{}, None},
        {{"Service", "-Servicing", "--", "x"}, None},
        {{"/sErViCe"}, Service},
        {{"-Service", "-RegServer"}, RegServer},
        {{"-RegServerPerUser", "-UnregServer"}, RegServerPerUser},
        {{"-other", "--unregserver"}, UnregServer},
        {{"one\tword /UnregServerPerUser\tmore"}, UnregServerPerUser},
    };
    for (const auto& [arguments, expected] : lines)
        EXPECT_EQ(FindServiceSwitch(arguments), expected) << testing::PrintToString(arguments);
}
