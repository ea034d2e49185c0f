#include "feedback/card/ChangesLayer.h"

#include "core/text/Conversion.h"
#include "feedback/card/BranchPairs.h"
#include "feedback/card/RecordFields.h"
#include "feedback/testing/CardSamples.h"

#include <gtest/gtest.h>

using namespace Feedback;
using namespace Testing;

namespace {

struct Site {
    std::wstring address;
    std::vector<std::wstring> phones;
    std::wstring office = {};
};

// Branches of a chain that share a site, and mostly a phone.
const Site kGarden{L"Садовая, 5", {L"11-11", L"00-00"}};
const Site kForest{L"Лесная, 3", {L"22-22", L"00-00"}};
const Site kRiver{L"Речная улица, 9", {L"11-11"}, L"каб. 7"};
const Site kHill{L"Мира, 1", {L"11-11"}, L"каб. 2"};
const Site kJoined{L"Лесная, 3", {L"22-22", L"11-11"}};
const Site kSquare{L"Мира, 8", {L"00-00"}, L"каб. 3"};
const Site kNextDoor{L"Мира, 8", {L"00-00"}, L"каб. 4"};

using Chain = KeeperPtr<Organization>;

Chain MakeChain(const std::vector<Site>& sites) {
    const Chain chain = MakeOrganization({.caption = L"Сеть", .stable_id = 5}, true);
    for (const Site& site : sites) {
        const auto branch = MakeBranch({.address = site.address, .office = site.office}, true);
        const auto group = Loaded<ContactGroup>({});
        group->contacts = {Loaded<Contact>({.type = ContactType::Site, .value = L"chain.test"})};
        for (const std::wstring& phone : site.phones)
            group->contacts.push_back(Loaded<Contact>({.value = phone}));
        branch->contact_groups->items = {group};
        branch->hours = Loaded<Hours>({});
        chain->branches->items.push_back(branch);
    }
    return chain;
}

// What the user corrects

Keeper<Branch>& First(const Chain& chain) {
    return *chain->branches->items.front();
}
void Delete(const Chain& chain) {
    First(chain).Delete();
}
void Move(const Chain& chain) {
    First(chain).Set({.address = L"ул. Речная, 9", .office = First(chain).value.office});
}
void CorrectPhone(const Chain& chain) {
    First(chain).contact_groups->items[0]->contacts[1]->Set({.value = L"15-15"});
}
void CorrectOffice(const Chain& chain) {
    First(chain).Set({.comment = L"вход слева", .address = First(chain).value.address, .office = L"3 этаж"});
}
void DescribeHours(const Chain& chain) {
    First(chain).hours->Set({.comment = L"до 22"});
}
void Add(const Chain& chain) {
    const auto branch = MakeBranch({.address = L"ул. Речная, 9"}, false);
    branch->contact_groups->items[0]->contacts = {Added<Contact>({.value = L"44-55"})};
    chain->branches->items.push_back(branch);
}
void Replace(const Chain& chain) {
    Delete(chain);
    Add(chain);
}

template <class T>
std::wstring TextsOf(T record) {
    std::wstring texts;
    const auto append = [&](const auto& field) {
        if constexpr (std::is_same_v<decltype(field), const std::wstring&>)
            if (!field.empty())
                texts += (texts.empty() ? L"" : L" / ") + field;
    };
    VisitFields(append, record);
    return texts;
}

/// What the operator is told: "[branch] +added -deleted before>now".
template <class T>
std::wstring Told(const Keeper<T>& item) {
    std::wstring text;
    if (std::is_same_v<T, Branch> && HasChanges(item))
        text += L"[" + TextsOf(item.old_value) + L"]";
    if (item.state == ChangeState::Updated)
        text += L" " + TextsOf(item.old_value) + L">" + TextsOf(item.value);
    else if (item.state != ChangeState::NotChanged && !TextsOf(item.value).empty())
        text += (item.state == ChangeState::Added ? L" +" : L" -") + TextsOf(item.value);
    VisitBelow(item, [&](const auto& below) { text += Told(below); });
    return text;
}

std::string ToldAfter(const std::wstring& changes, const Chain& city) {
    LayOver(changes, *city, {});
    return WideToAnsi(Told(*city));
}

TEST(ChangesLayer, AChangeBelongsToItsOwnBranch) {
    const struct {
        std::string name;
        std::vector<Site> before;
        void (*correct)(const Chain&);
        std::vector<Site> after;
        std::string told;
    } cases[] = {
        {"closed, as he said", {kGarden, kForest}, Delete, {kForest}, ""},
        {"closed, hours", {kGarden, kForest}, DescribeHours, {kForest}, " Сеть>Садовая, 5: до 22 / Сеть"},
        {"closed, address", {kGarden, kForest}, Move, {kForest}, " Сеть>Садовая, 5: ул. Речная, 9 / Сеть"},
        {"closed, phone of all", {kSquare, kForest}, CorrectPhone, {kForest}, " Сеть>Мира, 8: 15-15 / Сеть"},
        {"closed, next door", {kSquare, kNextDoor}, Delete, {kNextDoor}, ""},
        {"one of two alike closed", {kSquare, kSquare}, Delete, {kSquare}, ""},
        {"one of two alike closed, office",
         {kSquare, kSquare},
         CorrectOffice,
         {kSquare},
         " Сеть>Мира, 8: вход слева, 3 этаж / Сеть"},
        {"another one opened there",
         {kSquare},
         Delete,
         {{L"Мира, 8", {L"33-33"}, L"каб. 3"}, kSquare},
         "[Мира, 8 / каб. 3] -Мира, 8 / каб. 3"},
        {"still there", {kGarden, kForest}, Delete, {kForest, kGarden}, "[Садовая, 5] -Садовая, 5"},

        {"moved, as he said", {kGarden}, Move, {kRiver}, ""},
        {"moved, as he said, to a corner", {kGarden}, Move, {{L"Мира, 2\u00A0/ " + kRiver.address, {L"33-33"}}}, ""},
        {"moved, as he said, phone too", {kGarden, kForest}, Move, {kForest, {kRiver.address, {L"33-33"}}}, ""},
        {"moved, as he said, another one opened there",
         {kGarden},
         Move,
         {{L"Садовая, 5", {L"33-33"}}, {kRiver.address, {L"11-11"}}},
         ""},
        {"moved, as he said by two changes", {kGarden}, Replace, {{kRiver.address, {L"11-11", L"+7 (123) 44-55"}}}, ""},
        {"moved elsewhere", {kGarden}, Move, {kHill}, "[Мира, 1 / каб. 2] Мира, 1 / каб. 2>ул. Речная, 9"},
        {"moved, phone", {kGarden, kForest}, CorrectPhone, {kForest, kHill}, "[Мира, 1 / каб. 2] 11-11>15-15"},
        {"moved, office",
         {kGarden},
         CorrectOffice,
         {kHill},
         "[Мира, 1 / каб. 2] Мира, 1 / каб. 2>Садовая, 5: вход слева, 3 этаж / Мира, 1 / каб. 2"},

        {"joined", {kGarden, kForest}, DescribeHours, {kJoined}, " Сеть>Садовая, 5: до 22 / Сеть"},
        {"joined, deleted", {kGarden, kForest}, Delete, {kJoined}, ""},
        {"joined, as he said", {kGarden, kRiver}, Move, {kRiver}, ""},
        {"exchanged", {kGarden, kForest}, DescribeHours, {{L"Садовая, 5", {L"22-22"}}, kJoined}, "[Садовая, 5] >до 22"},
        {"split", {kGarden}, CorrectPhone, {kHill, {L"Садовая, 5", {L"33-33"}}}, "[Садовая, 5] +15-15"},

        {"phone, as he said", {kGarden}, CorrectPhone, {{L"Садовая, 5", {L"+7 (123) 15-15"}}}, ""},
        {"added, as he said", {kGarden}, Add, {kGarden, {kRiver.address, {L"+7 (123) 44-55"}, L"2"}}, ""},
        {"added, phone", {kGarden}, Add, {kGarden, kRiver}, "[Речная улица, 9 / каб. 7] +44-55"},
        {"added at one's address", {kRiver}, Add, {kRiver}, "[ул. Речная, 9] +ул. Речная, 9 +44-55"},
    };
    for (const auto& [name, before, correct, after, told] : cases) {
        SCOPED_TRACE(name);
        const Chain corrected = MakeChain(before), city = MakeChain(after), same = MakeChain(before);
        correct(corrected);
        const std::wstring changes = PackChanges(*corrected);
        EXPECT_EQ(ToldAfter(changes, city), told);
        EXPECT_EQ(ToldAfter(PackChanges(*city), MakeChain(after)), told);
        EXPECT_EQ(ToldAfter(changes, same), WideToAnsi(Told(*corrected)));
    }
}

TEST(ChangesLayer, AnAddressIsDoneHoweverItWasTyped) {
    for (const std::wstring typed : {L"ул. Речная, д. 9", L"Речная ул., дом 9", L"речная 9"}) {
        const Chain corrected = MakeChain({kGarden});
        First(corrected).Set({.address = typed});
        EXPECT_EQ(ToldAfter(PackChanges(*corrected), MakeChain({kRiver})), "") << WideToAnsi(typed);
    }
    EXPECT_TRUE(IsSameAddress(L"просп. Мира, 5", L"Мира проспект, 5"));
    EXPECT_FALSE(IsSameAddress(L"Мира, 5", L"Мира проспект, 5"));
    EXPECT_FALSE(IsSameAddress(L"Мира, 5д", L"Мира, 5"));
    EXPECT_FALSE(IsSameAddress(L"1-я Садовая, 5", L"5-я Садовая, 1"));
}

TEST(ChangesLayer, ExchangedNumbersAreDone) {
    const auto makeOffice = [](const std::wstring& desk, const std::wstring& accounts) {
        const Chain office = MakeChain({kGarden});
        First(office).contact_groups->items[0]->contacts = {
            Loaded<Contact>({.value = desk, .description = L"касса"}),
            Loaded<Contact>({.value = accounts, .description = L"бухгалтерия"})};
        return office;
    };
    const Chain corrected = makeOffice(L"11-11", L"22-22");
    auto& contacts = First(corrected).contact_groups->items[0]->contacts;
    contacts[0]->Set({.comment = L"не отвечает", .value = L"22-22", .description = L"касса"});
    contacts[1]->Set({.value = L"11-11", .description = L"бухгалтерия"});
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), makeOffice(L"22-22", L"11-11")),
              "[Садовая, 5] 22-22 / касса>не отвечает / 22-22 / касса");
}

/// It names only what has been changed: here the phone 11-11 of a branch.
TEST(ChangesLayer, AnOlderTextIsLaidByTheAddress) {
    const std::wstring text = L"changes 1 1 0 4 Сеть5 0 4 Сеть5 1 1 0 0 0 1 1 1 1 1 0 10 Садовая, 50 0 "
                              L"0 10 Садовая, 50 0 1 1 0 0 0 1 1 1 1 1 0 0 0 0 1 "
                              L"1 2 0 0 5 11-110 0 0 0 5 15-150 0 0 0 ";
    EXPECT_EQ(ToldAfter(text, MakeChain({kForest, kGarden})), "[Садовая, 5] 11-11>15-15");
    EXPECT_EQ(ToldAfter(text, MakeChain({kGarden, kGarden})), "[Садовая, 5] 11-11>15-15");
    EXPECT_EQ(ToldAfter(text, MakeChain({kForest})), " Сеть>Садовая, 5: 15-15 / Сеть");
    EXPECT_EQ(ToldAfter(text, MakeChain({kJoined})), " Сеть>Садовая, 5: 15-15 / Сеть");
}

} // namespace
