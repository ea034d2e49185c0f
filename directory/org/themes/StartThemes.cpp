#include "directory/org/themes/StartThemes.h"

#include "api/rows/VeskCOMDatabase.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/start_groups.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "platform/sync/Clock.h"

#include <random>

namespace {

constexpr const wchar_t* kLastThemeValue = L"LastStartThematicSetId";

std::uint32_t ReadLastStartThemeId(const std::wstring& settingsKey) try {
    return VeskCommon::OpenSettingsKeyRead(settingsKey)->GetDword(kLastThemeValue, 0);
} catch (const std::exception&) {
    return 0;
}

void WriteLastStartThemeId(const std::wstring& settingsKey, std::uint32_t number) try {
    VeskCommon::OpenSettingsKeyWrite(settingsKey)->SetDword(kLastThemeValue, number);
} catch (const std::exception&) {
    // The next start then shows a random theme, or this one again.
}

std::uint32_t CountThemes(const VeskData::table_set& tables) {
    using namespace VeskData;
    if (!tables.get<tbl_start_org_group_org>() || !tables.get<tbl_start_org_group_rub>())
        return 0;
    const auto* themes = tables.get<tbl_start_org_group>();
    return themes ? themes->table_row_count() : 0;
}

} // namespace

StartThemeSelector::StartThemeSelector(const std::wstring& settingsKey, std::uint32_t count) : m_count(count) {
    if (count == 0)
        return;

    m_current = ReadLastStartThemeId(settingsKey);
    if (m_current == 0)
        m_current = std::mt19937(GetTickCount())() % count + 1;
    else
        StepUp();
    WriteLastStartThemeId(settingsKey, m_current);
}

void StartThemeSelector::StepUp() {
    if (m_current != 0)
        m_current = m_current >= m_count ? 1 : m_current + 1;
}

void StartThemeSelector::StepDown() {
    if (m_current != 0)
        m_current = m_current == 1 ? m_count : m_current - 1;
}

StartThemes::StartThemes(VeskCOMDatabase& database, OrgCardHtmlGenerator& generator)
    : m_database(database), m_generator(generator),
      m_selector(database.GetCity().GetDataFile().get_header().name,
                 CountThemes(database.GetCity().GetDataFile().get_tables())) {}

StartThemes::Theme StartThemes::GetCurrent() {
    if (!HasThemes())
        return {};

    const std::uint32_t number = m_selector.GetCurrent();
    if (const auto built = m_themes.find(number); built != m_themes.end())
        return built->second;
    return m_themes[number] = Build(number);
}

StartThemes::Theme StartThemes::Build(std::uint32_t number) try {
    Theme theme{StartThemeData::Load(m_database, number, m_selector.GetCount()), nullptr};
    if (theme.data)
        theme.html = std::make_shared<StartThemeHtml>(m_database.GetCity(), theme.data, m_generator);
    return theme;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't build start theme " << number << ": " << error.what();
    return {};
}

bool StartThemes::HandleLink(std::wstring_view link) {
    if (link == ThemeLink::kToHigherNumber)
        m_selector.StepUp();
    else if (link == ThemeLink::kToLowerNumber)
        m_selector.StepDown();
    else
        return false;

    m_generator.ClearTemplateCache();
    return true;
}
