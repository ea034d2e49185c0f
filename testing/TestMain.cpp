#include "testing/TestFiles.h"

#include <cstdlib>
#include <gmock/gmock.h>

namespace {

/// Keeps the tests away from the user's and the desktop's settings, named objects, bus, display, printers and proxies.
void IsolateProcess() {
    const std::filesystem::path& home = Testing::ScratchFolder();
    setenv("HOME", home.c_str(), 1);
    setenv("VESK_MACHINE_FOLDER", (home / ".machine").c_str(), 1);
    setenv("VESK_OBJECTS_FOLDER", home.c_str(), 1);
    setenv("GSETTINGS_BACKEND", "memory", 1);
    setenv("CUPS_SERVER", (home / ".no-printers").c_str(), 1);
    setenv("DBUS_SYSTEM_BUS_ADDRESS", ("unix:path=" + (home / ".no-bus").string()).c_str(), 1);
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR",
                             "DBUS_SESSION_BUS_ADDRESS", "http_proxy", "https_proxy", "all_proxy", "no_proxy",
                             "HTTP_PROXY", "HTTPS_PROXY", "ALL_PROXY", "NO_PROXY"})
        unsetenv(name);
}

} // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    IsolateProcess();
    return RUN_ALL_TESTS();
}
