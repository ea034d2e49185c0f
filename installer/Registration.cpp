#include "installer/Registration.h"

#include "core/Exceptions.h"
#include "core/registry/RegistryWrite.h"
#include "core/text/Conversion.h"
#include "installer/Files.h"
#include "platform/system/DesktopEntry.h"
#include "platform/system/Resources.h"
#include "platform/system/ShellFolders.h"
#include "update/settings/NotifierAutostart.h"
#include "update/settings/store/Keys.h"

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateUtil::RegistryHelper;

namespace {

constexpr WORD kProgramIcon = 128;

fs::path MenuEntry() {
    return Platform::SystemRoot() / "usr/local/share/applications/vesk.desktop";
}

fs::path Icon() {
    return Platform::SystemRoot() / "usr/local/share/icons/hicolor/64x64/apps/vesk.png";
}

void WriteAnew(const fs::path& path, std::string_view bytes) {
    fs::create_directories(path.parent_path());
    fs::remove(path);
    WriteNewFile(path, bytes);
}

void WriteSettings(const std::wstring& folder) {
    VeskCommon::RegistryWrite key(kProgramKey.hive, kProgramKey.path);
    for (const wchar_t* name : {kProgramFolderValue, L"path"})
        if (key.SetString(name, folder) != ERROR_SUCCESS)
            throw Tesvil::exception("the machine's settings cannot be written");
    VeskCommon::RegistryWrite(kProgramKey.hive, std::wstring(kProgramKey.path) + L"Common");
}

} // namespace

void RegisterProgram(const fs::path& folder) {
    const fs::path program = fs::absolute(folder).lexically_normal();
    fs::create_directories(program);
    WriteSettings(AnsiToWide((program / "").string()));
    RegisterTrayNotifierAutostart(true);

    const auto icon = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(kProgramIcon), L"PNG");
    WriteAnew(Icon(), {reinterpret_cast<const char*>(icon.data()), icon.size()});
    WriteAnew(MenuEntry(), Platform::DesktopEntryText("Vesk", {program / "vesk"},
                                                      {{"Comment", "Справочник организаций с картой города"},
                                                       {"Icon", "vesk"},
                                                       {"Categories", "Education;Geography;"}}));
}

void UnregisterProgram() {
    fs::remove(MenuEntry());
    fs::remove(Icon());
    RegisterTrayNotifierAutostart(false);
    RegDeleteTreeW(kProgramKey.hive, kProgramKey.path);
}

} // namespace Installer
