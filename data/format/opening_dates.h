#pragma once

/// What the dates of a city's header must be for the program to open its file, as OLE day numbers.
namespace VeskData {

inline constexpr double kProgramIssueDate = 40876; ///< 2011-11-29: the latest `mpd`.
inline constexpr double kMinBaseDate = 38687;      ///< 2005-12-01: the earliest `bd`.
inline constexpr double kMinVersionDate = 40878;   ///< 2011-12-01: the earliest `bvd`.

enum class date_fault { none, file_too_old, program_too_old };

/// The arguments are named after their keys. What is refused here, `CheckOpening` explains to the city's publisher.
constexpr date_fault find_date_fault(double bd, double bvd, double mpd) {
    if (bd < kMinBaseDate || bvd < kMinVersionDate)
        return date_fault::file_too_old;
    return mpd > kProgramIssueDate ? date_fault::program_too_old : date_fault::none;
}

} // namespace VeskData
