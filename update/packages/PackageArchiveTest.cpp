#include "update/packages/PackageArchive.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "update/packages/testing/InstallerPackages.h"

#include <cstring>
#include <gtest/gtest.h>

namespace UpdateServerLib {
namespace {

namespace fs = std::filesystem;
using namespace Testing;

/// With the checksums that the damaged headers would have, so that the damage reaches their fields.
std::string DamagedPackage(const std::string& sound, unsigned seed) {
    std::string bytes = Damaged(sound, seed);
    for (std::size_t at = 0; seed % 4 && at + kTarBlockSize <= bytes.size(); at += kTarBlockSize) {
        TarHeader header;
        std::memcpy(&header, &bytes[at], sizeof header);
        if (std::string_view(header.magic, 5) != "ustar")
            continue;
        std::snprintf(header.checksum, sizeof header.checksum, "%07o", TarChecksum(header));
        std::memcpy(&bytes[at], &header, sizeof header);
    }
    return bytes;
}

TEST(PackageArchive, DamagedOnesAreRefusedOrNameOnlyWhatTheyHold) {
    std::vector<Entry> entries;
    for (int i = 0; i < 20; ++i) {
        const std::string folder = "files/folder" + std::to_string(i);
        entries.insert(entries.end(), {Folder(folder), {folder + "/file", std::string(i * 50, 'x')}});
    }
    const std::string sound = Package("a-1.0", entries);
    int opened = 0;
    for (unsigned seed = 0; seed < DamageRounds(500); ++seed) {
        const std::string bytes = DamagedPackage(sound, seed);
        ErrorOf([&] {
            const PackageArchive archive(WriteScratchFile("damaged.msi", bytes));
            ++opened;
            for (const PackageArchive::File& file : archive.GetFiles()) {
                EXPECT_LE(file.offset + file.size, bytes.size()) << seed;
                EXPECT_EQ(fs::path(file.path).lexically_normal(), file.path) << seed;
                EXPECT_TRUE(fs::path(file.path).is_relative() && !file.path.starts_with("..")) << seed;
            }
        });
    }
    EXPECT_GT(opened, 0);
}

} // namespace
} // namespace UpdateServerLib
