#pragma once

#include "data/tables/organisations/WorkTimeWeek.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct FoundOrg;

/// The check boxes that narrow a list of organisations. Each filter learns its choices from the branches found.
namespace UserFilters {

/// What the filters ask about one branch.
struct Branch {
    std::vector<std::wstring> paymentCodes;
    /// Null when the branch has no schedule, or none that can be read.
    std::shared_ptr<const WorkTimeWeek> workTime;
    bool hasWebSite = false;
    /// Its own, or its organisation's.
    bool hasDiscount = false;
};

/// One check box. The texts are plain.
struct FilterState {
    std::wstring Code;
    std::wstring DisplayName;
    std::wstring AppliedText;
    bool Checked = false;
};

/// A state whose texts are the program's own.
struct FixedState;

/// The name of a payment type by its code.
using PaymentNames = std::function<std::wstring(const std::wstring& code)>;

class Filter {
public:
    enum class Kind { Payment, WorkTime, Contacts, Discounts };
    using States = std::map<std::wstring, FilterState, std::less<>>;

    /// Only the filter of payments needs their names.
    explicit Filter(Kind kind, PaymentNames paymentNames = {})
        : m_kind(kind), m_paymentNames(std::move(paymentNames)) {}

    std::wstring GetCode() const;
    std::wstring GetDisplayName() const;

    const States& GetStates() const { return m_states; }
    /// Null when there is none.
    const FilterState* FindState(std::wstring_view code) const;
    /// Ignores a code that it does not have.
    void SetChecked(std::wstring_view code, bool checked);
    bool AnyChecked() const;

    /// Adds the states whose features the branch has.
    void Collect(const Branch& branch);
    /// Whether no state is checked, or the branch has the feature of one that is. The web site of a related branch
    /// serves as its own.
    bool Matches(const Branch& branch, std::span<const Branch* const> related) const;

private:
    bool IsChecked(std::wstring_view code) const;
    void CollectPayments(const Branch& branch);
    void CollectWorkTime(const WorkTimeWeek& week);
    void AddState(const FixedState& state);

    Kind m_kind;
    PaymentNames m_paymentNames;
    States m_states;
};

/// In the order in which they are shown.
using FilterList = std::vector<Filter>;

FilterList MakeDefaultFilterList(PaymentNames paymentNames);
/// Null when there is none.
Filter* FindFilter(FilterList& filters, std::wstring_view code);
bool HasAnyStates(const FilterList& filters);
bool NoneChecked(const FilterList& filters);
void UncheckAll(FilterList& filters);
bool AllPass(const FilterList& filters, const Branch& branch, std::span<const Branch* const> related);

// `branches` has one for each branch of the card's record.

void CollectCard(FilterList& filters, const std::vector<Branch>& branches);
/// Stores in the card which of its branches pass, and tells whether one that the search has found does. Those that are
/// always shown are related to all others; the card goes on listing them, but they do not keep it in the list.
bool CheckCard(const FilterList& filters, const std::vector<Branch>& branches, FoundOrg& card);

// By the local clock.

/// Both ends of an interval belong to it. One that passes midnight goes on into the next day.
bool IsOpenNow(const WorkTimeWeek& week);
bool IsOpenRoundTheClock(const WorkTimeWeek& week);

} // namespace UserFilters
