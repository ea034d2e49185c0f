#include "tools/samplecity/CommandLine.h"

#include <gtest/gtest.h>

namespace SampleCity {

using Arguments = std::vector<std::string>;

TEST(CommandLineTest, TakesOptionsOnEitherSideOfTheFile) {
    const CommandLine line = ParseCommandLine(Arguments{"--seed", "12", "a.jqdat", "--size", "town", "--dump", "rows"});
    EXPECT_EQ(line.output, "a.jqdat");
    EXPECT_EQ(line.size, Size::Town);
    EXPECT_EQ(line.seed, 12u);
    EXPECT_EQ(line.dumpFolder, "rows");
}

TEST(CommandLineTest, RefusesWhatItDoesNotUnderstand) {
    const Arguments wrong[] = {{},
                               {"a", "b"},
                               {"a", "--size"},
                               {"a", "--size", "village"},
                               {"a", "--seed", "1x"},
                               {"a", "--seed", "-1"},
                               {"a", "--countdown", "never"},
                               {"a", "--issued", "2012-02-30"},
                               {"a", "--issued", "01.02.2012"},
                               {"--fast"}};
    for (const Arguments& arguments : wrong)
        EXPECT_THROW(ParseCommandLine(arguments), std::invalid_argument);
}

} // namespace SampleCity
