#include "platform/text/Locale.h"

#include <cstdlib>
#include <string_view>

namespace {

thread_local LANGID threadLanguage = 0;

std::string_view LocaleName() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); value && *value)
            return value;
    return {};
}

} // namespace

LANGID GetUserDefaultLangID() {
    const std::string_view name = LocaleName();
    const std::string_view language = name.substr(0, name.find_first_of("_.@"));
    if (language == "ru")
        return LANGID_RUSSIAN;
    if (language == "it")
        return LANGID_ITALIAN;
    return language == "kk" ? LANGID_KAZAKH : LANGID_ENGLISH_US;
}

LANGID SetThreadUILanguage(LANGID language) {
    if (language)
        threadLanguage = language;
    return GetThreadUILanguage();
}

LANGID GetThreadUILanguage() {
    return threadLanguage ? threadLanguage : GetUserDefaultLangID();
}
