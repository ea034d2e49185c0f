#include "feedback/card/CardChanges.h"

#include "feedback/card/CardXml.h"
#include "feedback/testing/CardSamples.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace Feedback;
using namespace Testing;
using testing::HasSubstr;
using testing::Not;

namespace {

std::wstring XmlOf(const Keeper<Organization>& card) {
    std::wostringstream xml;
    WriteOrgXml(xml, card);
    return xml.str();
}

/// The city's rubrics have new numbers in each issue.
OrganizationRubric FindRubric(const std::wstring& name) {
    return {.stable_id = name == L"Чай" ? 90 : 0, .name = name};
}

Keeper<Branch>& FirstBranchOf(const KeeperPtr<Organization>& card) {
    return *card->branches->items[0];
}
KeeperList<Contact>& ContactsOf(const KeeperPtr<Organization>& card) {
    return FirstBranchOf(card).contact_groups->items[0]->contacts;
}

/// The changes that `correct` makes in the café's card, in another issue's card of it.
KeeperPtr<Organization> Overlay(const std::function<void(const KeeperPtr<Organization>& card)>& correct,
                                KeeperPtr<Organization> city) {
    const auto cafe = MakeCafe();
    correct(cafe);
    LayOver(PackChanges(*cafe), *city, FindRubric);
    return city;
}

/// A change of every kind.
void Correct(const KeeperPtr<Organization>& cafe) {
    cafe->Set({.comment = L"7 и\nещё", .caption = L"Кафе \"У дома\"", .stable_id = 70});
    cafe->rubrics->items[0]->Delete();
    cafe->rubrics->items.push_back(Added<OrganizationRubric>({.stable_id = 90, .name = L"Чай"}));
    ContactsOf(cafe)[0]->Delete();
    ContactsOf(cafe)[1]->Set({.type = ContactType::Site, .value = L"other.test"});
    ContactsOf(cafe).push_back(Added<Contact>({.comment = L"ночью", .value = L"44-55"}));
    FirstBranchOf(cafe).payment_types->Set({.types = {L"visa", L"amex"}});
    FirstBranchOf(cafe).hours->Set(
        {.comment = L"до 22", .schedule = cafe->branches->items[0]->hours->value.schedule, .work_comment = L"a<b"});
    cafe->branches->items.push_back(MakeBranch({.address = L"Новая, 1"}, false));
}

TEST(CardChanges, AreThereAgainWithWhatWasBefore) {
    const auto corrected = MakeCafe();
    Correct(corrected);
    const auto again = Overlay(Correct, MakeCafe());
    EXPECT_EQ(XmlOf(*again), XmlOf(*corrected));
    EXPECT_FALSE(again->IsOvertaken());
    again->rubrics->items[0]->Revert();
    EXPECT_EQ(again->rubrics->items[0]->value, MakeCafe()->rubrics->items[0]->value);
    EXPECT_EQ(PackChanges(*MakeCafe()), L"");
}

TEST(CardChanges, ComeBackToTheirOwnAmongTwins) {
    const auto makeTwins = [] {
        auto card = MakeOrganization({.caption = L"Склад", .stable_id = 5}, true);
        for (const wchar_t* phone : {L"11", L"22"}) {
            card->branches->items.push_back(MakeBranch({.address = L"Садовая, 5"}, true));
            for (const wchar_t* caption : {L"", L"Зал"}) {
                auto group = Loaded<ContactGroup>({.caption = caption});
                group->contacts = {Loaded<Contact>({.value = L"00"}), Loaded<Contact>({.value = phone})};
                card->branches->items.back()->contact_groups->items.push_back(group);
            }
        }
        return card;
    };
    const auto corrected = makeTwins();
    auto& hall = corrected->branches->items[1]->contact_groups->items[1]->contacts;
    hall[0]->Delete();
    hall[1]->Set({.comment = L"занято", .value = L"22"});
    hall.push_back(Added<Contact>({.value = L"11"}));
    hall.push_back(Added<Contact>({.type = ContactType::Fax, .value = L"11"}));
    corrected->branches->items.push_back(MakeBranch({.address = L"Садовая, 5"}, false));
    corrected->branches->items.push_back(MakeBranch({.address = L"Садовая, 5", .office = L"2"}, false));

    const auto again = makeTwins();
    LayOver(PackChanges(*corrected), *again, FindRubric);
    EXPECT_EQ(XmlOf(*again), XmlOf(*corrected));
}

/// The café has moved, and has other contacts beside its phone.
KeeperPtr<Organization> MakeCafeOfNextIssue() {
    auto city = MakeOrganization({.caption = L"Кафе \"Уют\"", .stable_id = 71}, true);
    city->rubrics->items = {Loaded<OrganizationRubric>({.stable_id = 77, .name = L"Бары"}),
                            Loaded<OrganizationRubric>({.stable_id = 78, .name = L"Кафе"})};
    auto branch = MakeBranch({.address = L"Речная, 9"}, true);
    auto group = Loaded<ContactGroup>({});
    group->contacts = {Loaded<Contact>({.value = L"22-33", .additional = L"4"}), Loaded<Contact>({.value = L"44-55"})};
    branch->contact_groups->items = {group};
    branch->payment_types = Loaded<PaymentTypes>({.types = {L"visa", L"cash", L"mir"}});
    city->branches->items = {branch};
    return city;
}

TEST(CardChanges, LieOverTheCardThatTheCityHasNow) {
    const auto city = Overlay(Correct, MakeCafeOfNextIssue());
    EXPECT_TRUE(city->IsOvertaken());
    EXPECT_EQ(XmlOf(*city),
              L"<org stable_id=\"71\" status=\"u\"><comment>7 и\nещё</comment>"
              L"<caption>Кафе &quot;У дома&quot;</caption><old_data><caption>Кафе &quot;Уют&quot;</caption></old_data>"
              L"<rubrics><rubric_list><rubric stable_id=\"77\">Бары</rubric>"
              L"<rubric stable_id=\"78\" status=\"d\">Кафе</rubric>"
              L"<rubric stable_id=\"90\" status=\"a\">Чай</rubric></rubric_list></rubrics>"
              L"<branch_list><branch><address>Речная, 9</address><contact_group_list><contact_group><contact_list>"
              L"<phone status=\"d\"><value>22-33</value><type>phone</type><additional>4</additional></phone>"
              L"<phone status=\"u\"><comment>ночью</comment><value>44-55</value><type>phone</type>"
              L"<old_data><value>44-55</value><type>phone</type></old_data></phone>"
              L"<eaddr status=\"a\"><value>other.test</value><type>site</type></eaddr>"
              L"</contact_list></contact_group></contact_group_list>"
              L"<schedule status=\"a\"><comment>до 22</comment></schedule>"
              L"<payment status=\"u\"><type_list><type status=\"a\">amex</type><type status=\"d\">cash</type>"
              L"<type>mir</type><type>visa</type></type_list></payment></branch>"
              L"<branch status=\"a\"><address>Новая, 1</address><contact_group_list>"
              L"<contact_group status=\"a\" /></contact_group_list></branch></branch_list></org>");

    // The city's value stays in sight until the user edits that field again.
    const auto later = MakeCafeOfNextIssue();
    LayOver(PackChanges(*city), *later, FindRubric);
    EXPECT_EQ(XmlOf(*later), XmlOf(*city));
    EXPECT_TRUE(later->IsOvertaken());
    later->Set({.caption = L"Кафе", .stable_id = 71});
    EXPECT_FALSE(later->IsOvertaken());
}

TEST(CardChanges, RemarksOnWhatHasGoneStayWithTheCard) {
    const auto writeRemarks = [](const KeeperPtr<Organization>& cafe) {
        ContactsOf(cafe)[0]->Set(
            {.comment = L"Не отвечает", .value = L"22-33", .additional = L"4", .description = L"бар"});
    };
    auto city = MakeCafe();
    ContactsOf(city).pop_front();
    EXPECT_EQ(FirstBranchOf(Overlay(writeRemarks, city)).value.comment, L"22-33, доп. 4: Не отвечает");
    EXPECT_THAT(XmlOf(*city), Not(HasSubstr(L"<value>22-33")));

    city = MakeCafe();
    city->branches->items = {MakeBranch({.address = L"Речная, 9"}, true), MakeBranch({.address = L"Речная, 11"}, true)};
    EXPECT_EQ(Overlay(writeRemarks, city)->value.comment, L"Садовая, 5: Не отвечает");
}

TEST(CardChanges, AWholeCardIsReadAsItsChanges) {
    const auto city = MakeCafe();
    LayOver(L"1 2 0 4 Кафе70 3 Ого6 Другое70 1 1 0 0 0 1 1 1 1 1 0 10 Садовая, 56 2 этаж0 0 10 Садовая, 56 2 этаж0 "
            L"1 1 0 0 0 1 1 0 0 0 ",
            *city, FindRubric);
    EXPECT_EQ(city->value, (Organization{.comment = L"Ого", .caption = L"Другое", .stable_id = 70}));
    EXPECT_EQ(FirstBranchOf(city).state, ChangeState::NotChanged);
    EXPECT_EQ(ContactsOf(city).size(), 2u);
}

TEST(CardChanges, ADamagedTextChangesNothing) {
    const auto cafe = MakeCafe();
    Correct(cafe);
    const std::wstring packed = PackChanges(*cafe);
    const auto city = MakeCafe();
    LayOver(packed + L"0 ", *city, FindRubric);
    for (std::size_t size = 0; size < packed.size(); ++size)
        LayOver(packed.substr(0, size), *city, FindRubric);
    EXPECT_FALSE(HasChanges(*city));
}

} // namespace
