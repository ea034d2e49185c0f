#include "core/com/ComInitializer.h"
#include "core/registry/RegistryRead.h"
#include "core/text/Conversion.h"
#include "platform/objects/Bstr.h"
#include "platform/objects/ErrorInfo.h"
#include "service/testing/AsUser.h"
#include "testing/OutputOf.h"
#include "testing/SessionBus.h"
#include "testing/TestFiles.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/FilesForRoot.h"
#include "update/installer/ExternalInstaller.h"
#include "update/packages/testing/InstallerPackages.h"
#include "update/service/ServiceInstaller.h"

#include <boost/algorithm/string.hpp>
#include <gmock/gmock.h>

#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <pwd.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Testing::OutputOf;
using testing::StartsWith;

constexpr unsigned kSystemAccount = 1;
constexpr const char* kBusName = "VeskInstallService.VeskServiceInstaller";

struct Answer {
    HRESULT result;
    std::string description;
    bool operator==(const Answer&) const = default;
};

std::ostream& operator<<(std::ostream& stream, const Answer& answer) {
    return stream << std::hex << answer.result << ' ' << answer.description;
}

/// The number of an ordinary user of this machine, for the bus refuses others; 0 when there is none.
unsigned FindPerson() {
    unsigned person = 0;
    setpwent();
    for (const passwd* entry = getpwent(); entry && person == 0; entry = getpwent())
        person = entry->pw_uid >= 1000 && entry->pw_uid < 60000 ? entry->pw_uid : 0;
    endpwent();
    return person;
}

/// A copy of the program with a stand-in for the installer, and a package for it.
class UpdateProgram : public testing::Test {
protected:
    void SetUp() override {
        for (const fs::path& old : {program, folder, home / ".config"})
            fs::remove_all(old);
        fs::create_directories(program);
        fs::create_directories(folder);
        for (const char* file : {"VelmUpdateService", "libvesk-platform.so", "publisher.conf"})
            fs::copy_file(Testing::BuildPath("bin") / file, program / file);
        fs::copy_file(Testing::SourcePath("service/testing/installer"), program / "vesk-installer");

        const fs::path published = Testing::BuildPath("updates/1/ver3");
        fs::copy_file(published / "kept/Photos-1.2.msi", package);
        fs::copy_file(published / "download/Photos-1.2.sign", sign);
    }

    int Run(const std::string& arguments) const {
        return std::system(("'" + (program / "VelmUpdateService").string() + "' " + arguments).c_str());
    }

    /// One call by an object of its own.
    static Answer Install(const fs::path& package, const fs::path& sign, const fs::path& log) {
        const ComInitializer com(COINIT_APARTMENTTHREADED);
        const auto installer = CreateServiceInstaller();
        if (!installer)
            return {E_NOINTERFACE, {}};
        SetErrorInfo(0, nullptr);
        const auto text = [](const fs::path& path) { return Bstr(AnsiToWide(path.native())); };
        const HRESULT result = installer->InstallPackage(text(package).Get(), text(sign).Get(), text(log).Get());
        return {result, WideToAnsi(Platform::TakeErrorDescription())};
    }

    /// The calls that have come to the installer.
    std::vector<std::string> Calls() const {
        std::ifstream file(program / "calls");
        std::vector<std::string> lines;
        for (std::string line; std::getline(file, line);)
            lines.push_back(line);
        return lines;
    }

    const fs::path home = Testing::ScratchFolder();
    const fs::path program = home / "program folder";
    const fs::path folder = home / "person";
    const fs::path package = folder / "Photos-1.2.msi";
    const fs::path sign = folder / "Photos-1.2.sign";
    const fs::path log = folder / "Photos-1.2.log";
};

/// The service as it is installed, on a bus of the machine's kind. The package is that of an ordinary user.
class UpdateService : public UpdateProgram {
protected:
    void SetUp() override {
        if (geteuid() != 0 || person == 0)
            GTEST_SKIP() << "This needs root, who plays a service of the machine, and an ordinary user, who calls it";
        UpdateProgram::SetUp();
        chmod(home.c_str(), 0755);
        for (const fs::path& path : {folder, package, sign})
            ASSERT_EQ(chown(path.c_str(), person, person), 0);
        ASSERT_EQ(Run("-Service"), 0);
        m_bus.emplace();
    }

