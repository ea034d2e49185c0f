#include "platform/settings/DesktopHandlers.h"

#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <gio/gio.h>

namespace Platform {
namespace {

constexpr std::string_view kSchemes[] = {"http", "https", "mailto", "callto", "skype"};

/// Empty when the type has no handler that can be run.
std::string HandlerProgram(const std::string& contentType) {
    g_autoptr(GAppInfo) handler = g_app_info_get_default_for_type(contentType.c_str(), FALSE);
    const char* command = handler ? g_app_info_get_commandline(handler) : nullptr;
    g_auto(GStrv) words = nullptr;
    if (!command || !g_shell_parse_argv(command, nullptr, &words, nullptr))
        return {};
    g_autofree char* program = g_find_program_in_path(words[0]);
    return program ? program : "";
}

std::string SchemeProgram(const std::string& scheme) {
    return std::ranges::count(kSchemes, scheme) ? HandlerProgram("x-scheme-handler/" + scheme) : "";
}

bool HasHandler(const std::string& contentType) {
    return !HandlerProgram(contentType).empty() ||
           (contentType == "application/x-skype" && !SchemeProgram("skype").empty());
}

} // namespace

std::optional<std::vector<RegistryValue>> DesktopHandlerKey(const KeyPath& key) {
    std::vector<std::string> names(key.size());
    std::ranges::transform(key, names.begin(), FoldedName);
    if (names.size() != 4)
        return std::nullopt;
    if (names[0] == "mime" && names[1] == "database" && names[2] == "content type" && HasHandler(names[3]))
        return std::vector<RegistryValue>();

    const bool isCommand = names[1] == "shell" && names[2] == "open" && names[3] == "command";
    const std::string program = isCommand ? SchemeProgram(names[0]) : "";
    if (program.empty())
        return std::nullopt;
    return std::vector{RegistryValue{L"", REG_SZ, ToUtf16Bytes(L'"' + FromUtf8(program) + L"\" \"%1\"" + L'\0')}};
}

} // namespace Platform
