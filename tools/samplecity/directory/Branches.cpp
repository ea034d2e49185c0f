#include "tools/samplecity/directory/Branches.h"

#include "tools/samplecity/words/DirectoryWords.h"

#include <map>
#include <ranges>
#include <set>

namespace SampleCity {
namespace {

/// How many tenants of a kind a building draws, beside the others.
struct Appeal {
    Venue venue;
    Purpose purpose;
    unsigned weight;
};

constexpr Appeal kAppeals[] = {
    {Venue::Shopfront, Purpose::Flats, 1},  {Venue::Shopfront, Purpose::Shop, 3},
    {Venue::Shopfront, Purpose::Mall, 30},  {Venue::Shopfront, Purpose::Offices, 2},
    {Venue::Office, Purpose::Offices, 20},  {Venue::Office, Purpose::Flats, 1},
    {Venue::Works, Purpose::Works, 4},      {Venue::Works, Purpose::Shop, 1},
    {Venue::Clinic, Purpose::Hospital, 30}, {Venue::Clinic, Purpose::Offices, 1},
    {Venue::Hall, Purpose::Culture, 6},     {Venue::Hall, Purpose::Mall, 1},
    {Venue::School, Purpose::School, 1},    {Venue::Kindergarten, Purpose::Kindergarten, 1},
};

/// Hours of the day. A lunch at 0 is none; a day that closes at 0 is a day off.
struct Week {
    Hours hours;
    unsigned opens;
    unsigned closes;
    unsigned lunch;
    unsigned saturdayCloses;
    unsigned sundayCloses;
};

constexpr Week kWeeks[] = {
    {Hours::Office, 9, 18, 13, 0, 0},    {Hours::Office, 9, 18, 0, 0, 0},     {Hours::Office, 8, 17, 12, 0, 0},
    {Hours::Office, 10, 19, 0, 15, 0},   {Hours::Shop, 10, 20, 0, 20, 20},    {Hours::Shop, 9, 21, 0, 21, 21},
    {Hours::Shop, 10, 19, 14, 17, 0},    {Hours::Shop, 9, 20, 0, 18, 16},     {Hours::Evening, 11, 23, 0, 24, 23},
    {Hours::Evening, 12, 24, 0, 24, 24}, {Hours::Evening, 10, 22, 0, 22, 22}, {Hours::Always, 0, 24, 0, 24, 24},
    {Hours::Always, 8, 22, 0, 22, 22},   {Hours::Evening, 20, 2, 0, 2, 2},
};

std::wstring Interval(unsigned from, unsigned to) {
    const auto time = [](unsigned hour) { return (hour < 10 ? L"0" : L"") + std::to_wstring(hour) + L":00"; };
    return Concat({L"<working_hours from=\"", time(from), L"\" to=\"", time(to), L"\"/>"});
}

std::wstring ScheduleOf(const Week& week) {
    std::wstring xml = L"<schedule>";
    for (const std::wstring_view day : Words(L"Mon, Tue, Wed, Thu, Fri, Sat, Sun")) {
        const unsigned closes = day == L"Sat" ? week.saturdayCloses : day == L"Sun" ? week.sundayCloses : week.closes;
        if (closes == 0)
            continue;
        const std::wstring intervals = week.lunch == 0
                                           ? Interval(week.opens, closes)
                                           : Interval(week.opens, week.lunch) + Interval(week.lunch + 1, closes);
        xml += Concat({L"<day label=\"", day, L"\">", intervals, L"</day>"});
    }
    return xml + L"</schedule>";
}

class BranchMaker {
public:
    BranchMaker(City& city, const TradeList& trades, Random& random)
        : m_city(city), m_trades(trades), m_random(random) {
        for (const Building& building : city.buildings) {
            for (const Appeal& appeal : kAppeals) {
                if (appeal.purpose == building.purpose)
                    m_rooms[appeal.venue].insert(m_rooms[appeal.venue].end(), appeal.weight, building.addresses[0]);
            }
        }
        for (auto& [venue, rooms] : m_rooms)
            random.Shuffle(rooms);
        FindAwkwardAddresses();
    }

