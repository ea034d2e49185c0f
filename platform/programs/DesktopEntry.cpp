#include "platform/programs/DesktopEntry.h"

#include "platform/programs/Programs.h"

#include <glib.h>

namespace Platform {
namespace {

/// As the key "Exec" wants it.
std::string QuotedArgument(std::string_view argument) {
    std::string quoted = "\"";
    for (const char c : argument) {
        if (std::string_view("\"`$\\").find(c) != std::string_view::npos)
            quoted += '\\';
        if (c == '%')
            quoted += c;
        quoted += c;
    }
    return quoted + '"';
}

} // namespace

std::string DesktopEntryText(const std::string& name, std::vector<std::string> command,
                             const std::vector<std::pair<const char*, std::string>>& moreKeys) {
    command.front() = ProgramFile(command.front());
    std::string line;
    for (const std::string& argument : command)
        line += (line.empty() ? "" : " ") + QuotedArgument(argument);

    g_autoptr(GKeyFile) file = g_key_file_new();
    const auto set = [&](const char* key, const std::string& value) {
        g_key_file_set_string(file, G_KEY_FILE_DESKTOP_GROUP, key, value.c_str());
    };
    set(G_KEY_FILE_DESKTOP_KEY_TYPE, G_KEY_FILE_DESKTOP_TYPE_APPLICATION);
    set(G_KEY_FILE_DESKTOP_KEY_NAME, name);
    set(G_KEY_FILE_DESKTOP_KEY_TRY_EXEC, command.front());
    set(G_KEY_FILE_DESKTOP_KEY_EXEC, line);
    for (const auto& [key, value] : moreKeys)
        set(key, value);
    g_autofree char* text = g_key_file_to_data(file, nullptr, nullptr);
    return text;
}

} // namespace Platform
