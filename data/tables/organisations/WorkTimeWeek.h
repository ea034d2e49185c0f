#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <string_view>

struct WorkTimeDay {
    /// As stored, unchecked; 24:00 is the end of the day.
    struct WorkTimeInterval {
        int startHour = 0;
        int startMinute = 0;
        int endHour = 0;
        int endMinute = 0;

        auto operator<=>(const WorkTimeInterval&) const = default;
    };

    std::optional<WorkTimeInterval> work;      ///< None on a day off.
    std::optional<WorkTimeInterval> workBreak; ///< The first gap in it.
};

/// The working hours of a branch, from a schedule of VeskData::tbl_wrk_time (data/FORMAT.md).
/// Days count from 0, Monday. Errors are Tesvil::exception.
class WorkTimeWeek {
public:
    static constexpr std::size_t kDays = 7;

    /// Null for a text that is not well-formed XML; throws for a day or a time that it cannot read.
    static std::shared_ptr<WorkTimeWeek> Parse(std::wstring_view text);

    /// By the local clock.
    static std::size_t Today();

    /// Throws for an index that is no day.
    const WorkTimeDay& Day(std::size_t index) const;
    bool IsRoundTheClock(std::size_t index) const;
    bool IsAlwaysRoundTheClock() const;
    bool HasBreak() const;

private:
    std::array<WorkTimeDay, kDays> m_days;
};
