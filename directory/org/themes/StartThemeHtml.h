#pragma once

#include "directory/org/themes/StartThemeData.h"

class City;
class IImageMap;
class OrgCardHtmlGenerator;
struct CardOrgData;

/// The look of one start theme, whose templates and pictures come with the city. It is used only while the view and
/// the generator live; its image maps may outlive them.
class StartThemeHtml {
public:
    /// Renders header and footer, and throws when their templates do not parse or those of the cards are missing.
    StartThemeHtml(City& city, std::shared_ptr<const StartThemeData> data, OrgCardHtmlGenerator& generator);

    const std::wstring& GetHeaderHtml() const { return m_header; }
    const std::wstring& GetFooterHtml() const { return m_footer; }

    /// A collapsed card first gets the theme's comment on its organisation.
    std::wstring MakeOrgCard(CardOrgData& card, bool collapsed) const;

    /// The pictures of the theme's folder; for the header also its banner.
    std::shared_ptr<IImageMap> MakeImageMap() const;
    std::shared_ptr<IImageMap> MakeHeaderImageMap() const;

private:
    class HeaderImageMap;

    City& m_city;
    std::shared_ptr<const StartThemeData> m_data;
    OrgCardHtmlGenerator& m_generator;
    /// From the root of the archive, with its last slash.
    std::wstring m_folder;
    std::wstring m_header;
    std::wstring m_footer;
};

/// The links of the header. The names in them are crossed over, and cities' templates may have them written out.
namespace ThemeLink {

constexpr std::wstring_view kToLowerNumber = L"vesk_header:next_theme";
constexpr std::wstring_view kToHigherNumber = L"vesk_header:prev_theme";

} // namespace ThemeLink
