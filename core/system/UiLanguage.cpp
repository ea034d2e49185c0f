#include "core/system/UiLanguage.h"

#include "core/Exceptions.h"

namespace {

LANGID IdOf(std::wstring_view name) {
    constexpr std::pair<std::wstring_view, LANGID> kLanguages[] = {
        {L"ru", LANGID_RUSSIAN}, {L"en", LANGID_ENGLISH_US}, {L"it", LANGID_ITALIAN}, {L"kk", LANGID_KAZAKH}};
    for (const auto& [supported, id] : kLanguages)
        if (supported == name)
            return id;
    throw Tesvil::exception("Cannot find supported language name.");
}

} // namespace

UiLanguage::UiLanguage() : m_id(IdOf(m_name)) {}

bool UiLanguage::Apply() const {
    return SetThreadUILanguage(m_id) == m_id;
}

const UiLanguage& GetUiLanguage() {
    static const UiLanguage language;
    return language;
}
