#pragma once

#include "data/tables/organisations/org_list_item.h"

#include <map>
#include <memory>
#include <string>

class VeskCOMDatabase;

/// A rubric below a theme's cards. The texts are HTML.
struct StartThemeRubData {
    std::wstring Name;
    std::wstring Href;
    std::wstring Count;
};

/// One start theme as the city's tables have it.
class StartThemeData {
public:
    /// Both are plain.
    struct OrgComment {
        std::wstring comment;
        std::wstring warning;
    };

    /// The city must have the tables of themes. Null when they have no theme of that number, which counts from 1.
    static std::shared_ptr<const StartThemeData> Load(VeskCOMDatabase& database, std::uint32_t number,
                                                      std::uint32_t count);

    /// By rising advertising level. Within a level the order is random, but stays the same.
    void ForEachOrganisation(const VeskData::org_list_callback& callback) const;
    /// Empty for an organisation that the theme does not list.
    OrgComment GetOrgComment(std::uint32_t org) const;

    std::uint32_t themeId = 0;
    std::uint32_t themesCount = 0;
    /// Plain.
    std::wstring description;
    /// A folder and a picture, both within "StartThemes/".
    std::wstring templatePath;
    std::wstring bannerPath;
    std::vector<StartThemeRubData> rubrics;

private:
    explicit StartThemeData(VeskCOMDatabase& database) : m_database(database) {}

    void LoadOrganisations();
    void LoadRubrics();

    VeskCOMDatabase& m_database;
    std::map<std::uint32_t, OrgComment> m_comments;
    std::map<std::uint32_t, std::vector<std::uint32_t>> m_orgsByLevel;
};
