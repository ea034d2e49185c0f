#include "feedback/card/ChangesLayer.h"

#include "core/text/Conversion.h"
#include "feedback/card/BranchPairs.h"
#include "feedback/card/RecordFields.h"
#include "feedback/testing/CardSamples.h"

#include <gtest/gtest.h>

#include <functional>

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
void AddExtension(const Chain& chain) {
    First(chain).contact_groups->items[0]->contacts[1]->Set({.value = L"11-11", .additional = L"2"});
}
void CorrectOffice(const Chain& chain) {
    First(chain).Set({.comment = L"вход слева", .address = First(chain).value.address, .office = L"3 этаж"});
}
void DescribeHours(const Chain& chain) {
    First(chain).hours->Set({.comment = L"до 22"});
}
void Add(const Chain& chain) {
    const auto branch = MakeBranch({}, false);
    branch->Set({.address = L"ул. Речная, 9"});
    branch->contact_groups->items[0]->contacts = {Added<Contact>({.value = L"44-55"})};
    chain->branches->items.push_back(branch);
}
/// The other one gets its phone.
void Join(const Chain& chain) {
    Delete(chain);
    chain->branches->items[1]->contact_groups->items[0]->contacts.push_back(Added<Contact>({.value = L"11-11"}));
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
        text += L"[" + TextsOf(item.existing ? item.old_value : item.value) + L"]";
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
        {"closed, extension", {kGarden, kForest}, AddExtension, {kForest}, " Сеть>Садовая, 5: 11-11, 2 / Сеть"},
        {"closed, phone of all", {kSquare, kForest}, CorrectPhone, {kForest}, " Сеть>Мира, 8: 15-15 / Сеть"},
        {"all closed", {kGarden}, Delete, {}, ""},
        {"closed, the other one moved there",
         {kSquare, {L"Лесная, 3", {L"22-22", L"33-33"}}},
         Delete,
         {{kSquare.address, {L"22-22", L"33-33"}, kSquare.office}},
         ""},
        {"closed, next door", {kSquare, kNextDoor}, Delete, {kNextDoor}, ""},
        {"one of two alike closed", {kSquare, kSquare}, Delete, {kSquare}, ""},
        {"one of two alike closed, office",
         {kSquare, kSquare},
         CorrectOffice,
         {kSquare},
         " Сеть>Мира, 8: вход слева, 3 этаж / Сеть"},
        {"one of two alike has another phone",
         {kSquare, kSquare},
         DescribeHours,
         {{kSquare.address, {L"00-00", L"33-33"}, kSquare.office}, kSquare},
         "[Мира, 8 / каб. 3] >до 22"},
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
        {"joined next to it, as he said",
         {{L"Лесная, 3", {L"11-11"}}, {L"Лесная, 3", {L"22-22"}}},
         Join,
         {kJoined},
         ""},
        {"exchanged", {kGarden, kForest}, DescribeHours, {{L"Садовая, 5", {L"22-22"}}, kJoined}, "[Садовая, 5] >до 22"},
        {"split", {kGarden}, CorrectPhone, {kHill, {L"Садовая, 5", {L"33-33"}}}, "[Садовая, 5] +15-15"},

        {"phone, as he said", {kGarden}, CorrectPhone, {{L"Садовая, 5", {L"+7 (123) 15-15"}}}, ""},
        {"added, as he said", {kGarden}, Add, {kGarden, {kRiver.address, {L"+7 (123) 44-55"}, L"2"}}, ""},
        {"added, phone", {kGarden}, Add, {kGarden, kRiver}, "[Речная улица, 9 / каб. 7] +44-55"},
        {"added, another one without address",
         {kGarden},
         Add,
         {{L"", {L"33-33"}}},
         "[ул. Речная, 9] +ул. Речная, 9 +44-55"},
        {"one of two that share a line, the other has an office",
         {{L"Мира, 8", {L"00-00"}}, {L"Мира, 8", {L"00-00", L"11-11"}}},
         CorrectPhone,
         {{L"Мира, 8", {L"00-00"}}, {L"Мира, 8", {L"00-00", L"11-11"}, L"каб. 4"}},
         "[Мира, 8] 00-00>15-15"},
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

using Lines = std::vector<Contact>;

/// One branch with these contacts: by caption of their groups.
Chain MakeOffice(const std::vector<std::pair<std::wstring, Lines>>& contacts) {
    const Chain office = MakeChain({kGarden});
    auto& groups = First(office).contact_groups->items;
    groups.clear();
    for (const auto& [caption, lines] : contacts) {
        groups.push_back(Loaded<ContactGroup>({.caption = caption}));
        for (const Contact& line : lines)
            groups.back()->contacts.push_back(Loaded(line));
    }
    return office;
}
Chain MakeOffice(const Lines& lines) {
    return MakeOffice({{L"", lines}});
}

KeeperList<Contact>& LinesOf(const Chain& office, std::size_t group = 0) {
    return First(office).contact_groups->items[group]->contacts;
}

const Contact kMain{.value = L"+7 (123) 271-84-19"};
const Contact kDesk{.value = kMain.value, .additional = L"101", .description = L"касса"};
const Contact kAccounts{.value = kMain.value, .additional = L"102", .description = L"бухгалтерия"};
const Contact kMail{.type = ContactType::Email, .value = L"a@chain.test"};

Contact With(Contact contact, std::wstring Contact::*field, const std::wstring& text) {
    contact.*field = text;
    return contact;
}

TEST(ChangesLayer, AChangeBelongsToItsOwnContact) {
    const Contact asked = With(kAccounts, &Contact::value, L"271-84-19");
    const Contact askedMail = With(kMail, &Contact::description, L"отдел кадров");
    const auto add = [](const Contact& contact) {
        return [=](const Chain& office) { LinesOf(office).push_back(Added(contact)); };
    };
    const auto set = [](const Contact& contact) {
        return [=](const Chain& office) { LinesOf(office)[0]->Set(contact); };
    };
    const auto deleteFirst = [](const Chain& office) { LinesOf(office)[0]->Delete(); };
    const struct {
        std::string name;
        Lines before;
        std::function<void(const Chain& office)> correct;
        Lines after;
        std::string told;
    } cases[] = {
        {"extension added", {kMain}, add(asked), {kMain}, " +271-84-19 / 102 / бухгалтерия"},
        {"extension added, as he said", {kMain}, add(asked), {kMain, kAccounts}, ""},
        {"extension added, main number described",
         {kMain},
         add(asked),
         {With(kMain, &Contact::description, L"справочная")},
         " +271-84-19 / 102 / бухгалтерия"},
        {"line added, the listed one without its extension",
         {With(kMain, &Contact::additional, L"101")},
         add(With(kMain, &Contact::description, L"касса")),
         {kMain},
         " ++7 (123) 271-84-19 / касса"},
        {"extension dropped, as he said",
         {kDesk},
         [&](const Chain& office) { deleteFirst(office), add(kMain)(office); },
         {kMain},
         ""},
        {"one of two has gone", {kDesk, kAccounts}, deleteFirst, {kAccounts}, ""},
        {"another one of that number came", {kDesk}, deleteFirst, {kAccounts}, ""},
        {"deleted, another extension came", {kDesk}, deleteFirst, {With(kDesk, &Contact::additional, L"7")}, ""},
        {"deleted, the number came without extension",
         {kDesk},
         deleteFirst,
         {With(kMain, &Contact::description, L"касса")},
         ""},
        {"listed line added once more, both are there", {kMail}, add(kMail), {askedMail, kMail}, " +a@chain.test"},
        {"one of two has gone, the other like it",
         {With(kMain, &Contact::additional, L"101"), With(kMain, &Contact::description, L"касса")},
         deleteFirst,
         {kDesk},
         ""},
        {"one of two has gone, described",
         {kDesk, kAccounts},
         set(With(kDesk, &Contact::description, L"охрана")),
         {kAccounts},
         " Садовая, 5>+7 (123) 271-84-19, доп. 101: охрана / Садовая, 5"},
        {"one of two has gone, another extension",
         {kDesk, kAccounts},
         set(With(kDesk, &Contact::additional, L"103")),
         {kAccounts},
         " ++7 (123) 271-84-19 / 103 / касса"},
        {"the only one has another extension",
         {kDesk},
         set(With(kDesk, &Contact::description, L"охрана")),
         {With(kDesk, &Contact::additional, L"7")},
         " +7 (123) 271-84-19 / 7 / касса>+7 (123) 271-84-19 / 7 / охрана"},
        {"one of two equal ones has gone", {kMain, kMain}, deleteFirst, {kMain}, ""},
        {"another line for the address", {kMail}, add(askedMail), {kMail}, " +a@chain.test / отдел кадров"},
        {"jabber of that address has gone",
         {With(kMail, &Contact::description, L"x"), kMail},
         deleteFirst,
         {{.type = ContactType::Jabber, .value = kMail.value}, kMail},
         ""},
    };
    for (const auto& [name, before, correct, after, told] : cases) {
        SCOPED_TRACE(name);
        const Chain corrected = MakeOffice(before), city = MakeOffice(after);
        correct(corrected);
        const std::wstring changes = PackChanges(*corrected);
        EXPECT_EQ(ToldAfter(changes, city), told.empty() ? "" : "[Садовая, 5]" + told);
        EXPECT_EQ(ToldAfter(PackChanges(*city), MakeOffice(after)), WideToAnsi(Told(*city)));
        EXPECT_EQ(ToldAfter(changes, MakeOffice(before)), WideToAnsi(Told(*corrected)));
    }
}

TEST(ChangesLayer, ExchangedNumbersAreDone) {
    const auto makeOffice = [](const std::wstring& desk, const std::wstring& accounts) {
        return MakeOffice(
            {{.value = desk, .description = L"касса"}, {.value = accounts, .description = L"бухгалтерия"}});
    };
    const Chain corrected = makeOffice(L"11-11", L"22-22");
    auto& contacts = LinesOf(corrected);
    contacts[0]->Set({.comment = L"не отвечает", .value = L"22-22", .description = L"касса"});
    contacts[1]->Set({.value = L"11-11", .description = L"бухгалтерия"});
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), makeOffice(L"22-22", L"11-11")),
              "[Садовая, 5] 22-22 / касса>не отвечает / 22-22 / касса");
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), makeOffice(L"+7 (1) 22-22", L"+7 (1) 11-11")),
              "[Садовая, 5] +7 (1) 22-22 / касса>не отвечает / +7 (1) 22-22 / касса");
}

