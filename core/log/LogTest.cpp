#include "core/log/Log.h"

#include "core/log/Config.h"
#include "core/text/Utf8.h"
#include "platform/text/CodePages.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>
#include <thread>
#include <unistd.h>

using namespace VeskLog;
using testing::ElementsAre;
using testing::MatchesRegex;

namespace {

const std::string kStamp = "[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2} \\([0-9A-F]{4,}\\) ";

std::vector<std::string> LoggedLines() {
    std::istringstream text(WideToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(WideToUtf8(GetConfig().Path())))));
    std::vector<std::string> lines;
    for (std::string line; std::getline(text, line);)
        lines.push_back(line);
    return lines;
}

TEST(LogConfig, Grammar) {
    const std::pair<std::wstring, std::vector<category_levels>> valid[] = {
        {L" \r\n", {}},
        {L"{ * }\n", {{L"", AllLevels()}}},
        {L"{ERROR} Sys} Info {INFO ERROR}", {{L"", {ERROR}}, {L"Sys} Info", {INFO, ERROR}}}},
        {L"Старт{TRACEFATAL}x{}", {{L"Старт", {TRACE, FATAL}}, {L"x", {}}}},
    };
    for (const auto& [text, entries] : valid) {
        EXPECT_FALSE(ParsedConfig(text).failed);
        EXPECT_EQ(ParsedConfig(text).entries, entries);
    }
    for (const wchar_t* text : {L"{INFO}", L"{* TRACE}", L"{error}", L"{*} x", L"a{TRACE", L"{TRACE,ERROR}"})
        EXPECT_TRUE(ParsedConfig(text).failed) << text;
}

TEST(LogConfig, AValidTextReplacesEverything) {
    Config config(L"");
    config.Apply(ParsedConfig(L"{FATAL} A{TRACE} A{ERROR}"));
    config.Apply(ParsedConfig(L"broken"));
    EXPECT_EQ(config.Levels(L"A"), LevelSet{ERROR});
    EXPECT_EQ(config.Levels(L"a"), LevelSet{FATAL});
    config.Apply(ParsedConfig(L"B{*}"));
    EXPECT_EQ(config.Levels(L"A"), LevelSet{});
}

TEST(Log, WritesNothingWithoutItsFolder) {
    Testing::InFreshProcess([] {
        std::filesystem::create_directory(Testing::ScratchFolder() / "Desktop");
        ApplyConfig(ParsedConfig(L"{*}"));
        Log<1>(L"SysInfo") << "abc";
        EXPECT_TRUE(std::filesystem::is_empty(Testing::ScratchFolder() / "Desktop"));
    });
}

TEST(Log, WritesTheConfiguredLinesToTheDailyFile) {
    Testing::InFreshProcess([] {
        Testing::WriteScratchFile(".config/user-dirs.dirs", "XDG_DESKTOP_DIR=\"$HOME/Рабочий стол\"\n");
        Testing::WriteScratchFile("Рабочий стол/core_test_Log/log.cfg", "{ERROR} SysInfo{INFO }");
        Log<1>(L"SysInfo") << "узкий " << std::wstring(L"широкий") << ' ' << -5;
        Log<1>(L"Other") << "off";
        Log<2>(L"Other") << std::string("on");
        EXPECT_THAT(WideToUtf8(GetConfig().Path()),
                    MatchesRegex(".*_Log/[0-9]{2}\\.[0-9]{2}\\.[0-9]{4}_" + std::to_string(getpid()) + "\\.log"));
        EXPECT_THAT(LoggedLines(), ElementsAre(MatchesRegex(kStamp + "INFO  \\[SysInfo] узкий широкий -5\r"),
                                               MatchesRegex(kStamp + "ERROR \\[Other] on\r")));
    });
}

TEST(Log, ThreadsWriteWholeLinesWhileTheLevelsChange) {
    Testing::InFreshProcess([] {
        Testing::WriteScratchFile("Desktop/core_test_Log/no-config", "");
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([] {
                for (int line = 0; line < 100; ++line) {
                    Log<1>(L"Worker") << "line " << line;
                    ApplyConfig(ParsedConfig(line % 2 ? L"{*}" : L"Worker{INFO }"));
                }
            });
        threads.clear();
        EXPECT_EQ(LoggedLines().size(), 400u);
        EXPECT_THAT(LoggedLines(), testing::Each(MatchesRegex(kStamp + "INFO  \\[Worker] line [0-9]+\r")));
    });
}

} // namespace
