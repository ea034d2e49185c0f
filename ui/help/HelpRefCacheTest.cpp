#include "ui/help/HelpRefCache.h"

#include "platform/sync/Clock.h"
#include "platform/sync/WallClock.h"
#include "ui/help/CHelpRefFile.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

TEST(HelpRefCache, DropsOnlyOldFilesAndThoseOfTheFuture) {
    const VirtualClock clock;
    const WallTime start = GetWallClock();
    HelpRefCache cache;
    std::map<std::uint32_t, std::weak_ptr<CHelpRefFile>> files;
    const auto keptAfterInserting = [&](std::uint32_t id, std::chrono::seconds time) {
        SetWallClock(start + time);
        auto file = std::make_shared<CHelpRefFile>("");
        files[id] = file;
        cache.Insert(id, std::move(file));

        std::string kept;
        for (const auto& [number, each] : files)
            kept += each.expired() ? "" : std::to_string(number);
        return kept;
    };

    keptAfterInserting(1, 0s);
    keptAfterInserting(2, 10s);
    EXPECT_EQ(keptAfterInserting(3, 20s), "123");
    EXPECT_TRUE(cache.Find(1));
    EXPECT_EQ(keptAfterInserting(4, 615s), "134");
    EXPECT_EQ(keptAfterInserting(5, 5000s), "45");
    EXPECT_EQ(keptAfterInserting(6, 1000s), "46");
    EXPECT_FALSE(cache.Find(5));
}

} // namespace