    void TearDown() override {
        std::ranges::for_each(m_pipes, close);
        if (m_bus) {
            EXPECT_EQ(Run("-UnregServer"), 0);
        }
    }

    Answer InstallAs(unsigned user) const {
        Answer answer{};
        AsUser(user, [&] { answer = Install(package, sign, log); });
        return answer;
    }

    /// From now on the installer waits for a sign.
    void HoldInstaller() {
        for (const char* name : {"begun", "go"}) {
            const fs::path pipe = program / name;
            ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
            m_pipes.push_back(open(pipe.c_str(), O_RDWR | O_CLOEXEC));
        }
    }

    /// Gives the path of the package that is being installed; empty when nothing comes in a minute.
    std::string AwaitInstaller() const {
        pollfd begun{.fd = m_pipes.at(0), .events = POLLIN};
        char path[PATH_MAX]{};
        const bool came = poll(&begun, 1, 60'000) == 1 && read(begun.fd, path, sizeof path - 1) > 0;
        return came ? boost::trim_copy(std::string(path)) : "";
    }

    void LetInstallerGo() const { EXPECT_EQ(write(m_pipes.at(1), "\n", 1), 1); }

    /// The process that has the name on the bus; 0 when none has.
    static int ServiceProcess() {
        const std::string status = OutputOf("busctl --system status " + std::string(kBusName) + " 2> /dev/null");
        const std::size_t line = status.find("PID=");
        return line == status.npos ? 0 : std::atoi(&status[line + 4]);
    }

    static testing::AssertionResult Ends(int process) {
        pollfd end{.fd = static_cast<int>(syscall(SYS_pidfd_open, process, 0)), .events = POLLIN};
        const bool ended = end.fd < 0 || poll(&end, 1, 60'000) == 1;
        close(end.fd);
        return ended ? testing::AssertionSuccess() : testing::AssertionFailure() << "the service still runs";
    }

    const unsigned person = FindPerson();

private:
    std::optional<Testing::SystemBus> m_bus;
    std::vector<int> m_pipes;
};

/// With the installer that the users have, a small disk for the program folder, and an installed package.
class UpdateServiceWithInstaller : public UpdateService {
protected:
    void SetUp() override {
        // The disk is there only for this process and those that it starts.
        fs::remove_all(home / ".machine");
        fs::create_directories(disk);
        if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
            mount("none", disk.c_str(), "tmpfs", 0, "size=200k,mode=755") != 0)
            GTEST_SKIP() << "This system lets nobody mount a small disk for a test";
        UpdateService::SetUp();
        if (IsSkipped())
            return;
        fs::copy_file(Testing::BuildPath("bin/vesk-installer"), program / "vesk-installer",
                      fs::copy_options::overwrite_existing);
        ASSERT_EQ(
            std::system(("'" + (program / "vesk-installer").string() + "' --register '" + disk.string() + "'").c_str()),
            0);
        ASSERT_THAT(InstallAsPerson("a-2.0", Testing::Package("a-2.0", {{"files/file", "second"}})),
                    HasSubstr(" done\n"));
    }

    void TearDown() override {
        UpdateService::TearDown();
        umount2(disk.c_str(), MNT_DETACH);
    }

    /// Signs the package, as only the publisher can, and gives the installer's log.
    std::string InstallAsPerson(const std::string& fullName, const std::string& bytes) const {
        const fs::path file = Testing::WriteScratchFile("person/" + fullName + ".msi", bytes);
        const std::wstring signature =
            Testing::WriteSignedFile("person/" + fullName + ".sign",
                                     UpdateServerLib::MakeSignFileText(UpdateServerLib::HashFile(Testing::Wide(file))));
        fs::remove(log);
        AsUser(person, [&] { EXPECT_EQ(Install(file, WideToAnsi(signature), log), (Answer{S_OK, ""})) << fullName; });
        return Testing::ReadBytes(log);
    }

    /// All that lies in the program folder and below the machine's, with the contents of files.
    std::map<fs::path, std::string> Everything() const {
        std::map<fs::path, std::string> all;
        for (const fs::path& place : {disk, home / ".machine"})
            for (const fs::directory_entry& entry : fs::recursive_directory_iterator(place))
                all[entry] = entry.is_regular_file() ? Testing::ReadBytes(entry) : "";
        return all;
    }

    const fs::path disk = home / "installed";
};

TEST_F(UpdateProgram, IsEitherAServiceOrAnOrdinaryServer) {
    const fs::path machine = home / ".machine";
    const fs::path serviceFiles[] = {machine / "etc/dbus-1/system.d" / (std::string(kBusName) + ".conf"),
                                     machine / "usr/local/share/dbus-1/system-services" /
                                         (std::string(kBusName) + ".service"),
                                     machine / "etc/systemd/system/VelmUpdateService.service"};
    const fs::path sessionFile = machine / "usr/local/share/dbus-1/services" / (std::string(kBusName) + ".service");
    const auto registeredService = [] {
        const wchar_t* key = L"AppID\\{CB19D5E8-3C62-4486-8876-293D2D38C5DA}";
        return VeskCommon::RegistryRead(HKEY_CLASSES_ROOT, key).GetString(L"LocalService", L"");
    };

    for (const bool asService : {true, false, true}) {
        EXPECT_EQ(Run(asService ? "-Service" : "-RegServer"), 0);
        EXPECT_EQ(registeredService(), asService ? L"Velm UpdateService" : L"");
        EXPECT_EQ(fs::exists(sessionFile), !asService);
        for (const fs::path& file : serviceFiles)
            EXPECT_EQ(fs::exists(file), asService) << file;
    }
    EXPECT_EQ(Run("-UnregServer"), 0);
    EXPECT_THROW(registeredService(), std::runtime_error);
    for (const fs::path& file : serviceFiles)
        EXPECT_FALSE(fs::exists(file)) << file;
    EXPECT_NE(Run(""), 0);
}

TEST_F(UpdateProgram, ServesItsOwnUserWithoutBeingAService) {
    ASSERT_EQ(Run("-Service -RegServerPerUser"), 0);
    {
        const Testing::SessionBus bus;
        EXPECT_EQ(Install(package, sign, log), (Answer{S_OK, ""}));
        EXPECT_EQ(Install(package, folder / "none", log), (Answer{E_FAIL, "Не найден файл подписи"}));

        const UpdateServerLib::V3::PackageParsedName name("Photos-1.2");
        const ComInitializer com(COINIT_APARTMENTTHREADED);
        EXPECT_EQ(ExternalInstaller::Install(name).failure, "Не найден файл MSI");
        fs::copy_file(package, WideToAnsi(UpdateUtil::GetTempMsiPath(name)));
        fs::copy_file(sign, WideToAnsi(UpdateUtil::GetSignFilePath(name)));
        EXPECT_TRUE(ExternalInstaller::Install(name).hasRun);
        EXPECT_EQ(Testing::ReadBytes(WideToAnsi(UpdateUtil::GetPackageLogPath(name))),
                  "failed: Не найден файл MSI\ninstalled Photos-1.2.msi\n");
    }
    EXPECT_EQ(Calls().size(), 2u);
    EXPECT_EQ(Run("-UnregServerPerUser"), 0);
    EXPECT_EQ(Install(package, sign, log).result, E_NOINTERFACE);
}

TEST_F(UpdateService, InstallsForAnOrdinaryUserAndEnds) {
    HoldInstaller();
    int service = 0;
    std::thread watcher([&] {
        // The caller's folder is no place for what root installs, and what lies there may change at any time.
        EXPECT_THAT(AwaitInstaller(), StartsWith(home / ".machine/vesk/installing/Photos-1.2.msi"));
        EXPECT_EQ(fs::status(home / ".machine/vesk/installing").permissions(), fs::perms::owner_all);
        std::ofstream(package) << "something else";
        service = ServiceProcess();
        LetInstallerGo();
    });
    const std::string digest = OutputOf("sha256sum < '" + package.string() + "'").substr(0, 64);
    EXPECT_EQ(InstallAs(person), (Answer{S_OK, ""}));
    watcher.join();

    EXPECT_THAT(Calls(), ElementsAre("Photos-1.2.msi " + digest + " /qn"));
    EXPECT_EQ(Testing::ReadBytes(log), "installed Photos-1.2.msi\n");
    struct stat status {};
    stat(log.c_str(), &status);
    EXPECT_EQ(status.st_uid, person);
    EXPECT_NE(service, 0);
    EXPECT_TRUE(Ends(service));
    EXPECT_FALSE(fs::exists(home / ".machine/vesk/installing"));
}

TEST_F(UpdateService, InstallsNothingElse) {
    const fs::path secret = home / "secret";
    std::ofstream(secret) << "root's";
    chmod(secret.c_str(), 0600);
    const fs::path pipe = folder / "pipe";
    mkfifo(pipe.c_str(), 0666);
    chmod(pipe.c_str(), 0666);
    fs::create_symlink(secret, folder / "link");
    std::ofstream(folder / "longer.msi") << Testing::ReadBytes(package) << '\n';
    const fs::path none = folder / "none";
    const fs::path quoted = folder / "a\"b";

    const std::string noPackage = "Не найден файл MSI";
    const std::string badSign = "Ошибка при открытии файла подписи: ";
    const std::string wrongPackage = "Ошибка подписи файла";
    const struct {
        fs::path package, sign, log;
        HRESULT result;
        std::string description;
    } calls[] = {
        {none, none, log, E_FAIL, noPackage},
        {"", sign, log, E_FAIL, noPackage},
        {secret, sign, log, E_FAIL, noPackage},
        {package, none, log, E_FAIL, "Не найден файл подписи"},
        {package, package, log, E_FAIL, badSign},
        {package, folder, log, E_FAIL, badSign},
        {package, pipe, log, E_FAIL, badSign},
        {package, "/dev/zero", log, E_FAIL, badSign},
        {sign, sign, log, E_FAIL, wrongPackage},
        {pipe, sign, log, E_FAIL, wrongPackage},
        {folder, sign, log, E_FAIL, wrongPackage},
        {folder / "longer.msi", sign, log, E_FAIL, wrongPackage},
        {package, sign, folder / "link", E_FAIL, "Can't write"},
        {package, sign, home / "new.log", E_FAIL, "Can't write"},
        {package, sign, pipe, E_FAIL, "Can't write"},
        {package, sign, "/proc/sys/kernel/printk_ratelimit", E_FAIL, "Can't write"}, // takes only numbers
        {"/proc/self/root" + package.string(), sign, log, E_FAIL, noPackage},        // a way into namespaces of users
        {quoted, sign, log, E_INVALIDARG, ""},
        {package, sign, quoted, E_INVALIDARG, ""},
    };
    AsUser(person, [&] {
        for (const auto& call : calls) {
            const Answer answer = Install(call.package, call.sign, call.log);
            EXPECT_EQ(answer.result, call.result) << call.package << call.sign << call.log;
            EXPECT_THAT(answer.description, StartsWith(call.description)) << call.package << call.sign << call.log;
        }
    });
    EXPECT_THAT(Calls(), ElementsAre());
    EXPECT_EQ(Testing::ReadBytes(secret), "root's");
    EXPECT_FALSE(fs::exists(home / "new.log"));
}

TEST_F(UpdateService, GetsCopiesOfWhatLiesInAHomeThatIsClosedToIt) {
    const fs::path closed = folder / "closed", closedPackage = closed / package.filename();
    fs::create_directory(closed);
    // The disk is there only for this process and those that it starts.
    const std::string serve = "'" + Testing::SourcePath("service/testing/closed_home.py").string() + "' " +
                              std::to_string(person) + " '" + closed.string() + "' '" + package.string() + "' '" +
                              sign.string() + '\'';
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        std::system(serve.c_str()) != 0)
        GTEST_SKIP() << "This system lets nobody mount such a disk";

