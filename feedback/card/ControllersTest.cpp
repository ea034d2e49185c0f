#include "api/idl/Commands.h"
#include "api/idl/HtmlView.h"
#include "api/rows/tables/RowCount.h"
#include "api/util/ApiCall.h"
#include "data/tables/organisations/tbl_org.h"
#include "directory/org/testing/OrgFixture.h"
#include "feedback/card/CardChanges.h"
#include "feedback/card/CardXml.h"
#include "feedback/card/LoadCardModel.h"
#include "feedback/testing/CardSamples.h"

#include <random>
#include <regex>

using namespace Feedback;
using namespace Testing;
using testing::HasSubstr;
using testing::Not;
using Type = ControllerActionType;

namespace {

struct ControllersTest : OrgFixture {
    /// Has one branch, two groups of contacts, and no hours.
    static constexpr std::uint32_t kFurniture = 181;
    static constexpr std::uint32_t kWithHours = 112;

    void Show(KeeperPtr<Organization> organization) {
        keeper = organization;
        page = std::make_shared<CardPage>(
            *context, context->GetCity(), CreateHTMLView(*context), [this] { ++changes; }, !organization->existing);
        card = Controller<Organization>::Create(page, std::move(organization));
    }

    /// The page after its style sheet.
    std::wstring Shown() const {
        const std::wstring html = Ask(page->view, &VeskCore::IVeskHTMLViewControl::get_Content);
        return html.substr(html.find(L"</style>"));
    }

    /// The letters and the text of an element.
    std::wstring Part(const std::wstring& id) const {
        std::wsmatch found;
        const std::wstring html = Shown();
        const std::wregex element(L"<(\\w+) id=\"" + id + L"\"([^>]*)>(.*?)</\\1>");
        return std::regex_search(html, found, element) ? found.str(2) + L">" + found.str(3) : L"";
    }

    /// The page must look as if it had been made from the items as they are now.
    void ExpectUpToDate() {
        const auto withoutIds = [](const std::wstring& html) {
            return std::regex_replace(html, std::wregex(L"[0-9A-F]{8}|(display:) "), L"$1");
        };
        const std::wstring before = withoutIds(Shown());
        const auto oldPage = page;
        const auto oldCard = card;
        Show(keeper);
        EXPECT_TRUE(before == withoutIds(Shown()));
        page = oldPage;
        card = oldCard;
    }

    std::wstring Xml() const {
        std::wostringstream xml;
        WriteOrgXml(xml, *keeper);
        return xml.str();
    }

