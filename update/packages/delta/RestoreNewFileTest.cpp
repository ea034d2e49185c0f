#include "update/packages/delta/RestoreNewFile.h"

#include "core/file/CompressedWriter.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "update/packages/writer/FindDifferences.h"

#include <gtest/gtest.h>

namespace DiffLib {
namespace {

using namespace std::string_literals;

struct File {
    std::uint32_t read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
        return offset > bytes.size() ? 0 : bytes.copy(static_cast<char*>(buffer), count, offset);
    }
    std::uint32_t file_size() const { return bytes.size(); }
    void Write(std::string_view more) { bytes += more; }

    std::string bytes;
};

/// The target, or the error.
std::string Restore(const std::string& source, const std::string& diff) {
    File target;
    const std::string error = Testing::ErrorOf([&] { RestoreNewFile(File{source}, File{diff}, target, nullptr); });
    return error.empty() ? target.bytes : error;
}

std::string MakeDiff(const std::string& source, const std::string& target) {
    std::ostringstream commands, inserted;
    FindDifferences(source, target, commands, inserted);
    std::string diff = "$DF3$";
    Tesvil::append_byte_string(diff, commands.str());
    return diff + inserted.str();
}

std::string Noise(std::size_t size, unsigned seed) {
    std::string bytes(size, '\0');
    std::ranges::generate(bytes, std::mt19937(seed));
    return bytes;
}

TEST(RestoreNewFileTest, DiffsWorkedOutByHand) {
    const std::string source = std::string(256, '.').append("0123456789");
    const std::pair<std::string, std::string> cases[] = {{"$DF3$\0"s, ""},
                                                         {"$DF3$\x08\x02\x80\x04\x00\x81\x06\x01\x80xyz"s, "xy6789z"},
                                                         {"$DF3$\x07\x00\x00\xF0\xFF\xFF\xFF\xFF"s, ""},
                                                         {"$DF3", "read beyond EOF"},
                                                         {"$DF2$\0"s, "Invalid diff file format"},
                                                         {"$DF3$\x03\x00\x80"s, "Invalid diff file"},
                                                         {"$DF3$\x02\x03\x80xy", "Invalid diff file"},
                                                         {"$DF3$\x02\x03\x80wxyz", "Invalid diff file"},
                                                         {"$DF3$\x02\x00\xC0"s, "Invalid diff file"},
                                                         {"$DF3$\x01\x01\x80", "read beyond EOF"},
                                                         {"$DF3$\x04\x05\x00\x81\x06"s, "read beyond EOF"},
                                                         {"$DF3$\x07\x02\x00\xF0\xFF\xFF\xFF\xFF"s, "read beyond EOF"},
                                                         {"$DF3$\xF8", "integer overflow"},
                                                         {"$DF3$\xFC", "invalid compressed integral format"}};
    for (const auto& [diff, result] : cases)
        EXPECT_EQ(Restore(source, diff), result) << testing::PrintToString(diff);
}

TEST(RestoreNewFileTest, ProgressGrowsFromZeroAndCancels) {
    struct Progress final : IProgressCallback {
        bool OnProgress(int percent) override {
            seen.push_back(percent);
            return percent < 50;
        }
        std::vector<int> seen;
    } progress;

    File target;
    EXPECT_FALSE(RestoreNewFile(File{}, File{"$DF3$\x06\x01\x80\x01\x80\x01\x80xyz"}, target, &progress));
    EXPECT_EQ(progress.seen, (std::vector{0, 33, 67}));
    EXPECT_EQ(target.bytes, "xy");
}

TEST(FindDifferencesTest, MovedAndRepeatedBlocksCostOnlyTheirCommands) {
    const std::string a = Noise(70'001, 1), b = Noise(40'003, 2), fresh = Noise(20'000, 3), zeros(100'000, '\0');
    std::string edited = a;
    for (std::size_t i = 0; i < edited.size(); i += 1000)
        ++edited[i];

    const struct {
        std::string source, target;
        std::size_t largestDiff;
    } cases[] = {{"", "", 6},
                 {a, "short", 20},
                 {"short", fresh, fresh.size() + 20},
                 {a + b, b + "x" + a + b, 60},
                 {a + b, b.substr(7) + fresh + a.substr(3, 50'000), fresh.size() + 40},
                 {a, edited, 600},
                 {zeros, "x" + zeros + zeros, 60}};
    for (const auto& [source, target, largestDiff] : cases) {
        const std::string diff = MakeDiff(source, target);
        EXPECT_LE(diff.size(), largestDiff);
        EXPECT_TRUE(Restore(source, diff) == target) << target.size();
    }
}

TEST(RestoreNewFileTest, DamagedFilesGiveExactDiffsAndDamagedDiffsNoCrash) {
    const std::string source = Noise(2000, 1) + std::string(300, 'a');
    for (unsigned seed = 0; seed < Testing::DamageRounds(500); ++seed) {
        const std::string target = Testing::Damaged(source.substr(seed % 900) + source, seed);
        const std::string diff = MakeDiff(source, target);
        ASSERT_TRUE(Restore(source, diff) == target) << seed;
        Restore(source, Testing::Damaged(diff, seed));
    }
}

} // namespace
} // namespace DiffLib
