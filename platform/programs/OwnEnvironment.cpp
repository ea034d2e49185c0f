#include "platform/programs/OwnEnvironment.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>

#include <unistd.h>

namespace {

struct Variable {
    const char* name;
    const char* value;
};

constexpr Variable kOwn[] = {
    {"LANGUAGE", "ru"},
    {"GDK_BACKEND", "x11"}, // native Wayland ignores window positions
    {"GDK_GL", "disable"},  // nothing here draws with it, and to prepare it takes time and memory
};

bool IsOwn(std::string_view entry) {
    return std::ranges::any_of(kOwn,
                               [&](const Variable& own) { return entry.starts_with(std::string(own.name) + '='); });
}

/// Answers the desktop's entries for the same variables.
std::vector<std::string> SetOwn() {
    std::vector<std::string> before;
    for (char** entry = environ; entry && *entry; ++entry)
        if (IsOwn(*entry))
            before.push_back(*entry);
    for (const auto& [name, value] : kOwn)
        setenv(name, value, 1);
    return before;
}

std::vector<std::string> desktopsEntries = SetOwn();

} // namespace

std::vector<char*> Platform::EnvironmentOfPrograms() {
    std::vector<char*> entries;
    for (char** entry = environ; *entry; ++entry)
        if (!IsOwn(*entry))
            entries.push_back(*entry);
    for (std::string& entry : desktopsEntries)
        entries.push_back(entry.data());
    entries.push_back(nullptr);
    return entries;
}
