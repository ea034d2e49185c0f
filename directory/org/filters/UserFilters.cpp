#include "directory/org/filters/UserFilters.h"

#include "core/text/StringResource.h"
#include "directory/org/FoundOrg.h"
#include "platform/sync/WallClock.h"
#include "strings/OrganisationText.h"

#include <algorithm>
#include <ctime>

namespace UserFilters {

struct FixedState {
    std::wstring_view code;
    UINT displayName;
    UINT appliedText;
};

namespace {

struct KindInfo {
    const wchar_t* code;
    UINT displayName;
};

/// In the order of Filter::Kind.
constexpr KindInfo kKinds[] = {{L"payment", OrganisationText::kPayment},
                               {L"work_time", OrganisationText::kHours},
                               {L"contacts", OrganisationText::kContacts},
                               {L"specoffers", OrganisationText::kDiscounts}};

constexpr FixedState kOpenNow{L"work_now", OrganisationText::kOpenNow, OrganisationText::kOpenNowCriterion};
constexpr FixedState kRoundTheClock{L"work_full_time", OrganisationText::kRoundTheClock,
                                    OrganisationText::kRoundTheClockCriterion};
constexpr FixedState kWebSite{L"www_exists", OrganisationText::kHasSite, OrganisationText::kHasSiteCriterion};
constexpr FixedState kDiscount{L"specoffers_exist", OrganisationText::kHasCoupon,
                               OrganisationText::kHasCouponCriterion};

using Interval = WorkTimeDay::WorkTimeInterval;

/// The end of the day stands for all later hours.
std::int64_t SecondOfDay(std::int64_t hour, std::int64_t minute) {
    return hour > 23 ? 24 * 60 * 60 : (hour * 60 + minute) * 60;
}

std::int64_t StartOf(const Interval& interval) {
    return SecondOfDay(interval.startHour, interval.startMinute);
}

std::int64_t EndOf(const Interval& interval) {
    return SecondOfDay(interval.endHour, interval.endMinute);
}

bool PassesMidnight(const Interval& interval) {
    return EndOf(interval) < StartOf(interval);
}

bool Contains(const std::optional<Interval>& today, std::int64_t second) {
    return today && second >= StartOf(*today) && (second <= EndOf(*today) || PassesMidnight(*today));
}

bool StillLasts(const std::optional<Interval>& yesterday, std::int64_t second) {
    return yesterday && PassesMidnight(*yesterday) && second <= EndOf(*yesterday);
}

} // namespace

bool IsOpenNow(const WorkTimeWeek& week) {
    constexpr std::size_t kDays = WorkTimeWeek::kDays;
    const std::time_t now = GetWallClockSeconds();
    std::tm local{};
    if (!localtime_r(&now, &local))
        return false;

    const std::size_t weekday = (local.tm_wday + kDays - 1) % kDays;
    const std::int64_t second = SecondOfDay(local.tm_hour, local.tm_min) + local.tm_sec;
    const WorkTimeDay& today = week.Day(weekday);
    const WorkTimeDay& yesterday = week.Day((weekday + kDays - 1) % kDays);
    return (Contains(today.work, second) && !Contains(today.workBreak, second)) || StillLasts(yesterday.work, second);
}

bool IsOpenRoundTheClock(const WorkTimeWeek& week) try {
    return week.IsRoundTheClock(WorkTimeWeek::Today());
} catch (const std::exception&) {
    return false;
}

std::wstring Filter::GetCode() const {
    return kKinds[static_cast<int>(m_kind)].code;
}

std::wstring Filter::GetDisplayName() const {
    return LoadStringResource(kKinds[static_cast<int>(m_kind)].displayName);
}

const FilterState* Filter::FindState(std::wstring_view code) const {
    const auto found = m_states.find(code);
    return found == m_states.end() ? nullptr : &found->second;
}

void Filter::SetChecked(std::wstring_view code, bool checked) {
    if (const auto found = m_states.find(code); found != m_states.end())
        found->second.Checked = checked;
}

bool Filter::AnyChecked() const {
    return std::ranges::any_of(m_states, [](const auto& entry) { return entry.second.Checked; });
}

bool Filter::IsChecked(std::wstring_view code) const {
    const FilterState* state = FindState(code);
    return state && state->Checked;
}

void Filter::Collect(const Branch& branch) {
    if (m_kind == Kind::Payment)
        CollectPayments(branch);
    else if (m_kind == Kind::WorkTime && branch.workTime)
        CollectWorkTime(*branch.workTime);
    else if (m_kind == Kind::Contacts && branch.hasWebSite)
        AddState(kWebSite);
    else if (m_kind == Kind::Discounts && branch.hasDiscount)
        AddState(kDiscount);
}

void Filter::CollectPayments(const Branch& branch) {
    for (const std::wstring& code : branch.paymentCodes) {
        if (FindState(code))
            continue;
        const std::wstring name = m_paymentNames(code);
        m_states.emplace(code, FilterState{code, name, name});
    }
}

void Filter::CollectWorkTime(const WorkTimeWeek& week) {
    if (!FindState(kOpenNow.code) && IsOpenNow(week))
        AddState(kOpenNow);
    if (!FindState(kRoundTheClock.code) && IsOpenRoundTheClock(week))
        AddState(kRoundTheClock);
}

void Filter::AddState(const FixedState& state) {
    if (FindState(state.code))
        return;
    const std::wstring code(state.code);
    m_states.emplace(code,
                     FilterState{code, LoadStringResource(state.displayName), LoadStringResource(state.appliedText)});
}

bool Filter::Matches(const Branch& branch, std::span<const Branch* const> related) const {
    if (!AnyChecked())
        return true;

    switch (m_kind) {
    case Kind::Payment:
        return std::ranges::any_of(branch.paymentCodes, [&](const std::wstring& code) { return IsChecked(code); });
    case Kind::WorkTime:
        return branch.workTime && ((IsChecked(kOpenNow.code) && IsOpenNow(*branch.workTime)) ||
                                   (IsChecked(kRoundTheClock.code) && IsOpenRoundTheClock(*branch.workTime)));
    case Kind::Contacts: return branch.hasWebSite || std::ranges::any_of(related, &Branch::hasWebSite);
    case Kind::Discounts: return branch.hasDiscount;
    }
    return false;
}

FilterList MakeDefaultFilterList(PaymentNames paymentNames) {
    using enum Filter::Kind;
    return {Filter(Payment, std::move(paymentNames)), Filter(WorkTime), Filter(Contacts), Filter(Discounts)};
}

Filter* FindFilter(FilterList& filters, std::wstring_view code) {
    const auto found = std::ranges::find(filters, code, &Filter::GetCode);
    return found == filters.end() ? nullptr : &*found;
}

bool HasAnyStates(const FilterList& filters) {
    return std::ranges::any_of(filters, [](const Filter& filter) { return !filter.GetStates().empty(); });
}

bool NoneChecked(const FilterList& filters) {
    return std::ranges::none_of(filters, &Filter::AnyChecked);
}

void UncheckAll(FilterList& filters) {
    for (Filter& filter : filters) {
        for (const auto& [code, state] : filter.GetStates())
            filter.SetChecked(code, false);
    }
}

bool AllPass(const FilterList& filters, const Branch& branch, std::span<const Branch* const> related) {
    return std::ranges::all_of(filters, [&](const Filter& filter) { return filter.Matches(branch, related); });
}

void CollectCard(FilterList& filters, const std::vector<Branch>& branches) {
    for (const Branch& branch : branches) {
        for (Filter& filter : filters)
            filter.Collect(branch);
    }
}

bool CheckCard(const FilterList& filters, const std::vector<Branch>& branches, FoundOrg& card) {
    const auto& listed = card.record.fils;
    std::vector<const Branch*> related;
    for (std::size_t i = 0; i < listed.size(); ++i) {
        if (listed[i].always_shown)
            related.push_back(&branches[i]);
    }

    bool hasHit = false;
    for (std::size_t i = 0; i < listed.size(); ++i) {
        card.passes[i] = AllPass(filters, branches[i], related);
        hasHit = hasHit || card.IsHit(i);
    }
    return hasHit;
}

} // namespace UserFilters
