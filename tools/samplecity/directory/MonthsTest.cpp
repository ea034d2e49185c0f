#include "tools/samplecity/directory/Months.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/model/City.h"

#include <gtest/gtest.h>

namespace SampleCity {
namespace {

/// For each id, the firm's name and all that is linked to it.
std::map<std::uint32_t, std::wstring> FactsOf(const Directory& directory) {
    std::map<std::uint32_t, std::wstring> facts;
    const auto of = [&](Index firm) -> std::wstring& { return facts[directory.organisations.at(firm).id]; };
    for (Index index = 0; index < directory.organisations.size(); ++index) {
        const Organisation& firm = directory.organisations[index];
        of(index) = firm.name + L'|';
        for (const Branch& branch : std::span(directory.branches).subspan(firm.firstBranch, firm.branchCount)) {
            EXPECT_EQ(branch.organisation, index);
            for (const Contact& contact : branch.contacts)
                of(index) += contact.value;
        }
    }
    for (const Advertiser& advertiser : directory.advertisers)
        of(advertiser.organisation) += advertiser.slogan;
    for (const Discount& discount : directory.discounts)
        of(discount.branch == kNone ? discount.organisation : directory.branches.at(discount.branch).organisation) +=
            L'%';
    for (const Logo& logo : directory.logos)
        of(directory.branches.at(logo.branch).organisation) += L'*';
    return facts;
}

TEST(MonthsTest, EachMonthChangesAFewFirmsAndLeavesTheRest) {
    const Directory first = MakeCity(Size::Town, 1).directory;
    auto before = FactsOf(first);
    for (std::uint32_t months = 1; months <= 3; ++months) {
        Directory later = first;
        PassMonths(later, months, 1);
        EXPECT_TRUE(std::ranges::is_sorted(later.organisations, NameBefore, &Organisation::name));
        EXPECT_EQ(std::ranges::count(later.organisations, kNewcomerName, &Organisation::name), 1);
        EXPECT_EQ(later.branches.size(), first.branches.size());

        const auto after = FactsOf(later);
        int closed = 0, changed = 0;
        for (const auto& [id, facts] : before) {
            closed += !after.contains(id);
            changed += after.contains(id) && after.at(id) != facts;
        }
        EXPECT_EQ(closed, 2);
        EXPECT_EQ(changed, 3);
        EXPECT_EQ(after.size(), before.size());
        before = after;
    }
}

} // namespace
} // namespace SampleCity
