#include "platform/files/ShellFolders.h"
#include "testing/TestFiles.h"
#include "update/engine/testing/EngineFixture.h"
#include "update/engine/testing/SmallDisk.h"

#include <fstream>
#include <list>

using namespace Testing;
using namespace UpdateUtil;
using namespace testing;
namespace fs = std::filesystem;

namespace {

/// The city takes 540 KB packed and 818 KB unpacked, and 1 MB is left free for others.
class Room : public Test {
protected:
    Room() { engine.Synchronize(); }

    void Mount(const fs::path& folder, const std::string& size) {
        if (!disks.emplace_back(folder, size).IsThere())
            GTEST_SKIP() << "This system lets nobody mount a small disk for a test";
    }

    void UnmountAll() { disks.clear(); }

    UpdateServer server{UpdateServer::SampleTree(2), 2};
    TestEngine engine{{server.Url()}};
    std::list<SmallDisk> disks;
};

void Leave(const std::string& file, std::size_t size) {
    std::ofstream(TempFile(file)) << std::string(size, 'x');
}

TEST_F(Room, WhatDoesNotFitIsNotBegunAndLeavesNothing) {
    Mount(InFolder(GetTempDir()), "size=2000k");
    if (IsSkipped())
        return;
    Leave(kSecondIssue + ".msiz.part", 1000);
    Leave("Sosnovka-01.12.2011.msi", 1000);
    EXPECT_THAT(engine.Download({kSecondIssue, "Walks-1.0"}),
                ElementsAre(_, StartsWith("На диске не хватает места: нужно 2.3 МБ, свободно 1.9 МБ (/"), _, _, _,
                            "downloaded Walks-1.0", "completed"));
    EXPECT_THAT(FilesIn(GetTempDir()), ElementsAre("Walks-1.0.msi"));
    EXPECT_THAT(TakeDownloads(server, "012.msiz"), IsEmpty());
}

TEST_F(Room, AHalfNeedsOnlyTheRestAndOldFilesGiveWay) {
    Mount(InFolder(GetTempDir()), "size=2400k");
    if (IsSkipped())
        return;
    const std::string part = ReadBytes(SampleFile("download/" + kSecondIssue + ".msiz")).substr(0, 400'000);
    std::ofstream(TempFile(kSecondIssue + ".msiz.part")) << part;
    Leave("Sosnovka-01.11.2011.msiz.part", 500'000);
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains("downloaded " + kSecondIssue));
    EXPECT_THAT(TakeDownloads(server, ".msiz"), ElementsAre(kSecondIssue + ".msiz bytes=400000-"));
    EXPECT_THAT(FilesIn(GetTempDir()), ElementsAre(kSecondIssue + ".msi"));
}

TEST_F(Room, AFullDiskTellsWhatIsNeededUnlessOldFilesFillIt) {
    Mount(Platform::MachineDataFolder(), "size=6000k");
    if (IsSkipped())
        return;
    InstallSample(kFirstIssue);
    InFolder(GetSignDir());
    Leave("Sosnovka-01.11.2011.msiz.part", 6'200'000);
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains("downloaded " + kSecondIssue));

    ClearStore();
    InstallSample(kFirstIssue);
    InFolder(GetSignDir());
    std::ofstream(Platform::MachineDataFolder() / "others") << std::string(6'200'000, 'x');
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains(HasSubstr("нужно 3.3 МБ, свободно 0 Б (/")));
}

TEST_F(Room, WhoHasFetchedAHalfNeedsNoMoreThanBefore) {
    const std::string size = std::to_string(4 * fs::file_size(SampleFile("kept/" + kSecondIssue + ".msi")) + 1'300'000);
    const auto hasRoom = [&](std::size_t fetched) {
        Mount(Platform::MachineDataFolder(), "size=" + size);
        if (IsSkipped())
            return true;
        const fs::path program = Platform::MachineDataFolder() / "program";
        fs::create_directory(program);
        RegistryHelper::SetProgramFolder(AnsiToWide(program.native()));
        std::ofstream(TempFile(kSecondIssue + ".msiz.part"))
            << ReadBytes(SampleFile("download/" + kSecondIssue + ".msiz")).substr(0, fetched);
        const auto events = engine.Download({kSecondIssue});
        RegistryHelper::SetProgramFolder(L"");
        UnmountAll();
        return std::ranges::count(events, "downloaded " + kSecondIssue) == 1;
    };
    EXPECT_TRUE(hasRoom(0));
    EXPECT_TRUE(hasRoom(500'000));
}

TEST_F(Room, ThePackagesOfARunAddUpWhereTheyAreInstalled) {
    const fs::path program = ScratchFolder() / "program";
    Mount(program, "size=2000k");
    if (IsSkipped())
        return;
    RegistryHelper::SetProgramFolder(AnsiToWide(program.native()));
    Leave("Sosnovka-01.12.2011.msiz.part", 1000);
    EXPECT_THAT(engine.Download({kSecondIssue, "Sosnovka-01.12.2011"}),
                AllOf(Contains("downloaded " + kSecondIssue),
                      Contains(EndsWith("нужно 2.5 МБ, свободно 2.0 МБ (" + program.native() + ")."))));
    EXPECT_THAT(FilesIn(GetTempDir()), SizeIs(2)) << "they are in nobody's way";

    // The previous issue goes.
    UnmountAll();
    Mount(program, "size=1900k");
    InstallSample(kFirstIssue);
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains("downloaded " + kSecondIssue));
    RegistryHelper::SetProgramFolder(L"");
}

TEST_F(Room, WhatIsNotKnownOrNotNeededIsNotLacking) {
    // Some disks tell no sizes.
    Mount(InFolder(GetTempDir()), "size=0");
    if (IsSkipped())
        return;
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains("downloaded " + kSecondIssue));

    // The package is here, and goes to others.
    UnmountAll();
    Mount(InFolder(GetTempDir()), "size=1000k");
    fs::copy_file(SampleFile("kept/" + kSecondIssue + ".msi"), TempFile(kSecondIssue + ".msi"));
    server.TakeRequests();
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains("downloaded " + kSecondIssue));
    EXPECT_THAT(server.TakeRequests(), IsEmpty());

    // But it doesn't stay in a full home when they lack room.
    const fs::path program = ScratchFolder() / "program";
    Mount(program, "size=1000k");
    RegistryHelper::SetProgramFolder(AnsiToWide(program.native()));
    EXPECT_THAT(engine.Download({kSecondIssue}), Contains(EndsWith("(" + program.native() + ").")));
    EXPECT_THAT(FilesIn(GetTempDir()), IsEmpty());
    RegistryHelper::SetProgramFolder(L"");
}

TEST_F(Room, TheVeryFirstCheckTellsOfAFullDisk) {
    ClearStore();
    server.TakeRequests();
    Mount(Platform::MachineDataFolder(), "nr_inodes=1");
    if (IsSkipped())
        return;
    EXPECT_THAT(engine.Synchronize(), Contains("SynchronizeFail"));
    EXPECT_TRUE(engine.Context().IsDiskFull());
    EXPECT_THAT(server.TakeRequests(), IsEmpty());
}

} // namespace
