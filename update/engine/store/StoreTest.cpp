#include "core/Exceptions.h"
#include "platform/sync/Sync.h"
#include "update/engine/server/SizeDescriber.h"
#include "update/engine/store/MsiLookup.h"
#include "update/engine/store/PackageFilesStorage.h"
#include "update/engine/store/SafeFile.h"
#include "update/engine/testing/EngineFixture.h"
#include "update/packages/testing/SignedFiles.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/protocol/Stopping.h"

using namespace Testing;
using namespace UpdateUtil;
using namespace testing;
using UpdateServerLib::V3::PackageParsedName;
namespace fs = std::filesystem;

namespace {

void Write(const fs::path& path, const std::string& bytes = "x") {
    fs::create_directories(path.parent_path());
    std::ofstream(path) << bytes;
}

TEST(StorePaths, ADeltaSharesAllButItsDownloadWithItsTarget) {
    const PackageParsedName delta(std::string("City~north-2.0-from-1.0"));
    const std::wstring root = GetUpdateRootDir();
    EXPECT_EQ(GetPartFilePath(delta), root + L"Temp/City~north-2.0-from-1.0.delta.part");
    EXPECT_EQ(GetTempMsiPath(delta), root + L"Temp/City~north-2.0.msi");
    EXPECT_EQ(GetSignFilePath(delta), root + L"Repository/Sign/City~north-2.0.sign");

    ClearStore();
    Write(InFolder(root, "Log"));
    EXPECT_THROW(GetPackageLogPath(delta), std::exception);
    ClearStore();
}

TEST(SafeFile, KeepsThePreviousContentAndFinishesABrokenReplacement) {
    const fs::path file = ScratchFolder() / "list";
    std::string content;
    EXPECT_FALSE(SafeReadFile(Wide(file), content));
    EXPECT_FALSE(SafeWriteFile(Wide(file / "no folder"), "text"));

    WriteScratchFile("list.new", "one\n");
    EXPECT_TRUE(SafeWriteFile(Wide(file), "two\n"));
    EXPECT_EQ(ReadBytes(file), "two\n");
    EXPECT_EQ(ReadBytes(file.string() + ".current"), "one\n");

    fs::rename(file, file.string() + ".new");
    EXPECT_TRUE(SafeReadFile(Wide(file), content));
    EXPECT_EQ(content, "two\n");
    EXPECT_TRUE(exists(file));
}

TEST(MsiLookup, FindsTheNewestOfExactlyThatPackageInAnyFolder) {
    ClearStore();
    for (const char* file : {"City-1.2.msi", "a/City-1.2.msi", "a/b/City-1.10.msi", "CityMap-2.0.msi", "city-3.0.msi",
                             "City.msi", "City-4.0-beta.msi", "City~north-1.0.msi"})
        Write(InFolder(GetInstallDir(), file));

    EXPECT_EQ(MsiLookup::FindMsiPath("City-1.2"), GetInstallDir() + L"City-1.2.msi");
    EXPECT_EQ(MsiLookup::FindMsiPath("City-9"), L"");
    PackageParsedName newest;
    EXPECT_TRUE(MsiLookup::FindNewestMsi("City", newest));
    EXPECT_FALSE(MsiLookup::FindNewestMsi("Town", newest));
    EXPECT_EQ(newest.GetFullName(), "City-1.10");
}

TEST(SizeDescriber, TriesADeltaOnlyBetweenCloseDates) {
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"01.02.2010", "15.04.2010", true},  {"01.01.2010", "11.04.2010", true}, {"01.01.2010", "12.04.2010", false},
        {"01.01.2010", "01.01.2010", false}, {"01.12.2011", "02.01.2012", true}, {"1.0", "1.1", false},
        {"aa.01.2010", "02.01.2010", false},
    };
    for (const auto& [older, newer, areClose] : cases)
        EXPECT_EQ(AreDatesClose({older, ""}, {newer, ""}), areClose) << older << ' ' << newer;
}

