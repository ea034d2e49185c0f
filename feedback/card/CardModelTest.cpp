#include "feedback/card/CardXml.h"

#include "feedback/testing/CardSamples.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace Feedback;
using namespace Testing;
using testing::HasSubstr;

namespace {

std::wstring XmlOf(const KeeperPtr<Organization>& organization) {
    std::wostringstream xml;
    WriteOrgXml(xml, *organization);
    return xml.str();
}

TEST(CardModel, AnUntouchedCardHasNoMarks) {
    const auto cafe = MakeCafe();
    EXPECT_FALSE(HasChanges(*cafe));
    EXPECT_EQ(
        XmlOf(cafe),
        L"<org stable_id=\"70\"><caption>Кафе</caption>"
        L"<rubrics><rubric_list><rubric stable_id=\"7\">Кафе</rubric><rubric>Бары</rubric></rubric_list></rubrics>"
        L"<branch_list><branch><address>Садовая, 5</address><office>2 этаж</office>"
        L"<contact_group_list><contact_group><caption>Зал</caption><contact_list>"
        L"<phone><value>22-33</value><description>бар</description><type>phone</type><additional>4</additional></phone>"
        L"<eaddr><value>cafe.test</value><type>site</type></eaddr>"
        L"</contact_list></contact_group></contact_group_list>"
        L"<payment><type_list><type>cash</type><type>visa</type></type_list></payment>"
        L"</branch></branch_list></org>");
}

TEST(CardModel, TellsOfEveryChangeWithWhatWasBefore) {
    const auto cafe = MakeCafe();
    cafe->Set({.comment = L"вывеска", .caption = L"Кафе", .stable_id = 70});
    cafe->rubrics->Set({.comment = L"и завтраки"});
    cafe->rubrics->items[0]->Delete();
    cafe->rubrics->items.push_back(Added<OrganizationRubric>({.stable_id = 9, .name = L"Чай"}));
    Keeper<Branch>& branch = *cafe->branches->items[0];
    branch.Set({.address = L"Садовая, 6"});
    Keeper<ContactGroup>& group = *branch.contact_groups->items[0];
    group.Set({.caption = L"Бар"});
    group.contacts[0]->Set({.type = ContactType::Fax, .value = L"22-34"});
    group.contacts[1]->Set({.type = ContactType::Site, .value = L"other.test"});
    group.contacts[1]->Delete();
    branch.hours->Set({.comment = L"до 20", .schedule = branch.hours->value.schedule});
    branch.payment_types->Set({.types = {L"visa", L"amex"}});

    EXPECT_EQ(XmlOf(cafe),
              L"<org stable_id=\"70\" status=\"u\"><comment>вывеска</comment><caption>Кафе</caption>"
              L"<old_data><caption>Кафе</caption></old_data>"
              L"<rubrics><description>и завтраки</description><rubric_list>"
              L"<rubric stable_id=\"7\" status=\"d\">Кафе</rubric><rubric>Бары</rubric>"
              L"<rubric stable_id=\"9\" status=\"a\">Чай</rubric></rubric_list></rubrics>"
              L"<branch_list><branch status=\"u\"><address>Садовая, 6</address>"
              L"<old_data><address>Садовая, 5</address><office>2 этаж</office></old_data>"
              L"<contact_group_list><contact_group status=\"u\"><caption>Бар</caption>"
              L"<old_data><caption>Зал</caption></old_data><contact_list>"
              L"<phone status=\"u\"><value>22-34</value><type>fax</type><old_data><value>22-33</value>"
              L"<description>бар</description><additional>4</additional><type>phone</type></old_data></phone>"
              L"<eaddr status=\"d\"><value>cafe.test</value><type>site</type></eaddr>"
              L"</contact_list></contact_group></contact_group_list>"
              L"<schedule status=\"u\"><comment>до 20</comment><old_data><work_comment>a&lt;b</work_comment>"
              L"<schedule><week/></schedule></old_data></schedule>"
              L"<payment status=\"u\"><type_list><type status=\"a\">amex</type><type status=\"d\">cash</type>"
              L"<type>visa</type></type_list></payment></branch></branch_list></org>");
}

TEST(CardModel, AScheduleThatIsNoXmlDoesNotSpoilTheReport) {
    const auto cafe = MakeCafe();
    KeeperPtr<Hours>& hours = cafe->branches->items.front()->hours;
    hours = std::make_shared<Keeper<Hours>>(Hours{.schedule = L"<week>a & b</week>"}, true);
    hours->Set({.comment = L"иначе"});
    EXPECT_THAT(XmlOf(cafe), HasSubstr(L"<schedule>&lt;week&gt;a &amp; b&lt;/week&gt;</schedule>"));
}

TEST(CardModel, LeavesOutWhatLiesBelowADeletedItem) {
    const auto cafe = MakeCafe();
    cafe->branches->items[0]->Delete();
    EXPECT_THAT(XmlOf(cafe), HasSubstr(L"<branch_list><branch status=\"d\"><address>Садовая, 5</address>"
                                       L"<office>2 этаж</office></branch></branch_list>"));
    EXPECT_EQ(CountPresent(*cafe->branches), 0);
    cafe->branches->items[0]->Revert();
    EXPECT_FALSE(HasChanges(*cafe));
    EXPECT_EQ(CountPresent(*cafe->branches), 1);
}

TEST(CardModel, AllOfANewOrganisationIsNew) {
    const auto organization = MakeOrganization({.caption = L"<b>&\"'\x01\n"}, false);
    organization->branches->items = {MakeBranch({.address = L"Новая, 1"}, false)};
    EXPECT_EQ(XmlOf(organization),
              L"<org status=\"a\"><caption>&lt;b&gt;&amp;&quot;&apos;\n</caption><branch_list>"
              L"<branch status=\"a\"><address>Новая, 1</address><contact_group_list><contact_group status=\"a\" />"
              L"</contact_group_list></branch></branch_list></org>");
}

TEST(CardModel, AnEditThatLeadsBackIsNoChange) {
    const auto types = Loaded<PaymentTypes>({.types = {L"cash", L"visa"}});
    types->Set({.types = {L"visa", L"cash"}});
    EXPECT_EQ(types->state, ChangeState::Updated);
    types->Set({.types = {L"cash", L"visa"}});
    EXPECT_EQ(types->state, ChangeState::NotChanged);

    const auto added = Added<Contact>({.value = L"1"});
    added->Set({.value = L"2"});
    EXPECT_EQ(added->state, ChangeState::Added);
    EXPECT_FALSE(added->Delete());
}

} // namespace
