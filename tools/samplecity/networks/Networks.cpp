#include "tools/samplecity/networks/Networks.h"

#include "tools/samplecity/geometry/Grid.h"
#include "tools/samplecity/layout/Demolition.h"
#include "tools/samplecity/words/DirectoryWords.h"
#include "tools/samplecity/words/FirmWords.h"
#include "tools/samplecity/words/PlaceWords.h"

#include <set>

namespace SampleCity {
namespace {

enum Role { Known, Guest, Doomed, Distant, Exact, Homeless };

inline const WordList kNetworkEndings = Words(L"Нет, Линк, Связь, Телеком");
inline const WordList kNetworkComments =
    Words(L"Подключение за один день., Внутри сети скорость не ограничена., Поддержка работает круглосуточно.");

/// The houses of a block, by their main addresses.
struct Neighbourhood {
    Vec place;
    std::vector<Index> addresses;
};

std::vector<Neighbourhood> FindNeighbourhoods(const City& city) {
    Grid<Index> grid(200);
    std::vector<Path> outlines;
    for (const Area& area : city.areas) {
        if (area.cover < Cover::Centre || area.cover > Cover::Industry)
            continue;
        const auto [west, east] = std::ranges::minmax(area.shape.outer, {}, &Point::x);
        const auto [north, south] = std::ranges::minmax(area.shape.outer, {}, &Point::y);
        grid.Add(outlines.size(), ToVec({west.x, north.y}), ToVec({east.x, south.y}));
        outlines.push_back(ToPath(area.shape.outer));
    }

    std::vector<Neighbourhood> blocks(outlines.size());
    for (const Building& building : city.buildings) {
        const Vec place = ToVec(building.centre);
        Index home = kNone;
        grid.Visit(place, 0, [&](Index block) {
            if (home == kNone && !building.addresses.empty() && Contains(outlines[block], place))
                home = block;
        });
        if (home != kNone) {
            blocks[home].place = place;
            blocks[home].addresses.push_back(building.addresses.front());
        }
    }
    std::erase_if(blocks, [](const Neighbourhood& block) { return block.addresses.empty(); });
    return blocks;
}

class NetworkMaker {
public:
    NetworkMaker(const City& city, Random& random)
        : m_city(city), m_random(random), m_neighbourhoods(FindNeighbourhoods(city)) {}

    std::vector<Network> Make(std::uint32_t count, std::uint32_t connections) {
        std::vector<Network> networks;
        for (std::uint32_t i = 0; i <= count; ++i) {
            // From a fifth of the mean to nine fifths of it.
            const double share = 0.2 + 1.6 * (i % count) / (count - 1);
            m_coverage.push_back(Cover(i == Distant, static_cast<std::size_t>(share * connections / count)));
            if (i == Exact)
                AddLikeNumbers(m_coverage.back());
            networks.push_back(Introduce());
        }
        networks[Known].firm = FindFirm();
        networks[Exact].name = L"Сеть \"Дом & двор\" <Юг>";

        for (std::uint32_t i = 0; i < networks.size(); ++i) {
            for (const Index address : m_coverage[i])
                networks[i].houses.push_back(NameOf(address));
            AddOffices(networks[i], i);
        }
        networks[Exact].houses.push_back({networks[Exact].houses.front().street, L"999"});
        networks[Guest].offices = {OfficeAt(FindHouseOfOneOther(Guest), networks[Guest])};
        return networks;
    }

private:
    bool IsInSmallTown(const Neighbourhood& block) const {
        return m_city.streets[m_city.addresses[block.addresses.front()].street].settlement != 0;
    }

    /// The blocks nearest to one, until there are that many houses.
    std::vector<Index> Cover(bool inSmallTown, std::size_t houses) {
        const Neighbourhood* middle = &m_random.Pick(m_neighbourhoods);
        while (IsInSmallTown(*middle) != inSmallTown)
            middle = &m_random.Pick(m_neighbourhoods);
        std::vector<const Neighbourhood*> blocks;
        for (const Neighbourhood& block : m_neighbourhoods)
            blocks.push_back(&block);
        std::ranges::stable_sort(blocks, {}, [&](const Neighbourhood* b) { return Distance(b->place, middle->place); });

        std::vector<Index> covered;
        for (const Neighbourhood* block : blocks) {
            if (covered.size() >= houses)
                break;
            covered.insert(covered.end(), block->addresses.begin(), block->addresses.end());
        }
        return covered;
    }

