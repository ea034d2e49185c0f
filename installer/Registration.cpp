#include "installer/Registration.h"

#include "core/Exceptions.h"
#include "core/registry/RegistryWrite.h"
#include "core/text/Conversion.h"
#include "installer/Ownership.h"
#include "installer/Places.h"
#include "platform/files/ShellFolders.h"
#include "platform/files/WholeSystem.h"
#include "platform/objects/BusServer.h"
#include "platform/objects/SystemService.h"
#include "platform/programs/DesktopEntry.h"
#include "platform/programs/ProgramFile.h"
#include "platform/programs/Resources.h"
#include "platform/settings/Hive.h"
#include "update/engine/InstallationService.h"
#include "update/packages/files/PlainFiles.h"
#include "update/settings/NotifierAutostart.h"
#include "update/settings/store/Keys.h"

#include <algorithm>
#include <csignal>

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateServerLib;
using namespace UpdateUtil::RegistryHelper;

namespace {

fs::path MenuEntry() {
    return Platform::SystemRoot() / "usr/local/share/applications/vesk.desktop";
}

fs::path Icon() {
    return Platform::SystemRoot() / "usr/local/share/icons/hicolor/64x64/apps/vesk.png";
}

/// By which each user's session starts the program for other programs.
Platform::BusServiceFile ServiceFile(const fs::path& program) {
    return {"VeskCore.Vesk",
            {Platform::PathInSystem(program / "vesk"), "-Embedding"},
            Platform::SystemRoot() / "usr/local/share"};
}

/// "vesk" in a terminal.
fs::path Command() {
    return Platform::SystemRoot() / "usr/local/bin/vesk";
}

/// The link holds wherever the system lies, and wherever a link in the place of the program folder leads.
void AddCommand(const fs::path& program) {
    const fs::path folder = Command().parent_path();
    fs::create_directories(folder);
    const fs::path target = fs::weakly_canonical(program.parent_path()) / program.filename() / "vesk";
    // An administrator's own is left alone.
    std::error_code exists;
    fs::create_symlink(target.lexically_relative(fs::weakly_canonical(folder)), Command(), exists);
}

/// The program folder may have been moved since, with a link left in its place.
void RemoveCommand(const fs::path& program) {
    std::error_code error;
    const fs::path target = fs::read_symlink(Command(), error);
    if (!target.empty() &&
        fs::weakly_canonical(Command().parent_path() / target, error) == fs::weakly_canonical(program / "vesk"))
        fs::remove(Command());
}

void RemoveService() {
    const Platform::SystemService service(UpdateUtil::kInstallationService, {}, UpdateUtil::kInstallationServiceFile);
    if (service.IsInstalled() && !service.Stop())
        throw Tesvil::exception("the installation service doesn't end");
    if (!service.Remove())
        throw Tesvil::exception("the files of the installation service cannot be deleted");
}

void WriteAnew(const fs::path& path, std::string_view bytes) {
    fs::create_directories(path.parent_path());
    fs::remove(path);
    WriteNewFile(path, bytes);
}

/// Also its folders, as far as nothing else is in them. Those for the buses stay: a bus that runs sees new files only
/// in folders that were there when it started.
void RemoveWithFolders(const fs::path& file) {
    fs::remove(file);
    fs::path folder = file.parent_path();
    while (folder.filename() != "share" && rmdir(folder.c_str()) == 0)
        folder = folder.parent_path();
}

void WriteSettings(const std::wstring& folder) {
    VeskCommon::RegistryWrite key(kProgramKey.hive, kProgramKey.path);
    for (const wchar_t* name : {kProgramFolderValue, L"path"})
        if (key.SetString(name, folder) != ERROR_SUCCESS)
            throw Tesvil::exception("the machine's settings cannot be written");
    VeskCommon::RegistryWrite(kProgramKey.hive, std::wstring(kProgramKey.path) + L"Common");
}

/// Those of all users: they would go on looking for updates of what is gone. In a container the same path means another
/// program.
void EndNotifiers(const fs::path& folder) {
    const fs::path installed = fs::weakly_canonical(folder), files = fs::read_symlink("/proc/self/ns/mnt");
    for (const fs::directory_entry& entry : fs::directory_iterator("/proc")) {
        std::error_code error;
        const fs::path program = Platform::KnownPath(fs::read_symlink(entry.path() / "exe", error));
        const bool isNotifier =
            program.filename() == "VelmTrayNotifier" || program.filename() == "VelmTrayNotifier (deleted)";
        if (isNotifier && fs::weakly_canonical(program.parent_path(), error) == installed &&
            fs::read_symlink(entry.path() / "ns/mnt", error) == files)
            kill(std::stoi(entry.path().filename()), SIGTERM);
    }
}

/// Nobody starts the program there by its command, nor has its notifier running.
void Retire(const fs::path& program) {
    EndNotifiers(program);
    RemoveCommand(program);
}

} // namespace

void RegisterProgram(const fs::path& folder) {
    const fs::path program = fs::absolute(folder).lexically_normal();
    const fs::path machine = Platform::MachineDataFolder();
    for (const fs::path& trusted : {program, machine / "vesk", machine / "Velm"})
        CheckOnlyRootMayChange(trusted);
    fs::create_directories(program);
    const std::set<fs::path> known = FoldersToRemove();
    WriteSettings(AnsiToWide((Platform::PathInSystem(program) / "").string()));
    if (!RegisterTrayNotifierAutostart(true))
        throw Tesvil::exception("the desktop cannot be told to start the notifier");

    const auto icon = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(kProgramIcon), L"PNG");
    WriteAnew(Icon(), {reinterpret_cast<const char*>(icon.data()), icon.size()});
    WriteAnew(MenuEntry(), Platform::DesktopEntryText("Velm", {Platform::PathInSystem(program / "vesk")},
                                                      {{"Comment", "Справочник организаций с картой города"},
                                                       {"Icon", "vesk"},
                                                       {"Categories", "Education;Geography;"}}));
    for (const fs::path& former : known)
        if (fs::weakly_canonical(former) != fs::canonical(program))
            Retire(former);
    AddCommand(program);
    if (FAILED(ServiceFile(program).Write()))
        throw Tesvil::exception("the session bus cannot be told of the program");
}

void UnregisterProgram() {
    std::ranges::for_each(FoldersToRemove(), Retire);
    RemoveService();
    ServiceFile({}).Remove();
    RemoveWithFolders(Icon());
    RegisterTrayNotifierAutostart(false);
    const fs::path settings = Platform::Hive::OfMachine().File();
    fs::remove(settings);
    rmdir(settings.parent_path().c_str());
    // By this ./install knows that there is something to remove.
    RemoveWithFolders(MenuEntry());
}

} // namespace Installer
