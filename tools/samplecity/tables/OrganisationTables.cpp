#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/DirectoryWords.h"

#include <algorithm>

namespace SampleCity {
namespace {

bool IsReal(const Branch& branch) {
    return branch.address != kNone;
}

/// For each rubric, the real branches that it lists.
std::vector<std::uint32_t> CountBranches(const Directory& directory) {
    std::vector<std::uint32_t> counts(directory.rubrics.size());
    for (const Branch& branch : directory.branches) {
        for (const auto* rubrics : {&branch.rubrics, &directory.organisations[branch.organisation].rubrics}) {
            for (const Index rubric : *rubrics)
                counts[rubric] += IsReal(branch);
        }
    }
    return counts;
}

void FillRubrics(Tables& tables, const Directory& directory) {
    constexpr int kSectionIconSize = 48;
    constexpr std::uint32_t kFirstRubricId = 500;
    for (const Rubric& section : directory.sections) {
        const bool hasIcon = &section != &directory.sections.back();
        const std::uint32_t icon =
            hasIcon ? tables.table("rub1_picture").add_row({{"pict", DrawIcon(section.name, kSectionIconSize)}}) : 0;
        const bool hasTheme = std::ranges::count(kStartThemes, section.name, &StartTheme::section) != 0;
        tables.table("rub1").add_row({{"name", section.name}, {"pict", icon}, {"priority", hasTheme ? 1 : 0}});
    }
    for (const Rubric& group : directory.groups)
        tables.table("rub2").add_row({{"name", group.name}, {"rub1", RowOf(group.parent)}});

    const std::vector<std::uint32_t> counts = CountBranches(directory);
    for (Index index = 0; index < directory.rubrics.size(); ++index) {
        const Rubric& rubric = directory.rubrics[index];
        tables.table("rub3").add_row({{"name", rubric.name},
                                      {"rub2", RowOf(rubric.parent)},
                                      {"id", kFirstRubricId + index},
                                      {"real_fil_count", counts[index]},
                                      {"logo_layer", rubric.logoLayer},
                                      {"priority", rubric.aliases.size()},
                                      {"popularity", counts[index]}});
        for (const std::wstring& keyword : rubric.keywords)
            tables.table("rub3_keyword").add_row({{"kwd", keyword}, {"rub3", RowOf(index)}});
    }
    FillAliases(tables, "rub3_alias", "rub3", directory.rubrics);
}

/// The columns of advertisers are left for the advertising tables to set.
void FillOrganisations(Tables& tables, const Directory& directory) {
    for (const Organisation& firm : directory.organisations) {
        const auto first = directory.branches.begin() + firm.firstBranch;
        const std::uint32_t row =
            tables.table("org").add_row({{"name", firm.name},
                                         {"id", firm.id},
                                         {"real_fil_count", std::count_if(first, first + firm.branchCount, IsReal)}});
        tables.index("id_to_org").add(firm.id, row);
        for (const Index rubric : firm.rubrics) {
            tables.table("org_rub").add_row({{"org", row}, {"rub", RowOf(rubric)}});
            tables.index("rub_to_org").add(RowOf(rubric), row);
        }
    }
    FillAliases(tables, "org_alias", "org", directory.organisations);
}

void FillContacts(VeskData::table_content& contacts, std::uint32_t row, const Branch& branch) {
    for (const Contact& contact : branch.contacts) {
        const bool isPhone = contact.type == ContactType::Phone || contact.type == ContactType::Fax;
        contacts.add_row({{"fil", row},
                          {"type", contact.type},
                          {isPhone ? "phone" : "eaddr", contact.value},
                          {isPhone ? "ph_ext" : "eaddr_name", contact.detail},
                          {"comment", contact.comment},
                          {"grpname", contact.group},
                          {"ph_format", RowOf(contact.phoneLayout)}});
    }
}

std::wstring_view FirstContact(const Branch& branch, ContactType type) {
    const auto found = std::ranges::find(branch.contacts, type, &Contact::type);
    return found == branch.contacts.end() ? std::wstring_view() : found->value;
}

/// A branch is listed under every address of its building.
void LinkToPlace(Tables& tables, std::uint32_t row, const Branch& branch, const City& city) {
    const Index index = city.addresses[branch.address].building;
    for (const Index address : index == kNone ? std::vector{branch.address} : city.buildings[index].addresses) {
        tables.index("fil_to_addrelem").add(row, RowOf(address));
        tables.index("addrelem_to_fil").add(RowOf(address), row);
        tables.table("address_elem").set(RowOf(address), {"is_dir", true});
        tables.table("street").set(RowOf(city.addresses[address].street), {"is_dir", true});
    }
    if (index == kNone)
        return;
    const Building& building = city.buildings[index];
    tables.index("district_to_fil").add(RowOf(building.district), row);
    VeskData::index_content& tenants = tables.index("map_to_org");
    const auto known = tenants.lists().find(building.oid);
    if (known == tenants.lists().end() || known->second.back() != RowOf(branch.organisation))
        tenants.add(building.oid, RowOf(branch.organisation));
}

void FillBranch(Tables& tables, const Branch& branch, const City& city) {
    const std::uint32_t firm = RowOf(branch.organisation);
    const Index advertiser = city.directory.organisations[branch.organisation].advertiser;
    const std::uint32_t row = tables.table("fil").add_row(
        {{"org", firm},
         {"office", branch.office},
         {"ad_comment", branch.advert},
         {"title", branch.title},
         {"http", FirstContact(branch, ContactType::Web)},
         {"mailto", FirstContact(branch, ContactType::Mail)},
         {"wrk_time", RowOf(branch.schedule)},
         {"wrk_time_comment", branch.scheduleComment},
         {"real_fil", IsReal(branch)},
         {"ad_comment_warning", branch.advert.empty() ? 0 : RowOf(city.directory.advertisers[advertiser].warning)},
         {"show_dresk_link", branch.reviews != 0},
         {"dresk_review_count", branch.reviews}});
    FillContacts(tables.table("fil_contact"), row, branch);
    for (const Index payment : branch.payments)
        tables.table("fil_payment").add_row({{"fil", row}, {"payment", RowOf(payment)}});
    for (const Index rubric : branch.rubrics) {
        tables.table("fil_rub").add_row({{"fil", row}, {"rub", RowOf(rubric)}});
        tables.index("rub_to_org").add(RowOf(rubric), firm);
    }
    if (branch.alwaysShown)
        tables.index("org_to_alwaysshowfil").add(firm, row);
    if (IsReal(branch))
        LinkToPlace(tables, row, branch, city);
}

void FillDictionaries(Tables& tables, const Directory& directory) {
    constexpr int kPaymentIconSize = 16;
    for (const PhoneExchange& exchange : kPhoneExchanges)
        tables.table("phone_format").add_row({{"format", exchange.layout}});
    for (const PaymentType& type : kPaymentTypes)
        tables.table("payment_type")
            .add_row({{"code", type.code}, {"name", type.name}, {"pict", DrawIcon(type.name, kPaymentIconSize)}});
    for (const std::wstring& schedule : directory.schedules)
        tables.table("wrk_time").add_row({{"schedule", schedule}});
}

} // namespace

void FillOrganisationTables(Tables& tables, const City& city) {
    FillRubrics(tables, city.directory);
    FillOrganisations(tables, city.directory);
    for (const Branch& branch : city.directory.branches)
        FillBranch(tables, branch, city);
    FillDictionaries(tables, city.directory);
}

} // namespace SampleCity