    void AddBranchesOf(Index index) {
        Organisation& firm = m_city.directory.organisations[index];
        const Trade& trade = *m_trades[firm.rubrics.front()];
        const std::wstring domain = m_random.Chance(0.35) ? Transliterated(firm.brand) + L".example" : L"";
        const Index schedule = ChooseSchedule(trade.hours);
        firm.firstBranch = m_city.directory.branches.size();
        for (std::uint32_t number = 0; number < firm.branchCount; ++number) {
            Branch branch;
            branch.organisation = index;
            branch.schedule = m_random.Chance(0.85) ? schedule : ChooseSchedule(trade.hours);
            Settle(branch, trade);
            AddPhones(branch, firm);
            AddAddresses(branch, domain);
            AddDetails(branch, firm, number);
            m_city.directory.branches.push_back(std::move(branch));
        }
    }

private:
    /// Even the smallest town has a branch on a corner, one off the map, one in the small town and one nowhere.
    void FindAwkwardAddresses() {
        const auto& addresses = m_city.addresses;
        const auto add = [&](auto&& isAwkward) {
            if (const auto found = std::ranges::find_if(addresses, isAwkward); found != addresses.end())
                m_awkward.push_back(found - addresses.begin());
        };
        add([](const Address& address) { return address.priority != 0; });
        add([](const Address& address) { return address.building == kNone; });
        add([&](const Address& address) { return m_city.streets[address.street].settlement != 0; });
        m_awkward.push_back(kNone);
    }

    Index ChooseSchedule(Hours hours) {
        if (m_random.Chance(0.05))
            return kNone;
        for (;;) {
            if (const Index week = m_random.Below(std::size(kWeeks)); kWeeks[week].hours == hours)
                return week;
        }
    }

    Index ChooseAddress(Venue venue) {
        if (!m_awkward.empty() && m_random.Chance(0.1)) {
            const Index address = m_awkward.back();
            m_awkward.pop_back();
            return address;
        }
        if (venue == Venue::Office && m_random.Chance(0.03))
            return kNone;
        if (m_rooms[venue].empty())
            venue = Venue::Shopfront;
        // In turn, so that no school is left empty while another holds three.
        return m_rooms[venue][m_nextRoom[venue]++ % m_rooms[venue].size()];
    }

    void Settle(Branch& branch, const Trade& trade) {
        branch.address = ChooseAddress(trade.venue);
        if (branch.address == kNone || m_city.addresses[branch.address].building == kNone)
            return;
        const Building& building = m_city.buildings[m_city.addresses[branch.address].building];
        const std::uint32_t floor = m_random.Between(1, building.floors);
        if (building.purpose == Purpose::Offices)
            branch.office = Concat({L"офис ", std::to_wstring(floor * 100 + m_random.Between(1, 24))});
        else if (building.purpose == Purpose::Mall)
            branch.office = Concat({building.name, L", ", std::to_wstring(floor), L" этаж"});
        else if (building.purpose == Purpose::Flats && m_random.Chance(0.4))
            branch.office = m_random.Pick(kEntrances);
    }

    Contact& AddPhone(Branch& branch, ContactType type, Index exchangeIndex) {
        const PhoneExchange& exchange = kPhoneExchanges[exchangeIndex];
        Contact& contact = branch.contacts.emplace_back();
        contact.type = type;
        contact.value = Concat({exchange.prefix, std::to_wstring(m_random.Between(exchange.lowest, exchange.highest))});
        contact.phoneLayout = exchangeIndex;
        return contact;
    }

    void AddPhones(Branch& branch, const Organisation& firm) {
        constexpr Index kTollFree = std::size(kPhoneExchanges) - 1;
        if (branch.address != kNone && m_random.Chance(0.04))
            return;
        const Index local = branch.address == kNone
                                ? 0
                                : ExchangeOf(m_city.streets[m_city.addresses[branch.address].street].settlement);
        AddPhone(branch, ContactType::Phone, local);
        if (m_random.Chance(0.25))
            AddPhone(branch, ContactType::Phone, local).comment = m_random.Pick(kPhoneComments);
        if (m_random.Chance(0.1))
            AddPhone(branch, ContactType::Fax, local);
        if (firm.branchCount > 5 && m_random.Chance(0.3))
            AddPhone(branch, ContactType::Phone, kTollFree).comment = L"звонок бесплатный";
        if (m_random.Chance(0.05)) {
            Contact& department = AddPhone(branch, ContactType::Phone, local);
            department.group = m_random.Pick(kContactGroups);
            department.detail = std::to_wstring(m_random.Between(101, 399));
            if (!std::exchange(m_hasTwoDepartments, true))
                AddSecondDepartment(branch);
        }
    }