    /// The addresses "1", "1а" and "10" of one street, if there is one that has them all.
    void AddLikeNumbers(std::vector<Index>& covered) const {
        std::map<Index, std::vector<Index>> found;
        for (Index address = 0; address < m_city.addresses.size(); ++address) {
            const auto& [street, number, building, priority] = m_city.addresses[address];
            if (building != kNone && (number == L"1" || number == L"1а" || number == L"10"))
                found[street].push_back(address);
        }
        const auto whole = std::ranges::find_if(found, [](const auto& street) { return street.second.size() == 3; });
        if (whole == found.end())
            return;
        for (const Index address : whole->second) {
            if (std::ranges::find(covered, address) == covered.end())
                covered.push_back(address);
        }
    }

    HouseName NameOf(Index address) const {
        return {m_city.addresses[address].street, m_city.addresses[address].number};
    }

    std::wstring PhoneNumber(Index settlement) {
        const PhoneExchange& numbers = kPhoneExchanges[ExchangeOf(settlement)];
        return Concat({numbers.prefix, std::to_wstring(m_random.Between(numbers.lowest, numbers.highest))});
    }

    Network Introduce() {
        Network network;
        network.name = m_names.Unique([&](unsigned) {
            return Concat({m_random.Pick(kCoinedHeads), m_random.Pick(kCoinedMiddles), m_random.Pick(kCoinedTails),
                           L"-", m_random.Pick(kNetworkEndings)});
        });
        network.description = L"Локальная сеть и доступ в интернет.\r\nЗаявки принимает любой офис.";
        if (m_random.Chance(0.5))
            network.comments = m_random.Pick(kNetworkComments);
        network.contactPerson = m_random.Pick(kSurnames);
        network.contactPhone = PhoneNumber(0);
        return network;
    }

    /// An advertiser, because those never close; one that sells technology, if there is one.
    std::wstring FindFirm() const {
        const Directory& directory = m_city.directory;
        const auto isTechnical = [&](const Advertiser& advertiser) {
            const Rubric& rubric = directory.rubrics[directory.organisations[advertiser.organisation].rubrics.front()];
            return directory.sections[directory.groups[rubric.parent].parent].name == L"Компьютеры и связь";
        };
        const auto found = std::ranges::find_if(directory.advertisers, isTechnical);
        const Advertiser& advertiser = found == directory.advertisers.end() ? directory.advertisers.front() : *found;
        return directory.organisations[advertiser.organisation].name;
    }

    NetworkOffice OfficeAt(Index address, const Network& network) {
        m_officeBuildings.insert(m_city.addresses[address].building);
        const Index settlement = m_city.streets[m_city.addresses[address].street].settlement;
        const std::wstring domain = Transliterated(network.name) + L".example";
        return {NameOf(address), PhoneNumber(settlement), PhoneNumber(settlement), L"www." + domain, L"info@" + domain};
    }

    void AddOffices(Network& network, std::uint32_t index) {
        if (index == Guest || index == Homeless)
            return;
        Index address = m_random.Pick(m_coverage[index]);
        if (index == Distant)
            address = m_coverage[index].front();
        if (index == Doomed)
            address = m_city.buildings[FindQuietHouse(m_city)].addresses.front();
        network.offices.push_back(OfficeAt(address, network));
        if (index == Known)
            network.offices.push_back(OfficeAt(address, network));
        else if (m_random.Chance(0.5))
            network.offices.push_back(OfficeAt(m_random.Pick(m_coverage[index]), network));
    }

    Index FindHouseOfOneOther(Index guest) const {
        std::map<Index, std::vector<Index>> networksAt;
        for (Index network = 0; network < m_coverage.size(); ++network) {
            for (const Index address : m_coverage[network])
                networksAt[m_city.addresses[address].building].push_back(network);
        }
        for (const auto& [building, networks] : networksAt) {
            if (networks.size() == 1 && networks.front() != guest && networks.front() + 1 < m_coverage.size() &&
                !m_officeBuildings.contains(building))
                return m_city.buildings[building].addresses.front();
        }
        return m_coverage[guest].front();
    }

    const City& m_city;
    Random& m_random;
    std::vector<Neighbourhood> m_neighbourhoods;
    NameBook m_names;
    /// The addresses that each network covers.
    std::vector<std::vector<Index>> m_coverage;
    std::set<Index> m_officeBuildings;
};

} // namespace

std::vector<Network> MakeNetworks(const City& city, const Profile& profile, Random& random) {
    return NetworkMaker(city, random).Make(profile.networks, profile.connections);
}

} // namespace SampleCity