    fs::path copy;
    std::ofstream(log) << "earlier\n";
    EXPECT_EQ(chown(log.c_str(), person, person), 0);
    AsUser(person, [&] {
        EXPECT_EQ(Install(closedPackage, sign, log), (Answer{E_FAIL, "Не найден файл MSI"}));
        const UpdateUtil::FilesForRoot files(Testing::Wide(closedPackage), Testing::Wide(closed / sign.filename()),
                                             Testing::Wide(log));
        copy = WideToAnsi(files.package);
        EXPECT_EQ(Install(copy, WideToAnsi(files.sign), WideToAnsi(files.log)), (Answer{S_OK, ""}));
    });
    EXPECT_EQ(Testing::ReadBytes(log), "earlier\ninstalled Photos-1.2.msi\n");
    EXPECT_THAT(copy, StartsWith("/var/tmp/"));
    EXPECT_FALSE(fs::exists(copy.parent_path()));
    umount2(closed.c_str(), MNT_DETACH);
}

TEST_F(UpdateServiceWithInstaller, ASignatureAloneIsNotEnough) {
    using Testing::Package;
    const auto before = Everything();
    const std::tuple<const char*, std::string, const char*> packages[] = {
        {"a-1.0", Package("a-1.0", {{"files/file", "first"}}), "a newer version"},
        {"b-3.0", Package("a-3.0", {{"files/file", "third"}}), "another package"},
        {"a-3.0", Package("a-3.0", {{"files/../../escaped", "x"}}), "outside"},
        {"a-3.0", Package("a-3.0", {{"files/link", "", '2'}}), "neither a plain file nor a folder"},
        {"a-3.0", Package("a-3.0", {{"files/shell", "#!", '0', 04755}}), "special rights"},
        {"a-3.0", "no package at all", "failed"},
    };
    for (const auto& [fullName, bytes, reason] : packages) {
        EXPECT_THAT(InstallAsPerson(fullName, bytes), HasSubstr(reason));
        EXPECT_TRUE(Everything() == before) << reason;
    }
    EXPECT_FALSE(fs::exists(home / "escaped"));

    EXPECT_THAT(InstallAsPerson("a-3.0", Package("a-3.0", {{"files/file", "third"}})), HasSubstr(" done\n"));
    EXPECT_EQ(Testing::ReadBytes(disk / "file"), "third");
}

