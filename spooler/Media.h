#pragma once

#include "platform/printing/cups/Spooler.h"

#include <span>

#include <cups/cups.h>

namespace Platform {

/// Takes the papers' names and sizes from the table of standard media, for printers round theirs and name none; a job
/// still names them as the printer does. Of a paper that is reported twice, as with and without borders, the widest
/// edges hold. A printer that reports no paper, as a raw queue does, has A4. That is also the default, if it is there,
/// in place of one that is not.
Spooler::Description DescribeMedia(const std::wstring& printer, std::span<const cups_size_t> sizes,
                                   std::string_view defaultKeyword);

} // namespace Platform
