#include "api/host/plugins/PluginLoading.h"

#include "api/host/plugins/PluginDescription.h"
#include "core/text/Conversion.h"
#include "platform/files/ShellFolders.h"
#include "testing/TestFiles.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace {

PluginDescription Describe(const std::string& name) {
    return PluginDescription(AnsiToWide(
        Testing::WriteScratchFile(name + "/a.jqxpi", "<vesk_plugin_info><module_dll path='a.so'/><tag>" + name +
                                                         "</tag><name>" + name + "</name></vesk_plugin_info>")
            .native()));
}

class PluginLoadings : public testing::Test {
protected:
    /// Ends a loading as the program's end does, in the middle, and begins the next.
    void CrashIn(const std::function<void(PluginLoading&)>& load) {
        std::string left;
        {
            PluginLoading loading;
            load(loading);
            left = Testing::ReadBytes(file);
        }
        EXPECT_FALSE(exists(file));
        Testing::WriteScratchFile(relative(file, Testing::ScratchFolder()).native(), left);
    }

    const std::filesystem::path file = Platform::UserRuntimeFolder() / "vesk/loading-plugin";
    const PluginDescription first = Describe("first");
    const PluginDescription second = Describe("second");
    const PluginDescription later = Describe("later");
};

TEST_F(PluginLoadings, LeaveOutWhoseCodeWasRunning) {
    CrashIn([&](PluginLoading& loading) {
        loading.Enter(first);
        loading.Enter(second);
        loading.CounterFor(first)(1);
    });
    const PluginLoading next;
    EXPECT_TRUE(next.WasFatal(first));
    EXPECT_FALSE(next.WasFatal(second));
}

TEST_F(PluginLoadings, LeaveOutAllWhenNobodysWas) {
    CrashIn([&](PluginLoading& loading) {
        loading.Enter(first);
        loading.Enter(second);
        loading.CounterFor(second)(1);
        loading.CounterFor(second)(-1);
    });
    const PluginLoading next;
    EXPECT_TRUE(next.WasFatal(first));
    EXPECT_TRUE(next.WasFatal(second));
    EXPECT_FALSE(next.WasFatal(later));
}

TEST_F(PluginLoadings, AccuseNobodyWhenTheDiskHadNoRoomToTellWhose) {
    signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    PluginLoading loading;
    loading.Enter(first);
    const rlimit full{1, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    loading.CounterFor(second)(1);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_FALSE(exists(file));
}

} // namespace
