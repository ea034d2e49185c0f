#include "directory/org/OrgArticles.h"

#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "ui/help/CHelpSvc.h"

bool ShowOrgAdArticle(City& city, CHelpSvc& viewer, std::uint32_t org) {
    const VeskData::table_set& tables = city.GetDataFile().get_tables();
    const auto* organisations = tables.get<VeskData::tbl_org>();
    const auto advert = organisations ? organisations->get_ad(org) : nullptr;
    return advert && viewer.ShowArticle(tables, advert->file, advert->article);
}

bool ShowOrgDiscountArticle(City& city, CHelpSvc& viewer, std::uint32_t org) {
    const VeskData::table_set& tables = city.GetDataFile().get_tables();
    const auto* organisations = tables.get<VeskData::tbl_org>();
    const auto advert = organisations ? organisations->get_discount(org) : nullptr;
    return advert && viewer.ShowArticle(tables, advert->file, advert->article);
}
