#include "map/view/balloons/LogoTables.h"

#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/device/JQRaster.h"
#include "map/view/balloons/testing/TestLogos.h"
#include "testing/Damage.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using namespace std::string_literals;

class Logos : public testing::Test {
protected:
    LogoTables& Open(const std::map<std::string, std::string>& entries) {
        jqcmp::JQDatabaseWriter writer;
        for (const auto& [name, bytes] : entries)
            writer.AddEntry(name, bytes);
        m_database.OpenFromMemory(writer.Finish());
        return m_logos.emplace(m_database);
    }

    std::string SizeOf(const std::string& code, int index) try {
        const auto logo = m_logos->GetLogoRaster(code, index);
        return logo ? std::to_string(logo->GetWidth()) + "x" + std::to_string(logo->GetHeight()) : "none";
    } catch (const jqcmp::JqException& error) {
        return "error: "s + error.what();
    }

    jqcmp::JQDatabase m_database;
    std::optional<LogoTables> m_logos;
};

TEST_F(Logos, AnIndexCountsWithinItsOwnTable) {
    LogoTables& logos = Open({{"A_LOGO", LogoTable({LogoFile({30, 20}, 0), "no picture", ""})},
                              {"B_LOGO", LogoTable({LogoFile({300, 150}, 0), LogoFile({10, 10}, 0)})}});
    EXPECT_EQ(SizeOf("A", 0), "30x20");
    EXPECT_EQ(logos.GetMaxLogoSize(), (SIZE{200, 100}));
    EXPECT_EQ(SizeOf("B", 0), "300x150");
    EXPECT_EQ(SizeOf("B", 1), "10x10");
    EXPECT_EQ(logos.GetMaxLogoSize(), (SIZE{300, 150}));

    EXPECT_EQ(SizeOf("A", 1), "0x0");
    EXPECT_EQ(SizeOf("A", 2), "0x0");
    for (const int beyond : {3, INT_MAX, -1})
        EXPECT_EQ(SizeOf("A", beyond), "none");
    EXPECT_EQ(logos.GetLogoRaster("A", 0), logos.GetLogoRaster("A", 0));
}

TEST_F(Logos, ATableWrittenByHandIsRead) {
    const std::string gif = "GIF89a\2\0\1\0\x80\0\0\0\0\0\xFF\xFF\xFF,\0\0\0\0\2\0\1\0\0\2\2\x44\x0A\0;"s;
    Open({{"A_LOGO", "\2\0\0\0"s + "\1\0\0\0"s + "skip" + "?" + "\x23\0\0\0"s + "skip" + gif}});
    EXPECT_EQ(SizeOf("A", 1), "2x1");
}

TEST_F(Logos, MissingAndDamagedTablesRaise) {
    const std::string table = LogoTable({LogoFile({30, 20}, 0)});
    Open({{"CUT_LOGO", table.substr(0, table.size() - 1)},
          {"SHORT_LOGO", "\1\0"s},
          {"COUNT_LOGO", "\xFF\xFF\xFF\xFF" + table.substr(4)},
          {"LENGTH_LOGO", table.substr(0, 4) + "\xFE\xFF\xFF\xFF" + table.substr(8)}});
    EXPECT_EQ(SizeOf("", 0), "error: ERROR IMAGE TABLE CODE");
    EXPECT_EQ(SizeOf("OTHER", 0), "error: Can not find Logotip data");
    for (const char* code : {"CUT", "SHORT", "COUNT", "LENGTH", "CUT"})
        EXPECT_TRUE(SizeOf(code, 0).starts_with("error")) << code;
}

TEST_F(Logos, RandomDamageGivesAPictureOrNoneOrTheReadersError) {
    const std::string table = LogoTable({LogoFile({30, 20}, 0), LogoFile({5, 7}, 255), "x"});
    for (unsigned seed = 0; seed < Testing::DamageRounds(200); ++seed) {
        Open({{"A_LOGO", Testing::Damaged(table, seed) + '\0'}});
        for (int index = 0; index < 4; ++index)
            EXPECT_NO_THROW(SizeOf("A", index)) << seed;
    }
}

} // namespace
} // namespace jqMap
