#pragma once

#include "data/format/constants.h"

#include <cstdint>
#include <string>
#include <vector>

namespace VeskData {

/// The bit of `arch` that the program demands of a file.
inline constexpr std::uint16_t kArchSupported = 2;

/// The header of a city data file; each field is named after its key. Dates are whole OLE day numbers.
struct data_file_header {
    double bd = 0;  ///< Issue date.
    double bvd = 0; ///< A file without it reads as `bd`; the writer leaves out a 0.
    double mpd = 0;
    std::uint32_t uad = 0;
    std::wstring name; ///< The city.
    std::uint16_t arch = kArchSupported;
    byte_string ic16;
    byte_string ic32;
    std::wstring cpt;
    std::wstring fbn;
    std::vector<std::uint32_t> cset;
    std::wstring minfo; ///< Imprint.
    std::wstring lang;
    std::wstring stat; ///< For usage statistics.

    bool operator==(const data_file_header&) const = default;
};

/// Calls `visit(key, field, required)` for every key of the header.
template <class Header, class Visitor>
void visit_header_keys(Header& header, Visitor visit) {
    visit("bd", header.bd, true);
    visit("bvd", header.bvd, false);
    visit("mpd", header.mpd, true);
    visit("uad", header.uad, false);
    visit("name", header.name, true);
    visit("arch", header.arch, true);
    visit("ic16", header.ic16, false);
    visit("ic32", header.ic32, false);
    visit("cpt", header.cpt, false);
    visit("fbn", header.fbn, false);
    visit("cset", header.cset, false);
    visit("minfo", header.minfo, false);
    visit("lang", header.lang, false);
    visit("stat", header.stat, false);
}

} // namespace VeskData
