#include "platform/sync/ChangeNotifications.h"

#include "platform/sync/Sync.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace {

TEST(ChangeNotifications, SignalTheChosenChangesUntilRearmed) {
    const std::wstring scratch = Platform::FromUtf8(Testing::ScratchFolder().native());
    Testing::WriteScratchFile("watched/old", "");
    const HANDLE watch =
        FindFirstChangeNotificationW((scratch + L"/watched").c_str(), TRUE, FILE_NOTIFY_CHANGE_FILE_NAME);
    Testing::WriteScratchFile("watched/old", "only written");
    EXPECT_EQ(WaitForSingleObject(watch, 0), WAIT_TIMEOUT);
    for (const char* name : {"watched/new", "watched/below/first", "watched/below/second"}) {
        Testing::WriteScratchFile(name, "");
        EXPECT_EQ(WaitForSingleObject(watch, 0), WAIT_OBJECT_0) << name;
        EXPECT_EQ(WaitForSingleObject(watch, 0), WAIT_OBJECT_0) << name;
        FindNextChangeNotification(watch);
        EXPECT_EQ(WaitForSingleObject(watch, 0), WAIT_TIMEOUT) << name;
    }
    EXPECT_TRUE(FindCloseChangeNotification(watch));
    EXPECT_EQ(FindFirstChangeNotificationW((scratch + L"/absent").c_str(), FALSE, 1), INVALID_HANDLE_VALUE);
}

} // namespace