TEST(ChangesLayer, WhatHasMovedToAnotherGroupIsDone) {
    const Chain corrected = MakeOffice({{L"Зал", {kDesk}}, {L"Склад", {kMail}}});
    LinesOf(corrected)[0]->Delete();
    LinesOf(corrected, 1).push_back(Added(kDesk));
    First(corrected).contact_groups->items[1]->Set({.caption = L"Касса"});
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), MakeOffice({{L"Касса", {kMail, kDesk}}})), "");
}

TEST(ChangesLayer, AnotherGroupsExtensionIsAnotherLine) {
    const Chain corrected = MakeOffice({{L"Зал", {kDesk}}, {L"Склад", {kMail}}});
    LinesOf(corrected)[0]->Delete();
    const Contact other = With(kDesk, &Contact::additional, L"7");
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), MakeOffice({{L"Склад", {kMail, other}}})), "");
}

TEST(ChangesLayer, TwinsAreToldByTheirExtensions) {
    const auto makeTwins = [](const Contact& first, const Contact& second) {
        const Chain twins = MakeOffice({kMain, first});
        twins->branches->items.push_back(MakeOffice({kMain, second})->branches->items[0]);
        return twins;
    };
    const Chain corrected = makeTwins(kDesk, kAccounts), city = makeTwins(kAccounts, kDesk);
    DescribeHours(corrected);
    EXPECT_EQ(ToldAfter(PackChanges(*corrected), city), "[Садовая, 5] >до 22");
    EXPECT_FALSE(HasChanges(First(city)));
}

