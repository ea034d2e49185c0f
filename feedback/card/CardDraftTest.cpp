#include "feedback/card/CardDraft.h"

#include "feedback/card/CardXml.h"
#include "feedback/testing/CardSamples.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace Feedback;
using namespace Testing;

namespace {

std::wstring XmlOf(const Keeper<Organization>& card) {
    std::wostringstream xml;
    WriteOrgXml(xml, card);
    return xml.str();
}

/// With a change of every kind.
KeeperPtr<Organization> MakeCorrectedCafe() {
    const auto cafe = MakeCafe();
    cafe->Set({.comment = L"7 и\nещё", .caption = L"Кафе \"У дома\"", .stable_id = 70});
    cafe->rubrics->items[0]->Delete();
    cafe->rubrics->items.push_back(Added<OrganizationRubric>({.stable_id = 9, .name = L"Чай"}));
    Keeper<Branch>& branch = *cafe->branches->items[0];
    branch.contact_groups->items[0]->contacts[1]->Set({.type = ContactType::Site, .value = L"other.test"});
    branch.payment_types->Set({.types = {L"visa", L"amex"}});
    branch.hours = nullptr;
    cafe->branches->items.push_back(MakeBranch({.address = L"Новая, 1"}, false));
    return cafe;
}

TEST(CardDraft, HasTheCardWithWhatWasBefore) {
    const auto cafe = MakeCorrectedCafe();
    const auto unpacked = UnpackCard(PackCard(*cafe));
    ASSERT_TRUE(unpacked);
    EXPECT_EQ(XmlOf(*unpacked), XmlOf(*cafe));
    unpacked->rubrics->items[0]->Revert();
    EXPECT_EQ(unpacked->rubrics->items[0]->value, MakeCafe()->rubrics->items[0]->value);
}

TEST(CardDraft, IsNoneWhenItIsDamaged) {
    const std::wstring packed = PackCard(*MakeCorrectedCafe());
    EXPECT_FALSE(UnpackCard(packed + L"0 "));
    for (std::size_t size = 0; size < packed.size(); ++size)
        EXPECT_FALSE(UnpackCard(packed.substr(0, size))) << size;
}

} // namespace
