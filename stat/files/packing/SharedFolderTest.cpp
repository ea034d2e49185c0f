#include "stat/files/collectors/StatCollectorFactoryBase.h"
#include "stat/files/collectors/UsageFile.h"
#include "stat/files/formats/Envelope.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/packing/Metadata.h"
#include "stat/files/packing/PackStatistics.h"
#include "stat/files/testing/StatisticsFolder.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>

namespace fs = std::filesystem;
using namespace testing;
using namespace Testing;
using namespace std::literals;

namespace {

class Server final : public Stat::ExtStat::IStatSender {
public:
    Answer Send(const std::wstring& name, std::string_view, bool, HANDLE) override {
        offered.push_back(WideToAnsi(name));
        return offered.back() == refused ? Answer::Refused : answer;
    }

    void Pack() { PackStatistics(*this, {}, nullptr, false); }

    Answer answer = Answer::Silence;
    std::string refused;
    std::vector<std::string> offered;
};

class SharedFolder : public Test {
protected:
    SharedFolder() { ClearStatistics(); }

    /// Of the format "Test", whose schema depends on the tag.
    std::shared_ptr<ExtStat::StatTable> Table(const std::wstring& tag = L"n") {
        const auto collector = factory.PrepareCollector("Test", L"<data_structure><record_content><field type='uint' "
                                                                L"agg='sum' tag='" +
                                                                    tag + L"'/></record_content></data_structure>");
        return collector->GetTable(collector->NewTableKey());
    }

    void Count(int count, const std::wstring& tag = L"n") {
        const auto table = Table(tag);
        table->AddRecord({{tag, count}});
        table->Flush();
    }

    static void CountRun() {
        Stat::ExtStat::BdUsage usage;
        usage.AddRecord("Город", "2011.12.1", {1, 0, "2012.1.17", "2012.1.17"});
        AddToUsageFile(usage);
    }

    /// Of the values after that text, in the files and the packages.
    static int Total(const std::string& name) {
        int total = 0;
        for (const fs::path& folder : {StatFolder(), UploadFolder()})
            for (const std::string& line : ReadStatistics(folder))
                if (const std::size_t place = line.find(name); place != line.npos)
                    total += std::stoi(line.substr(place + name.size()));
        return total;
    }

    static int FileCount(const fs::path& folder = StatFolder()) {
        return std::distance(fs::directory_iterator(folder), {});
    }

    static pid_t Fork(const std::function<void()>& work) {
        const pid_t child = fork();
        if (child == 0) {
            work();
            _exit(0);
        }
        return child;
    }

