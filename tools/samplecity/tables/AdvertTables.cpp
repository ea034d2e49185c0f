#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/articles/Articles.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/DirectoryWords.h"

#include <algorithm>

namespace SampleCity {
namespace {

constexpr std::uint32_t kDiscountWarning = 2;

/// At most `count` of the advertisers that pass, evenly spread over the alphabet.
std::vector<const Advertiser*> Choose(const Directory& directory, std::size_t count, auto&& passes) {
    std::vector<const Advertiser*> all;
    for (const Advertiser& advertiser : directory.advertisers) {
        if (passes(advertiser))
            all.push_back(&advertiser);
    }
    std::vector<const Advertiser*> chosen;
    for (std::size_t i = 0, total = std::min(count, all.size()); i < total; ++i)
        chosen.push_back(all[i * all.size() / total]);
    return chosen;
}

std::vector<const Advertiser*> ChooseTop(const Directory& directory, std::size_t count) {
    return Choose(directory, count, [](const Advertiser& advertiser) { return advertiser.level == kTopAdvertLevel; });
}

void MarkAdvertiser(VeskData::table_content& firms, const Advertiser& advertiser) {
    const std::wstring article = ArticleOf(advertiser), discountArticle = DiscountArticleOf(advertiser);
    const std::uint32_t warning = RowOf(advertiser.warning);
    const std::initializer_list<VeskData::named_cell> cells = {
        {"adv", true},
        {"ad_level", advertiser.level},
        {"ad_listpos", advertiser.listPosition},
        {"ad_comment", advertiser.comment},
        {"ad_comment_warning", warning},
        {"ad_microcomment", advertiser.slogan},
        {"ad_microcomment_warning", warning},
        {"ad_banner", RowOf(advertiser.banner)},
        {"ad_banner_warning", advertiser.banner == kNone ? 0 : warning},
        {"ad_file", article.empty() ? 0 : kArticlesFile},
        {"ad_article", article},
        {"ad_discount_file", discountArticle.empty() ? 0 : kArticlesFile},
        {"ad_discount_article", discountArticle},
        {"has_discounts", advertiser.hasDiscounts},
    };
    for (const VeskData::named_cell& cell : cells)
        firms.set(RowOf(advertiser.organisation), cell);
}

void FillRubricAdverts(Tables& tables, const Directory& directory, Index rubric) {
    constexpr std::size_t kMostAdverts = 3;
    std::size_t adverts = 0;
    for (const Advertiser& advertiser : directory.advertisers) {
        const Organisation& firm = directory.organisations[advertiser.organisation];
        if (std::ranges::count(firm.rubrics, rubric) == 0)
            continue;
        const bool isMain = firm.rubrics.front() == rubric;
        const Index banner = isMain ? advertiser.banner : kNone;
        const std::uint32_t warning = RowOf(advertiser.warning);
        tables.table("org_adprop")
            .add_row({{"rub", RowOf(rubric)},
                      {"org", RowOf(advertiser.organisation)},
                      {"ad_listpos", isMain ? advertiser.listPosition : advertiser.level},
                      {"ad_banner", RowOf(banner)},
                      {"ad_banner_warning", banner == kNone ? 0 : warning},
                      {"ad_microcomment", advertiser.slogan},
                      {"ad_microcomment_warning", warning}});
        if (advertiser.level > 1 && adverts++ < kMostAdverts) {
            tables.table("rub3_advertisement")
                .add_row({{"rub", RowOf(rubric)},
                          {"org", RowOf(advertiser.organisation)},
                          {"caption", firm.name},
                          {"text", advertiser.slogan},
                          {"warning", warning}});
        }
    }
}

void FillDiscounts(Tables& tables, const Directory& directory) {
    VeskData::table_content& pictures = tables.table("discount_picture");
    for (const Discount& discount : directory.discounts) {
        const std::uint32_t row =
            tables.table("ad_discounts")
                .add_row({{"header", discount.header},
                          {"description", discount.description},
                          {"conditions", discount.conditions},
                          {"promocode", discount.promocode},
                          {"web_coupon_href", discount.coupon},
                          {"web_coupon_alias", discount.coupon.empty() ? L"" : L"Получить купон"},
                          {"begin_time", discount.begin},
                          {"end_time", discount.end},
                          {"warning", discount.end == 0 ? 0 : kDiscountWarning},
                          {"pict", discount.picture.empty() ? 0 : pictures.add_row({{"pict", discount.picture}})}});
        if (discount.branch == kNone)
            tables.index("org_to_discounts").add(RowOf(discount.organisation), row);
        else
            tables.index("fil_to_discounts").add(RowOf(discount.branch), row);
    }
}

void FillBanners(Tables& tables, const Directory& directory) {
    const auto draw = [&](const Advertiser* advertiser, int width, int height) {
        return DrawBanner(directory.organisations[advertiser->organisation].brand, advertiser->slogan, width, height);
    };
    for (const Picture& banner : directory.banners)
        tables.table("org_banner").add_row({{"pict", banner}});
    for (const Advertiser* advertiser : ChooseTop(directory, 4)) {
        tables.table("banner_main")
            .add_row({{"org", RowOf(advertiser->organisation)}, {"pict", draw(advertiser, 300, 100)}});
        tables.table("banner_toolbar")
            .add_row({{"org", RowOf(advertiser->organisation)}, {"pict", draw(advertiser, 240, 60)}});
    }
    for (const Advertiser* advertiser : ChooseTop(directory, 1)) {
        tables.table("org_ad_print")
            .add_row({{"org", RowOf(advertiser->organisation)},
                      {"pict", draw(advertiser, 1200, 400)},
                      {"text", advertiser->comment}});
    }
}

void FillStartTheme(Tables& tables, const Directory& directory, Index index) {
    constexpr std::size_t kMostFirms = 12;
    const StartTheme& theme = kStartThemes[index];
    const auto isInTheme = [&](Index rubric) {
        return directory.sections[directory.groups[directory.rubrics[rubric].parent].parent].name == theme.section;
    };
    const std::uint32_t row = tables.table("start_org_group")
                                  .add_row({{"description", theme.description},
                                            {"template_path", kThemeFolder},
                                            {"banner_path", ThemeBannerPath(index)}});
    for (Index rubric = 0; rubric < directory.rubrics.size(); ++rubric) {
        if (isInTheme(rubric))
            tables.table("start_org_group_rub").add_row({{"start_org_group", row}, {"rub3", RowOf(rubric)}});
    }
    VeskData::table_content& firms = tables.table("start_org_group_org");
    const auto belongs = [&](const Advertiser& a) {
        return isInTheme(directory.organisations[a.organisation].rubrics[0]);
    };
    for (const Advertiser* advertiser : Choose(directory, kMostFirms, belongs)) {
        firms.add_row({{"start_org_group", row},
                       {"org", RowOf(advertiser->organisation)},
                       {"comment", advertiser->slogan},
                       {"ad_level", advertiser->level},
                       {"comment_warning", RowOf(advertiser->warning)}});
    }
}

void FillTransportAdverts(Tables& tables, const Directory& directory) {
    constexpr std::uint32_t kByCar = 1, kByPublicTransport = 2;
    for (const std::uint32_t type : {kByCar, kByPublicTransport}) {
        for (const Advertiser* advertiser : ChooseTop(directory, 3)) {
            tables.table("ad_tr_blocks")
                .add_row({{"tr_type", type},
                          {"title", directory.organisations[advertiser->organisation].name},
                          {"descr", advertiser->slogan},
                          {"org", RowOf(advertiser->organisation)}});
        }
    }
}

} // namespace

void FillAdvertTables(Tables& tables, const City& city) {
    constexpr std::size_t kFirstPageLength = 20;
    const Directory& directory = city.directory;
    tables.table("chm_store").add_row({});
    tables.table("chm_store").add_row({{"data", MakeArticlesFile(city)}});
    for (const std::wstring_view warning : kAdvertWarnings)
        tables.table("ad_warnings").add_row({{"warning", warning}});
    for (const Advertiser& advertiser : directory.advertisers)
        MarkAdvertiser(tables.table("org"), advertiser);
    for (const Advertiser* advertiser : Choose(directory, kFirstPageLength, [](const Advertiser&) { return true; }))
        tables.table("org_firstpage").add_row({{"org", RowOf(advertiser->organisation)}});
    for (Index rubric = 0; rubric < directory.rubrics.size(); ++rubric)
        FillRubricAdverts(tables, directory, rubric);
    for (const Logo& logo : directory.logos)
        tables.index(logo.layer == Layer::CommonLogos ? "logoar_to_fil" : "logo_to_fil")
            .add(logo.oid, RowOf(logo.branch));
    for (Index theme = 0; theme < std::size(kStartThemes); ++theme)
        FillStartTheme(tables, directory, theme);
    FillDiscounts(tables, directory);
    FillBanners(tables, directory);
    FillTransportAdverts(tables, directory);
}

} // namespace SampleCity
