#pragma once

#include "platform/printing/cups/Spooler.h"

#include <optional>
#include <span>

#include <cups/cups.h>

namespace Platform {

/// What the library knows of a paper. Its own answers are lost at the next question.
struct KnownPaper {
    std::string keyword; ///< As in "iso_a4_210x297mm"; of one that is not standard it begins with "custom_".
    std::string name;    ///< As in "A4"; may be empty.
    int width;           ///< In hundredths of a millimetre, like the length.
    int length;

    bool IsStandard() const { return !keyword.starts_with("custom_"); }
};

/// By any of the names that printers and users have for it.
std::optional<KnownPaper> FindPaperNamed(const std::string& name);

/// Takes the papers' names and sizes from the table of standard media, for printers round theirs and name none; a job
/// still names them as the printer does. Of a paper that is reported twice, as with and without borders, the widest
/// edges hold. A printer that reports no paper, as a raw queue does, has A4. That is also the default, if it is there,
/// in place of one that is not.
Spooler::Description DescribeMedia(const std::wstring& printer, std::span<const cups_size_t> sizes,
                                   const std::optional<KnownPaper>& preferred);

} // namespace Platform