    ExtStat::StatCollectorFactoryBase factory;
    Server server;
};

TEST_F(SharedFolder, CountsGoIntoAFileOfTheirSchemaThatIsFree) {
    Count(2);
    Count(3);
    EXPECT_THAT(ReadStatistics(), ElementsAre("Test n=5"));
    const fs::path first = fs::directory_iterator(StatFolder())->path();
    EXPECT_THAT(first.filename().string(), MatchesRegex("xs_new_1O2JDOS_[0-9]+\\.xstat"));

    Count(1, L"other");
    const auto held = Stat::TryHold(AnsiToWide(first.native()));
    Count(7);
    EXPECT_THAT(ReadStatistics(), UnorderedElementsAre("Test n=5", "Test other=1", "Test n=7"));
}

TEST_F(SharedFolder, RecordsWaitWhileTheyCannotBeWritten) {
    const auto table = Table();
    table->AddRecord({{L"n", 1}});
    fs::create_directories(StatFolder().parent_path().parent_path());
    std::ofstream(StatFolder().parent_path()) << "a file in the folder's place";
    table->Flush();
    fs::remove(StatFolder().parent_path());
    table->Flush();

    // As on a full disk.
    table->AddRecord({{L"n", 2}});
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit tiny{20, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tiny);
    EXPECT_ANY_THROW(table->Flush());
    EXPECT_ANY_THROW(CountRun());
    server.Pack();
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(FileCount(), 1);
    EXPECT_EQ(Total("n="), 1);

    table->Flush();
    EXPECT_THAT(ReadStatistics(), ElementsAre("Test n=3"));
}

TEST_F(SharedFolder, AKilledFlushLeavesTheOldCountsOrTheNew) {
    Count(1000);
    for (int round = 0; round < 20; ++round) {
        const pid_t child = Fork([&] {
            for (;;)
                Count(1);
        });
        usleep(500 + 370 * round);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
    EXPECT_GE(Total("n="), 1000);
}

TEST_F(SharedFolder, NoCountIsLostOrDoubledWhileEightCountAndOnePacks) {
    constexpr int kPrograms = 8, kRounds = 200;
    std::vector<pid_t> children;
    for (int program = 0; program < kPrograms; ++program)
        children.push_back(Fork([&] {
            const auto table = Table();
            for (int round = 0; round < kRounds; ++round) {
                table->AddRecord({{L"n", 1}});
                table->Flush();
                CountRun();
            }
        }));
    while (!children.empty()) {
        server.Pack();
        usleep(5000);
        std::erase_if(children, [](pid_t child) { return waitpid(child, nullptr, WNOHANG) == child; });
    }
    EXPECT_EQ(Total("Test n="), kPrograms * kRounds);
    EXPECT_EQ(Total("run_count="), kPrograms * kRounds);
}

TEST_F(SharedFolder, APackageHoldsUsageThenOrganisationsThenTables) {
    server.Pack();
    EXPECT_THAT(server.offered, IsEmpty());

    Count(2);
    CountRun();
    for (const auto& file : std::vector<fs::directory_entry>(fs::directory_iterator(StatFolder()), {}))
        fs::copy(file, StatFolder() / (file.path().stem().native() + "0000000" + file.path().extension().native()));
    Count(1, L"other");
    const std::string block = Stat::WithChecksum("\5\1\2\3");
    std::ofstream(StatFolder() / "org_view_new_1.bin") << Stat::MakeEnvelope("#VS:O:v1#", "\2\1n\1t\10", block);
    for (const char* name : {"xs_new_malformed.xstat", "xs_new_A_1.xstat", "org_view_new_2.bin", "bd_usage_new_1.xml"})
        std::ofstream(StatFolder() / name) << "damaged";

    server.Pack();
    const std::string uid = "uid " + WideToAnsi(Stat::ExtStat::GetInstallationUid(L""));
    EXPECT_THAT(uid, MatchesRegex("uid [0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));
    const auto table = AnyOf("Test n=4", "Test other=1");
    EXPECT_THAT(ReadStatistics(UploadFolder()),
                ElementsAre(uid, HasSubstr("usage Город issue_date=2011.12.1 run_count=2"), uid,
                            "organisations n t 5 1 2 3", uid, table, uid, table));
    EXPECT_EQ(FileCount(), 4);
}

TEST_F(SharedFolder, APackageThatWasNotSentGoesFirstNextTime) {
    Count(1);
    server.Pack();
    ASSERT_THAT(server.offered, ElementsAre(MatchesRegex("[0-9]{8}_[0-9]+\\.ulstat")));

    // Nothing more is asked of a silent server, and packages do not pile up.
    std::ofstream(UploadFolder() / "other.ulstat") << "waits too";
    Count(1);
    server.Pack();
    EXPECT_THAT(server.offered, SizeIs(2));
    EXPECT_EQ(FileCount(UploadFolder()), 2);
    fs::remove(UploadFolder() / "other.ulstat");
    server.offered.pop_back();

    std::ofstream(UploadFolder() / "empty.ulstat");
    Count(1);
    server.answer = Server::Answer::Taken;
    server.Pack();
    EXPECT_THAT(server.offered, ElementsAre(_, server.offered[0], _));
    EXPECT_EQ(FileCount() + FileCount(UploadFolder()), 0);
}

TEST_F(SharedFolder, AServerThatTakesNoneGetsOnePackageEachWeek) {
    server.answer = Server::Answer::Refused;
    for (int week = 1; week <= 12; ++week) {
        Count(1);
        server.Pack();
        EXPECT_THAT(server.offered, SizeIs(week));
    }
    EXPECT_EQ(FileCount(UploadFolder()), 10);
    EXPECT_EQ(Total("n="), 12);
}

TEST_F(SharedFolder, ARefusedPackageKeepsNothingLaterBack) {
    fs::create_directories(UploadFolder());
    server.answer = Server::Answer::Taken;
    for (const char* refused : {"20120102_7.ulstat", "99990102_7.ulstat"}) { // also from a clock that was ahead
        std::ofstream(UploadFolder() / refused) << "never taken";
        server.refused = refused;
        server.offered.clear();
        for (int week = 0; week < 3; ++week) {
            Count(1);
            server.Pack();
        }
        EXPECT_THAT(server.offered, ElementsAre(refused, _, refused, _, refused));
        fs::remove(UploadFolder() / refused);
        EXPECT_EQ(Total("n="), 1) << "it goes next week";
        server.Pack();
    }
}

} // namespace
