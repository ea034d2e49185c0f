#pragma once

#include "directory/org/cards/CardData.h"

#include <map>
#include <string>
#include <vector>

namespace HtmlGen {
class HostList;
}

namespace HtmlUi {
class IUiArchiveOwner;
}

/// Renders the cards of the organisation directory. Templates are named by their whole path in the archives, where the
/// city's own go first; one that is missing is empty. Rendering throws for a template that does not parse.
class OrgCardHtmlGenerator {
public:
    /// Without a view, only the program's templates are read.
    explicit OrgCardHtmlGenerator(HtmlUi::IUiArchiveOwner* view) : m_view(view) {}

    /// With a template for the branches, first renders them into `card.Filials`.
    std::wstring Generate(CardOrgData& card, const std::wstring& orgTemplate, const std::wstring& filialTemplate);
    std::wstring RenderFilialCards(const std::vector<CardFilData>& filials, const std::wstring& filialTemplate);
    std::wstring RenderFilialCard(const CardFilData& filial, const std::wstring& filialTemplate);
    std::wstring RenderAdvert(const CardAdvertData& advert, const std::wstring& advertTemplate);
    std::wstring RenderFoundRubrics(const CardFoundRubricsData& found, const std::wstring& rubricsTemplate);

    /// Each file is read once. The reference is good until the cache is cleared.
    const std::string& GetTemplateText(const std::wstring& name);
    void ClearTemplateCache() { m_templates.clear(); }

private:
    /// A template may include others of its folder.
    std::wstring Render(HtmlGen::HostList& hosts, const std::wstring& name);

    HtmlUi::IUiArchiveOwner* m_view;
    std::map<std::wstring, std::string> m_templates;
};

namespace OrgTemplates {

inline constexpr const wchar_t* kFolder = L"Directory/Org/";

inline constexpr const wchar_t* kStyles = L"Directory/Org/cards.css";
inline constexpr const wchar_t* kCollapsed = L"Directory/Org/org_view_collapsed.html";
inline constexpr const wchar_t* kFirstScreen = L"Directory/Org/org_view_collapsed_first_screen.html";
inline constexpr const wchar_t* kExpanded = L"Directory/Org/org_view_expanded.html";
inline constexpr const wchar_t* kFilial = L"Directory/Org/fil_view.html";
inline constexpr const wchar_t* kAdvert = L"Directory/Org/advert_view.html";
inline constexpr const wchar_t* kFoundRubrics = L"Directory/Org/found_rubs_view.html";

} // namespace OrgTemplates
