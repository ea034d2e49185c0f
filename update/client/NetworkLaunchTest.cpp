#include "update/client/NetworkLaunch.h"

#include "core/registry/RegistryWrite.h"
#include "core/text/Conversion.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

TEST(NetworkLaunchTest, NeitherALocalDiskNorAMissingFileIsTheNetwork) {
    EXPECT_FALSE(IsNetworkPath(AnsiToWide(Testing::ScratchFolder().native())));
    EXPECT_FALSE(IsNetworkPath(L"/absent/vesk"));
    EXPECT_FALSE(IsNetworkLaunch());
}

TEST(NetworkLaunchTest, TheMachinesSettingsTellOfAnInstallation) {
    EXPECT_FALSE(IsLocalInstallation());
    VeskCommon::RegistryWrite(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk").SetString(L"path", L"/opt/vesk/");
    EXPECT_TRUE(IsLocalInstallation());
}
