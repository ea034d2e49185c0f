#include "platform/settings/Autostart.h"

#include "platform/files/ShellFolders.h"
#include "platform/programs/DesktopEntry.h"
#include "platform/programs/Programs.h"
#include "platform/settings/Registry.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <glib.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

bool IsRunKey(const KeyPath& key) {
    const KeyPath run = {L"Software", L"Microsoft", L"Windows", L"CurrentVersion", L"Run"};
    return std::ranges::equal(key, run, {}, FoldedName, FoldedName);
}

fs::path EntryFile(std::wstring_view valueName) {
    std::string name = FoldedName(valueName);
    std::ranges::replace_if(
        name, [](unsigned char c) { return c < 0x80 && !g_ascii_isalnum(c); }, '-');
    return SystemRoot() / "etc/xdg/autostart" / (name + ".desktop");
}

bool WriteEntry(const fs::path& file, const std::string& entry) {
    return g_file_set_contents_full(file.c_str(), entry.data(), static_cast<gssize>(entry.size()),
                                    G_FILE_SET_CONTENTS_CONSISTENT, 0644, nullptr);
}

} // namespace

void WriteAutostartEntry(const KeyPath& machineKey, const RegistryValue& value) {
    if (!IsRunKey(machineKey))
        return;
    std::wstring text = FromUtf16Bytes(value.data);
    text.resize(std::min(text.find(L'\0'), text.size()));
    const std::vector<std::string> command = SplitCommandLine(text);
    if (value.type != REG_SZ || command.empty())
        return DeleteAutostartEntry(machineKey, value.name);

    const fs::path file = EntryFile(value.name);
    std::error_code error;
    fs::create_directories(file.parent_path(), error);
    if (!WriteEntry(file, DesktopEntryText(ToUtf8(value.name), command)))
        throw RegistryFailure{ERROR_ACCESS_DENIED};
}

void DeleteAutostartEntry(const KeyPath& machineKey, std::wstring_view valueName) {
    std::error_code error;
    if (IsRunKey(machineKey))
        fs::remove(EntryFile(valueName), error);
    if (error)
        throw RegistryFailure{ERROR_ACCESS_DENIED};
}

bool NameAutostartEntry(std::wstring_view valueName, const std::string& title) {
    const fs::path path = EntryFile(valueName);
    g_autoptr(GKeyFile) entry = g_key_file_new();
    if (!g_key_file_load_from_file(entry, path.c_str(), G_KEY_FILE_KEEP_TRANSLATIONS, nullptr))
        return fs::exists(path); // a link to /dev/null is an administrator's way to say no
    g_key_file_set_string(entry, G_KEY_FILE_DESKTOP_GROUP, G_KEY_FILE_DESKTOP_KEY_NAME, title.c_str());
    g_autofree char* text = g_key_file_to_data(entry, nullptr, nullptr);
    WriteEntry(path, text);
    return true;
}

} // namespace Platform