TEST(InfoFiles, TheHighestVersionCountsAndABadFileCostsOnlyItself) {
    TestEngine engine;
    for (const std::string name : {"City-1.9", "City-1.10", "../Town-1.0"}) {
        UpdateServerLib::V3::PackageInfo package;
        UpdateServerLib::V3::ParsePackageInfoXml(
            [] {
                const std::string text = ReadBytes(SampleFile("download/Walks-1.0.info"));
                return text.substr(text.find('\n') + 1);
            }(),
            package, false);
        package.fullName = name;
        Write(InFolder(GetInfoDir(), fs::path(name).filename().string() + ".info"),
              Signer().Sign(MakeDescription(package, UpdateServerLib::DescriptionForm::Format3)));
    }
    Write(InFolder(GetInfoDir(), "Bad-1.0.info"));

    engine.Catalog().Refresh();
    EXPECT_THAT(engine.Offered(), ElementsAre("City-1.10"));
}

TEST(PackageFilesStorage, TheMostUsefulFileOfEachPackageCountsAndOnlyTidyingDeletesTheOthers) {
    using Names = std::set<std::string>;
    const std::string part = "p-2.0.msiz.part", deltaPart = "p-2.0-from-1.0.delta.part";
    const struct {
        Names files;
        std::optional<bool> comesAsDelta;
        std::string listed;
        Names kept;
    } cases[] = {
        {{"p-1.9.msiz", "p-1.10.msiz"}, {}, "p-1.10.msiz", {"p-1.10.msiz"}},
        {{deltaPart, "p-2.0.msiz", part}, {}, "p-2.0.msiz", {"p-2.0.msiz"}},
        {{"p-2.0-from-1.0.delta", "p-2.0.msi", "p-2.0.msiz"}, {}, "p-2.0.msi", {"p-2.0.msi"}},
        {{"notes.txt", "p.msiz", "p-2.0.msi.temp"}, {}, "", {}},
        {{deltaPart, part}, {}, "", {deltaPart, part}},
        {{deltaPart, part}, true, deltaPart, {deltaPart, part}},
        {{deltaPart, part}, false, part, {deltaPart, part}},
    };
    TestEngine engine;
    for (const auto& [files, comesAsDelta, listed, kept] : cases) {
        fs::remove_all(TempFile(""));
        for (const std::string& file : files)
            Write(TempFile(file));
        Write(TempFile("p-3.0.msiz"), "");
        const auto sizes = std::make_shared<IPackageDownloader::RealSizeMap>();
        if (comesAsDelta)
            sizes->try_emplace("p-2.0", 1, *comesAsDelta);

        IPackageFilesStorage& storage = *engine.Context().GetPackageFilesStorage();
        const auto found = storage.ScanTempFiles(sizes);
        EXPECT_EQ(found->empty() ? "" : WideToAnsi(found->at("p").fileName), listed);
        EXPECT_EQ(FilesIn(GetTempDir()).size(), files.size() + 1);
        storage.DeleteUselessFiles(engine.Catalog());
        EXPECT_TRUE(fs::remove(TempFile("p-3.0.msiz")));
        EXPECT_EQ(FilesIn(GetTempDir()), kept);
    }
}

TEST(PackageFilesStorage, AStopWhileUnpackingKeepsTheDownload) {
    TestEngine engine;
    const PackageParsedName package(kFirstIssue);
    fs::copy_file(SampleFile("download/" + kFirstIssue + ".msiz"), InFolder(GetTempPackageFilePath(package)));
    fs::copy_file(SampleFile("download/" + kFirstIssue + ".sign"), InFolder(GetSignFilePath(package)));
    const Tesvil::unique_handle stop(CreateEventW(nullptr, TRUE, TRUE, nullptr));

    const auto& storage = static_cast<PackageFilesStorage&>(*engine.Context().GetPackageFilesStorage());
    EXPECT_THROW(storage.ProcessDownloadedFile(package, stop.get()), InterruptedException);
    EXPECT_THAT(FilesIn(GetTempDir()), ElementsAre(kFirstIssue + ".msiz"));
}

} // namespace
