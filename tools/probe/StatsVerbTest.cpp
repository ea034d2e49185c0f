#include "stat/files/testing/StatisticsFolder.h"
#include "tools/probe/Verb.h"

using namespace testing;

namespace {

std::vector<std::string> Stats(std::vector<std::string> words) {
    words.insert(words.begin(), "stats");
    std::stringstream out;
    EXPECT_EQ(Probe::Run(words, out, out), 0);
    std::vector<std::string> lines;
    for (std::string line; std::getline(out, line);)
        lines.push_back(line);
    return lines;
}

TEST(StatsVerb, ShowsWhatTwoRunsOfTheProgramHaveCounted) {
    const auto home = Testing::ScratchFolder() / "counted";
    const auto script =
        Testing::WriteScratchFile("count.drive", "click \"Меню\"\nmenu \"Выход\"\nwait 6000\nexpect-exit 0\n");
    std::ostringstream command;
    command << Testing::BuildPath("bin/probe") << ' ' << Testing::SampleTownPath() << " drive " << script << " --home "
            << home;
    for (int run = 0; run < 2; ++run)
        ASSERT_EQ(std::system(command.str().c_str()), 0);

    std::filesystem::path folder;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(home))
        if (entry.path().native().ends_with("Velm/Stat"))
            folder = entry.path();
    const std::vector<std::string> lines = Stats({folder});
    EXPECT_EQ(Testing::ReadStatistics(folder), lines);

    // Each run has shown the firms of another start theme.
    std::vector<std::string> others = lines;
    const std::size_t firms = std::erase_if(others, [](const std::string& line) {
        return Value(line, MatchesRegex("XStatOrgs .* view_count=[12] open_count=0"));
    });
    EXPECT_GT(firms, 0u);
    std::erase_if(others, [](const std::string& line) {
        return Value(line, MatchesRegex("XStat.* ui_elem_id=Загрузка плагина: .* use_count=2"));
    });
    EXPECT_THAT(others,
                UnorderedElementsAre(HasSubstr("issue_date=2011.12.1 run_count=2 activity=0 first_run=2012.1.17"),
                                     MatchesRegex("XStatOSVersion os_version=.+ wine_version= use_count=2"),
                                     EndsWith(" ui_elem_id=Vesk.AppMenu.Exit use_count=2")));

    EXPECT_THAT(Stats({folder, "--pack"}), ElementsAre(StartsWith("package ")));
    EXPECT_THAT(Testing::ReadStatistics(folder / "../VelmUpdate/StatUL"), IsSupersetOf(lines));
}

} // namespace
