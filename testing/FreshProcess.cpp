#include "testing/FreshProcess.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace Testing {
namespace {

/// The copy reports nothing by itself, but its error stream is shown when it fails.
[[noreturn]] void RunAndExit(const std::function<void()>& checks) {
    checks();
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i)
        std::cerr << result.GetTestPartResult(i);
    std::exit(result.Failed() ? EXIT_FAILURE : EXIT_SUCCESS);
}

} // namespace

void InFreshProcess(const std::function<void()>& checks) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(RunAndExit(checks), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

} // namespace Testing
