#include "directory/org/filters/FilterManager.h"

#include "directory/org/FoundOrg.h"
#include "directory/org/cards/PaymentType.h"
#include "directory/org/cells/CellCtl.h"
#include "directory/org/filters/BranchReader.h"

using FilterManager = DirectoryOrg::FilterManager;

FilterManager::FilterManager(DirectoryOrg& directory, const OrgSearchResult& result)
    : m_directory(directory), m_result(result), m_cards(result.organisations.size()) {}

FilterManager::~FilterManager() = default;

void FilterManager::AddCard(CellCtl& card) {
    m_cards[card.GetPosition()] = &card;
}

void FilterManager::RemoveCard(const CellCtl& card) {
    m_cards[card.GetPosition()] = nullptr;
}

UserFilters::BranchReader& FilterManager::GetReader() {
    City& city = m_directory.GetCity();
    if (!m_reader)
        m_reader = std::make_unique<UserFilters::BranchReader>(city);
    return *m_reader;
}

UserFilters::FilterList& FilterManager::GetWorking() {
    if (!m_working.empty())
        return m_working;

    const auto payments = m_directory.GetPaymentType().GetDataManager();
    auto filters = UserFilters::MakeDefaultFilterList([payments](auto& code) { return payments->GetName(code); });
    for (const auto& card : m_result.organisations)
        UserFilters::CollectCard(filters, GetReader().Read(*card));
    return m_working = std::move(filters);
}

void FilterManager::LookAtClock() {
    UserFilters::CollectCard(GetWorking(), GetReader().ListSchedules());
}

std::size_t FilterManager::GetVisibleCount() const {
    return std::ranges::count_if(m_result.organisations, [](const auto& card) { return card->visible; });
}

bool FilterManager::CheckCard(FoundOrg& card) {
    if (!NoneChecked())
        return UserFilters::CheckCard(m_working, GetReader().Read(card), card);

    // Also a firm without branches comes back.
    std::ranges::fill(card.passes, true);
    return true;
}

void FilterManager::Apply(bool clear) {
    if (clear)
        UserFilters::UncheckAll(m_working);
    m_applied = m_working;

    for (CellCtl* card : m_cards) {
        if (card)
            card->Reevaluate();
    }
    m_directory.OnFiltersApplied(m_result);
}
