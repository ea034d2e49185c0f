#include "platform/programs/OwnLanguage.h"

#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>

#include <unistd.h>

namespace {

constexpr const char* kVariable = "LANGUAGE";

/// With its name; nothing when the desktop has set none.
std::optional<std::string> SpeakRussian() {
    const char* before = std::getenv(kVariable);
    const auto entry = before ? std::optional(std::string(kVariable) + '=' + before) : std::nullopt;
    setenv(kVariable, "ru", 1);
    return entry;
}

std::optional<std::string> desktopsEntry = SpeakRussian();

} // namespace

std::vector<char*> Platform::EnvironmentOfPrograms() {
    std::vector<char*> entries;
    for (char** entry = environ; *entry; ++entry)
        if (!std::string_view(*entry).starts_with(std::string(kVariable) + '='))
            entries.push_back(*entry);
    if (desktopsEntry)
        entries.push_back(desktopsEntry->data());
    entries.push_back(nullptr);
    return entries;
}
