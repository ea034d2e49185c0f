#include "platform/files/ShellFolders.h"
#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace Platform;
namespace fs = std::filesystem;

namespace {

TEST(Autostart, TheDesktopStartsWhatTheRunKeyLists) {
    HKEY key = nullptr;
    ASSERT_EQ(RegCreateKeyExW(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run", 0, nullptr, 0,
                              KEY_READ | KEY_WRITE, nullptr, &key, nullptr),
              ERROR_SUCCESS);
    const fs::path entry = SystemRoot() / "etc/xdg/autostart/velm-notifier.desktop";
    const std::string data = ToUtf16Bytes(std::wstring(L"\"/opt/100% $x/Notifier.exe\" -delayed_start\0", 44));
    ASSERT_EQ(RegSetValueExW(key, L"Velm Notifier", 0, REG_SZ, reinterpret_cast<const BYTE*>(data.data()),
                             static_cast<DWORD>(data.size())),
              ERROR_SUCCESS);
    EXPECT_EQ(Testing::ReadBytes(entry), "[Desktop Entry]\nType=Application\nName=Velm Notifier\n"
                                         "TryExec=/opt/100% $x/Notifier\n"
                                         "Exec=\"/opt/100%% \\\\$x/Notifier\" \"-delayed_start\"\n");

    EXPECT_EQ(RegDeleteValueW(key, L"velm notifier"), ERROR_SUCCESS);
    EXPECT_FALSE(fs::exists(entry));
    RegCloseKey(key);
}

} // namespace