TEST_F(UpdateServiceWithInstaller, AFullDiskChangesNothing) {
    const auto before = Everything();
    const std::string large =
        Testing::Package("a-3.0", {{"files/added", "x"}, {"files/file", std::string(300'000, 'x')}});
    EXPECT_THAT(InstallAsPerson("a-3.0", large), HasSubstr("No space left"));
    EXPECT_TRUE(Everything() == before);
}

TEST_F(UpdateService, AdmitsOnlyRootAndPeople) {
    EXPECT_EQ(InstallAs(kSystemAccount).result, E_NOINTERFACE);
    EXPECT_THAT(Calls(), ElementsAre());
    EXPECT_EQ(InstallAs(0).result, S_OK);

    EXPECT_THAT(OutputOf("busctl --system call " + std::string(kBusName) + " / Objects.IServer CreateInstance"),
                StartsWith("uo 0 \"/objects/_"));
    AsUser(person, [] {
        EXPECT_THAT(OutputOf("busctl --system introspect " + std::string(kBusName) + " / 2>&1"),
                    HasSubstr("CreateInstance"));
    });
}

TEST_F(UpdateService, ServesOneCallerAfterTheOther) {
    HoldInstaller();
    std::vector<std::thread> callers;
    for (int caller = 0; caller < 2; ++caller)
        callers.emplace_back([&] { EXPECT_EQ(InstallAs(person).result, S_OK); });
    for (std::size_t done = 0; done < callers.size(); ++done) {
        AwaitInstaller();
        EXPECT_EQ(Calls().size(), done);
        LetInstallerGo();
    }
    for (std::thread& caller : callers)
        caller.join();
    EXPECT_EQ(Calls().size(), 2u);
}

TEST_F(UpdateService, NobodyWaitsForMoreThanOneCallOfAnother) {
    HoldInstaller();
    const fs::path others = folder / "Other.msi";
    fs::copy_file(package, others);
    std::string command =
        "'" + Testing::SourcePath("service/testing/turns.py").string() + "' " + std::to_string(person);
    for (const fs::path& argument : {package, others, sign, log, program / "go"})
        command += " '" + argument.string() + '\'';
    EXPECT_EQ(std::system(command.c_str()), 0);

    std::string order;
    for (const std::string& call : Calls())
        order += call.front();
    EXPECT_EQ(order, "POPPP");
}

TEST_F(UpdateService, OutlivesItsCallerOnlyForTheCall) {
    HoldInstaller();
    // It is a process, for only those die. The sources may lie where that user can't read them.
    const std::string arguments = " - '" + package.string() + "' '" + sign.string() + "' '" + log.string() + "' < '";
    const int caller = std::atoi(
        OutputOf("setpriv --clear-groups --reuid=" + std::to_string(person) + " /usr/bin/python3" + arguments +
                 Testing::SourcePath("service/testing/caller.py").string() + "' > /dev/null 2>&1 & echo $!")
            .c_str());
    AwaitInstaller();
    kill(caller, SIGKILL);
    const int service = ServiceProcess(); // the bus, which answers, knows of the end by now
    LetInstallerGo();
    EXPECT_TRUE(Ends(service));
    EXPECT_EQ(Calls().size(), 1u);
}

TEST_F(UpdateService, NobodyCanKeepAnOldOneRunning) {
    for (const char* file : {"VelmUpdateService", "libvesk-platform.so", "publisher.conf"}) {
        std::ofstream(program / "replaced") << file;
        AsUser(person, [&] {
            const ComInitializer com(COINIT_APARTMENTTHREADED);
            const auto kept = CreateServiceInstaller();
            const int service = ServiceProcess();
            EXPECT_EQ(Install(package, sign, log), (Answer{S_OK, ""}));
            EXPECT_TRUE(Ends(service)) << file;
            EXPECT_EQ(Install(package, sign, log), (Answer{S_OK, ""}));
        });
    }
}

TEST_F(UpdateService, EndsWhenNobodyCallsIt) {
    OutputOf("busctl --system call org.freedesktop.DBus / org.freedesktop.DBus StartServiceByName su " +
             std::string(kBusName) + " 0");
    const int service = ServiceProcess();
    EXPECT_NE(service, 0);
    EXPECT_TRUE(Ends(service));
}

TEST_F(UpdateService, DoesNotHinderAnOrdinaryServerOfAUser) {
    const std::string command = "HOME='" + folder.string() +
                                "' setpriv --clear-groups --reuid=" + std::to_string(person) + " '" +
                                (program / "VelmUpdateService").string() + "' ";
    EXPECT_EQ(std::system((command + "-RegServerPerUser").c_str()), 0);
    EXPECT_TRUE(fs::exists(folder / ".local/share/dbus-1/services" / (std::string(kBusName) + ".service")));
    EXPECT_EQ(std::system((command + "-UnregServerPerUser").c_str()), 0);
}

TEST_F(UpdateService, SystemdAcceptsItsUnit) {
    const fs::path unit = home / ".machine/etc/systemd/system/VelmUpdateService.service";
    EXPECT_EQ(OutputOf("systemd-analyze verify '" + unit.string() + "' 2>&1"), "");
    // Without this, systemd refuses everybody's calls after five in ten seconds.
    EXPECT_THAT(Testing::ReadBytes(unit), HasSubstr("\nStartLimitIntervalSec=0\n"));
}

} // namespace