    KeeperPtr<Organization> keeper;
    std::shared_ptr<CardPage> page;
    std::shared_ptr<Controller<Organization>> card;
    int changes = 0;
};

TEST_F(ControllersTest, TheCardShowsItemsInAllFourStates) {
    const auto furniture = LoadOrganization(context->GetCOMDatabase(), kFurniture);
    Keeper<Branch>& branch = *furniture->branches->items[0];
    branch.Set({.comment = L"<b>&\"'", .address = L"Садовая, 5", .office = L"2 этаж", .description = L"со двора"});
    auto& contacts = branch.contact_groups->items[0]->contacts;
    contacts[0]->Delete();
    contacts.push_back(Added<Contact>({.type = ContactType::Jabber, .value = L"&" + std::wstring(32, L'x')}));
    furniture->rubrics->items.push_back(Added<OrganizationRubric>({.name = L" Ковры"}));
    furniture->rubrics->items[0]->Delete();
    Show(furniture);

    std::wstring expected = AnsiToWide(ReadBytes(SourcePath("feedback/testing/FourStates.html")));
    std::erase(expected, L'\n');
    EXPECT_EQ(Shown(), expected);
}

TEST_F(ControllersTest, ANewOrganisationAsksForAnAddressAndThenForAPhone) {
    Show(MakeOrganization({.caption = L"Новая"}, false));
    const std::wstring asksForAddress = L"class=\"needed\" actions=\"a\" style=\"display: inline;\">*</span>";
    EXPECT_THAT(Shown(), HasSubstr(asksForAddress));
    EXPECT_FALSE(card->CanSend());

    Controller<Branches>& branches = card->GetBranches();
    branches.AddBranchItem({.address = L"Садовая, 5"});
    branches.AddBranchItem({.address = L"Садовая, 6"});
    EXPECT_TRUE(card->CanSend());
    EXPECT_THAT(Shown(), Not(HasSubstr(asksForAddress)));
    const auto asksForPhone = [&](int branch) {
        const std::wstring id = branches.GetBranch(branch).GetElementId();
        return Part(id + L"_add_firstphone").find(L"none") == std::wstring::npos &&
               Part(id + L"_add").find(L"none") != std::wstring::npos;
    };
    EXPECT_TRUE(asksForPhone(0));
    EXPECT_FALSE(asksForPhone(1));

    // The second branch becomes the first.
    card->OnAction(branches.GetBranch(0).GetElementId() + L"_branch_name_content", Type::Delete);
    EXPECT_TRUE(asksForPhone(0));
    branches.GetBranch(0).GetContactGroups().GetFirst()->AddContactItem({.value = L"22-33"});
    EXPECT_FALSE(asksForPhone(0));
    ExpectUpToDate();
    EXPECT_EQ(Xml(),
              L"<org status=\"a\"><caption>Новая</caption><branch_list><branch status=\"a\">"
              L"<address>Садовая, 6</address><contact_group_list><contact_group status=\"a\"><contact_list>"
              L"<phone status=\"a\"><value>22-33</value><type>phone</type></phone></contact_list></contact_group>"
              L"</contact_group_list></branch></branch_list></org>");
}

TEST_F(ControllersTest, ThePageFollowsEveryAction) {
    Show(LoadOrganization(context->GetCOMDatabase(), kWithHours));
    const std::wstring untouched = Xml();
    Controller<Branch>& branch = card->GetBranches().GetBranch(0);
    EXPECT_FALSE(card->CanSend());

    // Everything that can be deleted, from the inside out
    const std::wregex deletable(L"id=\"(\\w+)\"[^>]* actions=\"f?md\"");
    std::vector<std::wstring> ids;
    const std::wstring html = Shown();
    for (std::wsregex_iterator found(html.begin(), html.end(), deletable), end; found != end; ++found)
        ids.insert(ids.begin(), found->str(1));
    ASSERT_GE(ids.size(), 10);
    for (const std::wstring& id : ids) {
        EXPECT_TRUE(card->OnAction(id, Type::Delete)) << WideToAnsi(id);
        EXPECT_THAT(Part(id), HasSubstr(L"actions=\"r\"")) << WideToAnsi(id);
        ExpectUpToDate();
    }
    EXPECT_FALSE(card->CanSend()) << "without a branch";
    for (const std::wstring& id : ids)
        card->OnAction(id, Type::Revert);
    ExpectUpToDate();
    EXPECT_EQ(Xml(), untouched);
    EXPECT_FALSE(card->CanSend());

    // An edit that is taken back leaves the branch where it was.
    branch.Update({.address = L"Садовая, 5"});
    EXPECT_TRUE(card->CanSend());
    card->OnAction(branch.GetElementId() + L"_branch_name_addr", Type::Revert);
    branch.GetContactGroups().AddContactGroup({.caption = L"Склад"});
    EXPECT_TRUE(card->CanSend());
    ExpectUpToDate();

    EXPECT_FALSE(card->OnAction(L"FFFFFFFF_content", Type::Delete));
}

TEST_F(ControllersTest, HoursAndPaymentTypesComeAndGo) {
    Show(LoadOrganization(context->GetCOMDatabase(), kFurniture));
    Controller<Branch>& branch = card->GetBranches().GetBranch(0);
    const std::wstring untouched = Xml();
    branch.AddHoursItem({.comment = L"до <b>20</b>"});
    EXPECT_THAT(Shown(), HasSubstr(L"actions=\"fd\"><img src=\"vesk::time\">\u00A0до &lt;b&gt;20&lt;/b&gt;</div>"));
    ExpectUpToDate();

    std::wsmatch hours;
    const std::wstring html = Shown();
    ASSERT_TRUE(std::regex_search(html, hours, std::wregex(L"id=\"(\\w+)\"[^>]*><img src=\"vesk::time\"")));
    card->OnAction(hours.str(1), Type::Delete);
    ExpectUpToDate();
    EXPECT_EQ(Xml(), untouched);
}

TEST_F(ControllersTest, TheRubricEditorStrikesOutAndTakesBack) {
    page = std::make_shared<CardPage>(*context, context->GetCity(), CreateHTMLView(*context));
    const auto list = std::make_shared<RubricsController>(
        page, KeeperList<OrganizationRubric>{Loaded<OrganizationRubric>({.name = L"Кафе & бары"}),
                                             Added<OrganizationRubric>({.name = L"Чай"})});
    list->CreateEditorPage();
    const std::wstring tea = L", <span id=\"00000003\" class=\"rubric_name existed_rubric_name\">"
                             L"<span id=\"00000003_content\" class=\"added bordered\" actions=\"d\">Чай</span></span>";
    const auto expected = [](const std::wstring& classes, const std::wstring& rest) {
        return L"</style></head><body><div id=\"00000001\"><div id=\"00000001_rubrics\"><span id=\"00000002\" "
               L"class=\"rubric_name " +
               classes + L">Кафе &amp; бары</span></span>" + rest +
               L"</div><div><span id=\"00000001_add_rubric\" class=\"add\" actions=\"a\"><img src=\"vesk:add\">\u00A0"
               L"<span class=\"add_text\">Добавить</span></span></div></div></body></html>";
    };
    const std::wstring present = L"existed_rubric_name\"><span id=\"00000002_content\" class=\"not_changed bordered\" "
                                 L"actions=\"d\"";
    EXPECT_EQ(Shown(), expected(present, tea));

    list->OnAction(L"00000002_content", Type::Delete);
    EXPECT_EQ(Shown(), expected(L"deleted_rubric_name\"><span id=\"00000002_content\" class=\"deleted bordered\" "
                                L"actions=\"r\"",
                                tea));
    list->OnAction(L"00000002_content", Type::Revert);
    list->OnAction(L"00000003_content", Type::Delete);
    EXPECT_EQ(Shown(), expected(present, L""));
    EXPECT_EQ(list->GetRubrics().size(), 1);
}

TEST_F(ControllersTest, TellsTheOldHoursInsideAWellFormedReport) {
    const auto phones = LoadOrganization(context->GetCOMDatabase(), kWithHours);
    Hours& hours = phones->branches->items[0]->hours->value;
    phones->branches->items[0]->hours->Set({.comment = L"до 20", .schedule = hours.schedule});
    Show(phones);
    EXPECT_THAT(Xml(), HasSubstr(L"<schedule status=\"u\"><comment>до 20</comment><old_data><schedule><"));
    EXPECT_THAT(Xml(), Not(HasSubstr(L"<?xml")));
}

TEST_F(ControllersTest, WhatTheCityHasChangedSinceStandsUnderTheCorrection) {
    const auto furniture = LoadOrganization(context->GetCOMDatabase(), kFurniture);
    const auto correct = [](auto& item, auto field) {
        auto corrected = item.old_value;
        corrected.*field = L"моё";
        item.Set(corrected);
        item.seen_value.*field = L"прежнее";
    };
    Keeper<Branch>& branch = *furniture->branches->items[0];
    Keeper<ContactGroup>& group = *branch.contact_groups->items[1];
    correct(*furniture, &Organization::caption);
    correct(branch, &Branch::address);
    correct(group, &ContactGroup::caption);
    correct(*group.contacts[0], &Contact::value);
    Show(furniture);

    const std::wstring shown = std::regex_replace(Shown(), std::wregex(L"<[^>]*>"), L"");
    for (const std::wstring& now : {furniture->old_value.caption, branch.old_value.address, group.old_value.caption,
                                    group.contacts[0]->old_value.value})
        EXPECT_THAT(shown, HasSubstr(L"Теперь в справочнике: " + now));
    EXPECT_THAT(shown, Not(HasSubstr(L"прежнее")));
}

TEST_F(ControllersTest, ChangesInAnyCardOfTheTownComeBackToTheirPlaces) {
    VeskCOMDatabase& database = context->GetCOMDatabase();
    const auto findRubric = [](const std::wstring& name) { return OrganizationRubric{.name = name}; };
    std::minstd_rand random;
    const std::uint32_t firms = RowCount<VeskData::tbl_org>(context->GetCity());
    ASSERT_GT(firms, 100u);
    for (std::uint32_t row = 1; row <= firms; ++row) {
        const auto corrected = LoadOrganization(database, row), again = LoadOrganization(database, row);
        for (const auto& branch : corrected->branches->items) {
            for (const auto& group : branch->contact_groups->items) {
                for (const auto& contact : group->contacts) {
                    Contact value = contact->value;
                    (random() % 2 ? value.comment : value.value) = L"Так";
                    if (random() % 3 == 0)
                        contact->Set(value);
                    else if (random() % 3 == 0)
                        contact->Delete();
                }
            }
            if (random() % 3 == 0)
                branch->Set({.address = L"Другая, 1", .office = branch->value.office});
        }
        LayOver(PackChanges(*corrected), *again, findRubric);
        keeper = corrected;
        const std::wstring expected = Xml();
        keeper = again;
        EXPECT_EQ(Xml(), expected) << row;
    }
}

} // namespace
