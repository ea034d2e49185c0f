#pragma once

#include "directory/org/themes/StartThemeHtml.h"

/// Which of a city's themes is shown. Each start shows the one after that of the start before, wherever the user has
/// paged to meanwhile; the first start a random one.
class StartThemeSelector {
public:
    /// Notes its choice in the city's settings, whose failures it ignores.
    StartThemeSelector(const std::wstring& settingsKey, std::uint32_t count);

    std::uint32_t GetCount() const { return m_count; }
    /// From 1; 0 without themes.
    std::uint32_t GetCurrent() const { return m_current; }

    /// Both go round.
    void StepUp();
    void StepDown();

private:
    std::uint32_t m_count;
    std::uint32_t m_current = 0;
};

/// The themed selections of organisations that the start page shows. Each is built when it is first shown, and kept.
class StartThemes {
public:
    /// Both must outlive it.
    StartThemes(VeskCOMDatabase& database, OrgCardHtmlGenerator& generator);

    bool HasThemes() const { return m_selector.GetCount() != 0; }

    /// Both are null without themes, and when the current one has no row or is damaged.
    std::shared_ptr<const StartThemeData> GetCurrentData() { return GetCurrent().data; }
    std::shared_ptr<const StartThemeHtml> GetCurrentHtml() { return GetCurrent().html; }

    /// Pages to another theme; false for a link that is no ThemeLink.
    bool HandleLink(std::wstring_view link);

private:
    struct Theme {
        std::shared_ptr<const StartThemeData> data;
        std::shared_ptr<const StartThemeHtml> html;
    };

    Theme GetCurrent();
    Theme Build(std::uint32_t number);

    VeskCOMDatabase& m_database;
    OrgCardHtmlGenerator& m_generator;
    StartThemeSelector m_selector;
    std::map<std::uint32_t, Theme> m_themes;
};
