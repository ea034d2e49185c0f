#include "update/installer/InternalInstaller.h"

#include "core/registry/RegistryWrite.h"
#include "core/system/SystemHelpers.h"
#include "platform/sync/Sync.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"
#include "update/engine/testing/TestStore.h"
#include "update/installer/OldClientRemoval.h"
#include "update/installer/RemoveOldUpdateCenter.h"
#include "update/settings/OldUpdateCentre.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace Testing;
using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

constexpr char kLibraries[] = "LD_LIBRARY_PATH";
const std::string kInstaller = "vesk-installer";

/// A folder of programs, whose installer only notes how it was called. It stands in for the real one in processes that
/// are started afterwards.
void PrepareStandIn() {
    const char* const present = getenv(kLibraries);
    if (present && exists(fs::path(present) / kInstaller))
        return;

    const fs::path installer = WriteScratchFile("programs/" + kInstaller, R"(#!/bin/sh
for argument; do printf '[%s]' "$argument"; done >> "$(dirname "$0")/calls"
echo >> "$(dirname "$0")/calls"
)");
    permissions(installer, fs::perms::owner_all);
    for (const char* file : {"libvesk-platform.so", "publisher.conf"})
        copy_file(BuildPath("bin") / file, installer.parent_path() / file);
    setenv(kLibraries, installer.parent_path().c_str(), 1);
}

/// Since the last time.
std::vector<std::string> TakeCalls() {
    const fs::path path = fs::path(getenv(kLibraries)) / "calls";
    std::istringstream text(exists(path) ? ReadBytes(path) : "");
    std::vector<std::string> calls;
    for (std::string line; std::getline(text, line);)
        calls.push_back(line);
    fs::remove(path);
    return calls;
}

TEST(InternalInstallerTest, StartsTheInstallerOnlyForASignedPackage) {
    PrepareStandIn();
    InFreshProcess([] {
        const UpdateServerLib::V3::PackageParsedName package(kSecondIssue);
        EXPECT_FALSE(InternalInstaller::Install(package, true).hasRun);
        copy_file(SampleFile("kept/" + kSecondIssue + ".msi"), TempFile(kSecondIssue + ".msi"));
        EXPECT_FALSE(InternalInstaller::Install(package, true).hasRun);
        copy_file(SampleFile("download/" + kSecondIssue + ".sign"),
                  InFolder(UpdateUtil::GetSignDir(), kSecondIssue + ".sign"));
        EXPECT_THAT(TakeCalls(), ElementsAre());

        const fs::path log = InFolder(UpdateUtil::GetLogDir(), kSecondIssue + ".log");
        std::ofstream(log) << "failed: by the service\n";
        const InstallationAttempt attempt = InternalInstaller::Install(package, true);
        EXPECT_TRUE(attempt.hasRun);
        EXPECT_EQ(attempt.failure, "") << "an earlier attempt's doesn't count";
        EXPECT_TRUE(InternalInstaller::Install(package, false).hasRun);
        const std::string call = "[/i][" + TempFile(kSecondIssue + ".msi").native() + "][/l*v][" + log.native() + ']';
        EXPECT_THAT(TakeCalls(), ElementsAre(call + "[/qn]", call));

        fs::resize_file(TempFile(kSecondIssue + ".msi"), 1000);
        EXPECT_FALSE(InternalInstaller::Install(package, true).hasRun);
        EXPECT_THAT(TakeCalls(), ElementsAre());
    });
}

TEST(InternalInstallerTest, PathsArriveWhole) {
    PrepareStandIn();
    InFreshProcess([] {
        InternalInstaller::RunMsiexec(L"/мои  файлы/a\"b\" /qn.msi", L"C:\\журнал\\\"x\\", true);
        EXPECT_THAT(TakeCalls(), ElementsAre("[/i][/мои  файлы/a\"b\" /qn.msi][/l*v][C:/журнал/\"x/][/qn]"));
    });
}

TEST(InternalInstallerTest, TheOldCentreIsRemovedWithItsTraces) {
    PrepareStandIn();
    InFreshProcess([] {
        const fs::path folder = WriteScratchFile("старый центр/VelmUpdate.state", "").parent_path();
        VeskCommon::RegistryWrite run(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run");
        run.SetString(L"velm update client UI", L"old.exe");
        VeskCommon::RegistryWrite(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Kestra\\VeskUpdateCenter")
            .SetString(L"path", AnsiToWide(folder.native()));

        const fs::path foreign = WriteScratchFile("старый центр/письмо.txt", "");
        RemoveOldUpdateCenter();
        std::vector<std::string> expected;
        for (const std::wstring& code : UpdateUtil::RegistryHelper::GetOldUpdateCentreProductCodes())
            expected.push_back("[/q][/x][" + WideToAnsi(code) + ']');
        EXPECT_EQ(expected.size(), 5u);
        EXPECT_EQ(TakeCalls(), expected);
        EXPECT_EQ(run.GetString(L"velm update client UI", L"(none)"), L"(none)");
        EXPECT_THAT(FilesIn(AnsiToWide((folder / "").native())), ElementsAre("письмо.txt"));

        fs::remove(foreign);
        RemoveOldUpdateCenter();
        EXPECT_FALSE(exists(folder));
    });
}

TEST(InternalInstallerTest, TheOldClientsOptionsOutliveIt) {
    PrepareStandIn();
    InFreshProcess([] {
        const std::wstring product = L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Installer\\UserData\\S-1-5-"
                                     L"18\\Products\\1\\InstallProperties";
        const std::wstring client = AnsiToWide(WriteScratchFile("client/client.exe", "").native());
        WriteScratchFile("client/VelmUpdate.config", "<update_config><auto_update sel_type='manual'/></update_config>");
        VeskCommon::RegistryWrite(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\Common");
        EXPECT_FALSE(OldClientRemoval::IsNeeded());
        VeskCommon::RegistryWrite(HKEY_CLASSES_ROOT, kOldUpdateClientKey).SetString(L"", client);
        EXPECT_TRUE(OldClientRemoval::IsNeeded());
        VeskCommon::RegistryWrite(HKEY_LOCAL_MACHINE, product)
            .SetString(L"UninstallString",
                       L"/X" + UpdateUtil::RegistryHelper::GetOldUpdateCentreProductCodes().front());

        TakeCalls();
        const Tesvil::unique_handle end(CreateEventW(nullptr, TRUE, FALSE, nullptr));
        const OldClientRemoval removal([&] { SetEvent(end.get()); });
        WaitForSingleObject(end.get(), INFINITE);
        EXPECT_FALSE(removal.IsRunning());
        EXPECT_EQ(TakeCalls().size(), 5u);
        const VeskCommon::RegistryRead kept(HKEY_LOCAL_MACHINE,
                                            L"Software\\Kestra\\Vesk\\Common\\OldUpdateClientOptions");
        EXPECT_EQ(kept.GetDword(L"auto_check", 2), 0u);
    });
}

} // namespace
