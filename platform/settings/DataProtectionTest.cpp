#include "platform/settings/DataProtection.h"
#include "platform/files/ShellFolders.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

TEST(DataProtection, OnlyTheUserReadsWhatHasNotChanged) {
    const std::string secret = "пароль";
    const auto blob = CryptProtectData(secret);
    ASSERT_TRUE(blob);
    EXPECT_EQ(blob->find(secret), blob->npos);
    EXPECT_NE(CryptProtectData(secret), blob) << "equal data must not look equal";
    EXPECT_EQ(CryptUnprotectData(*blob), secret);
    EXPECT_EQ(CryptUnprotectData(*CryptProtectData("")), "");

    for (std::size_t at = 0; at < blob->size(); ++at) {
        std::string changed = *blob;
        changed[at] ^= 1;
        EXPECT_EQ(CryptUnprotectData(changed), std::nullopt) << at;
        EXPECT_EQ(CryptUnprotectData(blob->substr(0, at)), std::nullopt) << at;
    }

    const std::filesystem::path key = Platform::UserDataFolder() / "vesk/protection.key";
    EXPECT_EQ(std::filesystem::status(key).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    std::ofstream(key) << "another user's";
    EXPECT_EQ(CryptUnprotectData(*blob), std::nullopt);
    EXPECT_TRUE(Platform::IsProtectedData(*blob));
    EXPECT_FALSE(Platform::IsProtectedData(secret));
}

} // namespace