TEST(ChangesLayer, AMovedBranchIsKnownByItsExtension) {
    const auto makeChain = [](const Site& site, const Contact& phone) {
        const Chain chain = MakeChain({site, kSquare});
        LinesOf(chain) = {Loaded(phone)};
        chain->branches->items[1]->contact_groups->items[0]->contacts = {Loaded(kMain)};
        return chain;
    };
    const Chain corrected = makeChain(kGarden, kDesk);
    DescribeHours(corrected);
    const std::wstring changes = PackChanges(*corrected);
    EXPECT_EQ(ToldAfter(changes, makeChain(kHill, kDesk)), "[Мира, 1 / каб. 2] >до 22");
    EXPECT_EQ(ToldAfter(changes, makeChain(kHill, kAccounts)), " Сеть>Садовая, 5: до 22 / Сеть");
}

/// Neither of what stands there now, which he has not seen, nor of what he has left as it was.
TEST(ChangesLayer, HoursAndPaymentAreCorrectedAsTheyWere) {
    const auto makeShop = [](const std::wstring& schedule, const std::vector<std::wstring>& payment) {
        const Chain shop = MakeChain({kGarden});
        First(shop).hours = Loaded<Hours>({.schedule = schedule});
        if (!payment.empty())
            First(shop).payment_types = Loaded<PaymentTypes>({.types = payment});
        return shop;
    };
    const Chain corrected = makeShop(L"old", {L"cash", L"visa"});
    First(corrected).hours->Delete();
    First(corrected).payment_types->Set({.types = {L"visa", L"mir"}});
    const std::wstring changes = PackChanges(*corrected);
    EXPECT_EQ(ToldAfter(changes, makeShop(L"old", {L"cash", L"visa", L"mir"})), "[Садовая, 5] -old >");
    const Chain later = makeShop(L"new", {});
    EXPECT_EQ(ToldAfter(changes, later), "[Садовая, 5]");
    EXPECT_EQ(First(later).payment_types->value.types, std::vector<std::wstring>{L"mir"});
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