    /// On the same line as the first.
    static void AddSecondDepartment(Branch& branch) {
        Contact second = branch.contacts.back();
        second.group = second.group == kContactGroups.front() ? kContactGroups.back() : kContactGroups.front();
        second.detail = L"400";
        branch.contacts.push_back(std::move(second));
    }

    /// They go before the department's phone, if there is one.
    void AddAddresses(Branch& branch, const std::wstring& domain) {
        const auto add = [&](ContactType type, double share, std::wstring value, std::wstring shown = {}) {
            const auto place = std::ranges::find_if(branch.contacts, [](const Contact& c) { return !c.group.empty(); });
            if (m_random.Chance(share))
                branch.contacts.insert(place, {type, std::move(value), std::move(shown), {}, {}});
        };
        if (domain.empty())
            return;
        add(ContactType::Web, 1, L"http://www." + domain, L"www." + domain);
        add(ContactType::Mail, 0.6, L"info@" + domain);
        add(ContactType::Icq, 0.08, std::to_wstring(m_random.Between(100'000'000, 699'999'999)));
        add(ContactType::Skype, 0.08, domain);
        add(ContactType::Jabber, 0.05, L"chat@" + domain);
    }

    void AddDetails(Branch& branch, const Organisation& firm, std::uint32_t number) {
        if (firm.branchCount > 3 && number == 0) {
            branch.title = L"Головной офис";
            branch.alwaysShown = true;
        }
        if (branch.schedule != kNone && m_random.Chance(0.05))
            branch.scheduleComment = m_random.Pick(kScheduleComments);
        for (Index payment = 0; payment < std::size(kPaymentTypes); ++payment) {
            if (m_random.Chance(kPaymentTypes[payment].share))
                branch.payments.push_back(payment);
        }
        if (m_random.Chance(0.2))
            branch.reviews = m_random.Between(1, 40);
        // Some shops of a chain also do what the others do not.
        const Index sideline = m_random.Below(m_trades.size());
        if (number > 0 && m_random.Chance(0.3) && m_trades[sideline]->venue == Venue::Shopfront &&
            m_trades[sideline]->flavour != Flavour::Numbered && std::ranges::count(firm.rubrics, sideline) == 0)
            branch.rubrics.push_back(sideline);
    }

    City& m_city;
    const TradeList& m_trades;
    Random& m_random;
    /// Addresses, each as often as it appeals.
    std::map<Venue, std::vector<Index>> m_rooms;
    std::map<Venue, std::size_t> m_nextRoom;
    bool m_hasTwoDepartments = false;
    std::vector<Index> m_awkward;
};

} // namespace

void AddBranches(City& city, const TradeList& trades, Random& random) {
    for (const Week& week : kWeeks)
        city.directory.schedules.push_back(ScheduleOf(week));
    BranchMaker maker(city, trades, random);
    for (Index firm = 0; firm < city.directory.organisations.size(); ++firm)
        maker.AddBranchesOf(firm);
}

void CrowdOneBuilding(City& city) {
    constexpr std::size_t kTenants = 100;
    const auto isOrdinary = [&](const Branch& branch) {
        if (branch.address == kNone || city.addresses[branch.address].building == kNone)
            return false;
        const Address& address = city.addresses[branch.address];
        return city.buildings[address.building].addresses.size() == 1 && city.streets[address.street].settlement == 0;
    };

    std::map<Index, std::set<Index>> tenantsAt;
    for (const Branch& branch : city.directory.branches | std::views::filter(isOrdinary))
        tenantsAt[branch.address].insert(branch.organisation);
    std::erase_if(tenantsAt, [](const auto& house) { return house.second.size() > kTenants; });
    auto& [address, tenants] = *std::ranges::max_element(tenantsAt, {}, [](const auto& h) { return h.second.size(); });

    for (Branch& branch : city.directory.branches) {
        const Organisation& firm = city.directory.organisations[branch.organisation];
        if (tenants.size() < kTenants && isOrdinary(branch) && firm.branchCount == 1 && firm.advertiser == kNone) {
            tenants.insert(branch.organisation);
            branch.address = address;
            branch.office = L"офис " + std::to_wstring(tenants.size());
        }
    }
}

} // namespace SampleCity
