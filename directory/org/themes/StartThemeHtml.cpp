#include "directory/org/themes/StartThemeHtml.h"

#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/HostList.h"

namespace {

constexpr const wchar_t* kThemesFolder = L"StartThemes/";
constexpr const wchar_t* kCollapsedCard = L"org_collapsed.html";
constexpr const wchar_t* kExpandedCard = L"org_expanded.html";
constexpr std::wstring_view kHeaderBanner = L"vesk_header:banner";

std::shared_ptr<HtmlUi::ZipArchivePathAdapter> OpenFolder(City& city, const std::wstring& folder) {
    return HtmlUi::GetResourceArchive().GetAdapter(folder, &city);
}

HtmlGen::HostList HeaderHtmlValues(const StartThemeData& theme) {
    HtmlGen::HostList hosts;
    hosts.AddValue("PrevLink", WideToUtf8(ThemeLink::kToLowerNumber));
    hosts.AddValue("NextLink", WideToUtf8(ThemeLink::kToHigherNumber));
    hosts.AddValue("Description", WideToUtf8(HtmlEscape(theme.description)));
    hosts.AddValue("ThemeId", std::to_string(theme.themeId));
    hosts.AddValue("ThemesCount", std::to_string(theme.themesCount));
    hosts.AddValue("Banner", WideToUtf8(kHeaderBanner));
    return hosts;
}

std::string ReadRubricField(const StartThemeRubData& rubric, const std::string& name) {
    if (name == "Name")
        return WideToUtf8(rubric.Name);
    if (name == "Href")
        return WideToUtf8(rubric.Href);
    return name == "Count" ? WideToUtf8(rubric.Count) : std::string();
}

HtmlGen::HostList FooterHtmlValues(const StartThemeData& theme) {
    HtmlGen::HostList hosts;
    hosts.AddList("Rubrics", theme.rubrics, ReadRubricField);
    return hosts;
}

} // namespace

class StartThemeHtml::HeaderImageMap final : public IImageMap {
public:
    HeaderImageMap(std::shared_ptr<IImageMap> own, std::shared_ptr<IImageMap> ofAllThemes, std::wstring bannerPath)
        : m_own(std::move(own)), m_ofAllThemes(std::move(ofAllThemes)), m_bannerPath(std::move(bannerPath)) {}

    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override {
        return name == kHeaderBanner ? m_ofAllThemes->Get(m_bannerPath) : m_own->Get(name);
    }

private:
    std::shared_ptr<IImageMap> m_own;
    std::shared_ptr<IImageMap> m_ofAllThemes;
    std::wstring m_bannerPath;
};

StartThemeHtml::StartThemeHtml(City& city, std::shared_ptr<const StartThemeData> data, OrgCardHtmlGenerator& generator)
    : m_city(city), m_data(std::move(data)), m_generator(generator),
      m_folder(kThemesFolder + m_data->templatePath + L"/") {
    const auto folder = OpenFolder(city, m_folder);
    if (folder->Read(kCollapsedCard).empty() || folder->Read(kExpandedCard).empty())
        throw Tesvil::exception("card templates are missing");

    m_header = HeaderHtmlValues(*m_data).Render(folder->ReadText(L"header.html"));
    m_footer = FooterHtmlValues(*m_data).Render(folder->ReadText(L"footer.html"));
}

std::wstring StartThemeHtml::MakeOrgCard(CardOrgData& card, bool collapsed) const {
    if (!collapsed)
        return m_generator.Generate(card, m_folder + kExpandedCard, OrgTemplates::kFilial);

    const auto [comment, warning] = m_data->GetOrgComment(card.OrgId);
    card.Comment = WideToUtf8(HtmlEscape(comment));
    card.CommentWarning = WideToUtf8(HtmlEscape(warning));
    return m_generator.Generate(card, m_folder + kCollapsedCard, {});
}

std::shared_ptr<IImageMap> StartThemeHtml::MakeImageMap() const {
    return OpenFolder(m_city, m_folder)->Images();
}

std::shared_ptr<IImageMap> StartThemeHtml::MakeHeaderImageMap() const {
    return std::make_shared<HeaderImageMap>(MakeImageMap(), OpenFolder(m_city, kThemesFolder)->Images(),
                                            m_data->bannerPath);
}
