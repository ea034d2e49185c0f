#pragma once

#include "api/util/DelayedAction.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string_view>

class TimedDelayActionContainer;
struct TimedDelayActionInfo;

/// The links with which the branches of one card change themselves: they fold their hours, and copy a contact.
class BranchControls final : private DelayedAction {
public:
    /// `update` has the card made anew.
    explicit BranchControls(std::function<void()> update) : m_update(std::move(update)) {}
    BranchControls(const BranchControls&) = delete;
    BranchControls& operator=(const BranchControls&) = delete;
    ~BranchControls() { ReleaseCopyButton(); }

    bool ShowsWeek(std::uint32_t branch) const { return m_unfolded.contains(branch); }
    void ToggleWeek(std::uint32_t branch);

    /// False for any other link.
    bool HandleLink(TimedDelayActionContainer& actions, std::wstring_view link);

private:
    void CopyContact(TimedDelayActionContainer& actions, std::wstring_view contact);
    void ReleaseCopyButton();
    void Run(int) override;

    std::function<void()> m_update;
    std::set<std::uint32_t> m_unfolded;
    /// While a copy button of this card looks pressed.
    std::shared_ptr<TimedDelayActionInfo> m_release;
};
