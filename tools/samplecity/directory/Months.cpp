#include "tools/samplecity/directory/Months.h"

#include "tools/samplecity/Random.h"
#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/FirmWords.h"
#include "tools/samplecity/words/Grammar.h"

#include <set>

namespace SampleCity {
namespace {

constexpr std::size_t kFirmsPerChange = 100;
constexpr std::size_t kFirmsPerClosing = 500;
constexpr std::wstring_view kNewcomerRubric = L"Цветы";

/// Until `Finish`, new firms and branches stand at the ends of their lists, and closed ones keep their places.
class Calendar {
public:
    Calendar(Directory& directory, std::uint32_t seed) : m_directory(directory), m_random(seed) {
        for (Index index = 0; index < directory.organisations.size(); ++index) {
            Organisation& firm = directory.organisations[index];
            firm.serial = RowOf(index);
            m_lastId = std::max(m_lastId, firm.id);
            m_names.insert(firm.name);
            if (IsSmall(firm))
                m_smallFirms.push_back(index);
        }
        for (Index index = 0; index < directory.branches.size(); ++index)
            directory.branches[index].serial = RowOf(index);
    }

    void PassMonth() {
        const std::size_t firmCount = m_directory.organisations.size() - m_closed.size();
        const std::size_t turnover = firmCount / kFirmsPerClosing + 2;
        m_random.Shuffle(m_smallFirms);

        for (std::size_t i = 0; i < firmCount / kFirmsPerChange; ++i)
            ChangePhone(BranchOf(m_smallFirms.at(turnover + i)));

        // Each new firm takes the rooms and the trade of one that closes.
        for (std::size_t i = 0; i < turnover; ++i) {
            m_closed.insert(m_smallFirms[i]);
            m_smallFirms[i] = OpenInPlaceOf(m_smallFirms[i]);
        }
        std::erase_if(m_smallFirms, [&](Index firm) { return m_directory.organisations[firm].name == kNewcomerName; });
    }

    void Finish() {
        std::vector<Organisation>& firms = m_directory.organisations;
        std::set<std::uint32_t> closedIds;
        for (const Index firm : m_closed)
            closedIds.insert(firms[firm].id);

        const std::vector<Index> movedFirms = SortTracked(firms, [&](const Organisation& a, const Organisation& b) {
            const bool isAClosed = closedIds.contains(a.id), isBClosed = closedIds.contains(b.id);
            return isAClosed != isBClosed ? isBClosed : NameBefore(a.name, b.name);
        });
        firms.resize(firms.size() - m_closed.size());

        for (Branch& branch : m_directory.branches)
            branch.organisation = movedFirms[branch.organisation];
        const std::vector<Index> movedBranches = SortTracked(
            m_directory.branches, [](const Branch& a, const Branch& b) { return a.organisation < b.organisation; });
        std::erase_if(m_directory.branches, [&](const Branch& branch) { return branch.organisation >= firms.size(); });

        Relink(movedFirms, movedBranches);
    }

private:
    static auto FindPhone(Branch& branch) {
        return std::ranges::find(branch.contacts, ContactType::Phone, &Contact::type);
    }

    Branch& BranchOf(Index firm) { return m_directory.branches[m_directory.organisations[firm].firstBranch]; }

    /// Nothing else refers to such a firm, and its name is "brand, trade".
    bool IsSmall(const Organisation& firm) const {
        if (firm.advertiser != kNone || firm.branchCount != 1 || firm.name == firm.brand)
            return false;
        Branch& branch = m_directory.branches[firm.firstBranch];
        return branch.address != kNone && FindPhone(branch) != branch.contacts.end();
    }

    void ChangePhone(Branch& branch) {
        std::wstring& number = FindPhone(branch)->value;
        for (auto digit = number.end() - 2; digit != number.end(); ++digit)
            *digit = L'0' + (*digit - L'0' + m_random.Between(1, 9)) % 10;
    }

    void Rename(Organisation& firm) {
        if (m_names.emplace(kNewcomerName).second) {
            firm.name = kNewcomerName;
            firm.brand = firm.name.substr(0, firm.name.find(L','));
            const auto rubric = std::ranges::find(m_directory.rubrics, kNewcomerRubric, &Rubric::name);
            firm.rubrics = {static_cast<Index>(rubric - m_directory.rubrics.begin())};
            return;
        }

        const std::wstring trade = firm.name.substr(firm.brand.size());
        do {
            firm.brand =
                Concat({m_random.Pick(kCoinedHeads), m_random.Pick(kCoinedMiddles), m_random.Pick(kCoinedTails)});
            firm.name = firm.brand + trade;
        } while (!m_names.insert(firm.name).second);
    }

    Index OpenInPlaceOf(Index former) {
        const Index index = m_directory.organisations.size();
        Organisation firm = m_directory.organisations[former];
        firm.id = ++m_lastId;
        firm.serial = RowOf(index);
        firm.aliases.clear();
        firm.firstBranch = m_directory.branches.size();
        Rename(firm);

        Branch& rooms = BranchOf(former);
        Branch branch{.organisation = index,
                      .address = rooms.address,
                      .office = rooms.office,
                      .contacts = {*FindPhone(rooms)},
                      .schedule = rooms.schedule,
                      .serial = RowOf(firm.firstBranch)};
        ChangePhone(branch);

        m_directory.organisations.push_back(std::move(firm));
        m_directory.branches.push_back(std::move(branch));
        return index;
    }

    void Relink(const std::vector<Index>& movedFirms, const std::vector<Index>& movedBranches) {
        Index nextBranch = 0;
        for (Organisation& firm : m_directory.organisations)
            firm.firstBranch = std::exchange(nextBranch, nextBranch + firm.branchCount);

        for (Advertiser& advertiser : m_directory.advertisers)
            advertiser.organisation = movedFirms[advertiser.organisation];
        for (Discount& discount : m_directory.discounts) {
            discount.organisation = movedFirms[discount.organisation];
            if (discount.branch != kNone)
                discount.branch = movedBranches[discount.branch];
        }
        for (Logo& logo : m_directory.logos)
            logo.branch = movedBranches[logo.branch];
    }

    Directory& m_directory;
    Random m_random;
    std::vector<Index> m_smallFirms;
    std::set<Index> m_closed;
    std::set<std::wstring> m_names;
    std::uint32_t m_lastId = 0;
};

} // namespace

void PassMonths(Directory& directory, std::uint32_t months, std::uint32_t seed) {
    if (months == 0)
        return;

    Calendar calendar(directory, seed);
    while (months-- > 0)
        calendar.PassMonth();
    calendar.Finish();
}

} // namespace SampleCity
