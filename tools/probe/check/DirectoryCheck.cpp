#include "tools/probe/check/DirectoryCheck.h"

#include "core/text/Conversion.h"
#include "data/format/descriptions.h"
#include "data/tables/contacts/phone_text.h"
#include "platform/programs/Shell.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/Leftovers.h"

#include <algorithm>
#include <map>
#include <set>

namespace Probe {
namespace {

using namespace VeskData;
using Numbers = CityTables::Numbers;

/// Branches need no rubrics of their own, but the table.
constexpr std::string_view kMayBeEmpty = "fil_rub";

/// The start-up dialog reads them before all else.
void CheckQuickTables(CityTables& city, Findings& findings) {
    if (city.Tables().parts().find("front_splash"))
        findings.Add("front_splash", "the table belongs into the quick data: here nobody sees it");
}

/// Whether the file has the table, or the older one that does for it.
bool HasTable(const CityTables& city, std::string_view table) {
    const part_directory& parts = city.Tables().parts();
    return parts.find(table) || (table == "fil_contact" && parts.find("fil_phone"));
}

void CheckOwedTables(CityTables& city, Findings& findings) {
    for (const table_description& table : table_descriptions()) {
        const bool isUsed = !table.owed_to.empty() && city.RowCount(table.owed_to) != 0;
        const std::string needed =
            std::string(table.owed_to) + " needs it, and without it " + std::string(table.without);
        if (isUsed && !HasTable(city, table.name))
            findings.Add(table.name, "the table is missing: " + needed);
        else if (isUsed && city.Tables().is_available(table.name) && city.RowCount(table.name) == 0 &&
                 table.name != kMayBeEmpty)
            findings.Add(table.name, "the table has no rows: " + needed);
        else if (!table.owed_to.empty() && !isUsed && city.RowCount(table.name) != 0)
            findings.Add(table.owed_to,
                         "the table is missing or empty, but " + std::string(table.name) + " belongs to it");
    }
}

/// Without it every address would begin with the city's name.
void CheckDefaultCity(CityTables& city, Findings& findings) {
    const Numbers& isDefault = city.Column("city", "default_city");
    if (city.RowCount("city") != 0 && city.RowCount("street") != 0 && At(isDefault, 1) == 0)
        findings.Add("city", "`default_city` must be true in row 1, or every address begins with that city's name");
    findings.TryRows("city", isDefault.size() - 1, [&](std::uint32_t row) {
        return row != 1 && isDefault[row] != 0
                   ? "`default_city` is true, but only row 1 is the city itself: addresses here need their settlement"
                   : std::string();
    });
}

struct Membership {
    std::string_view parents, children;
    std::string_view column; ///< of the children, with the parent's row
    std::uint32_t least = 1;
};

constexpr Membership kMemberships[] = {
    {"rub1", "rub2", "rub1"},
    {"org", "org_rub", "org"},
    {"ctr_station", "ctr_st_stop", "station"},
    {"ctr_route", "ctr_route_trip", "route"},
    {"ctr_route_trip", "ctr_rt_stop", "rt_trip", 2},
};

/// Tells the rows that too few rows of another table belong to.
void CheckMembers(CityTables& city, Findings& findings) {
    for (const auto& [parents, children, column, least] : kMemberships) {
        Numbers counts(city.RowCount(parents) + 1);
        for (const std::uint32_t parent : city.Column(children, column))
            if (parent < counts.size())
                ++counts[parent];
        RowFaults faults;
        for (std::uint32_t row = 1; row < counts.size() && city.RowCount(children) != 0; ++row)
            if (counts[row] < least)
                faults.Add(row, std::string(children) + " has " + std::to_string(counts[row]) +
                                    " rows for it, but it needs " + std::to_string(least));
        faults.Report(parents, findings);
    }
}

/// A firm with several branches is one organisation, and none is twice in one house.
void CheckRepeatedFirms(CityTables& city, Findings& findings) {
    std::vector<std::wstring> names(city.RowCount("org") + 1);
    city.ForEachText("org", "name", [&](std::uint32_t row, const std::wstring& name) {
        if (row < names.size())
            names[row] = name;
    });
    const Numbers& owners = city.Column("fil", "org");
    std::map<std::pair<std::wstring_view, std::uint32_t>, std::uint32_t> known;
    RowFaults faults;
    for (const auto& [branch, address] : city.Index("fil_to_addrelem")) {
        const std::uint32_t row = At(owners, branch);
        if (row == 0 || row >= names.size() || names[row].empty())
            continue;
        const std::uint32_t first = known.try_emplace({names[row], address}, row).first->second;
        if (first != row)
            faults.Add(row, "its `name` and its address are those of row " + std::to_string(first));
    }
    faults.Report("org", findings);
}

/// Speeds in km/h are round.
void CheckSpeedUnit(const Numbers& speeds, Findings& findings) {
    constexpr std::uint32_t kSlow = 20, kFastInMetres = 37, kRound = 5;
    const std::uint32_t highest = std::ranges::max(speeds);
    const auto round = std::ranges::count_if(speeds, [](std::uint32_t speed) { return speed % kRound == 0; }) - 1;
    if (highest != 0 && (highest < kSlow || (highest < kFastInMetres && round * 2 < std::ssize(speeds))))
        findings.Add("route_def_speed", "the highest `speed` is " + std::to_string(highest) + ", but it is in km/h");
}

/// Without a speed a road is closed.
void CheckSpeeds(CityTables& city, Findings& findings) {
    const Numbers &classes = city.Column("route_def_speed", "class"),
                  &vehicles = city.Column("route_def_speed", "tr_type");
    CheckSpeedUnit(city.Column("route_def_speed", "speed"), findings);
    const Numbers& times = city.Column("route_def_speed", "time");
    std::set<std::pair<std::uint32_t, std::uint32_t>> known, always;
    RowFaults unused;
    for (std::uint32_t row = 1; row < classes.size(); ++row) {
        const std::pair roadAndVehicle(classes[row], At(vehicles, row));
        known.insert(roadAndVehicle);
        if (always.contains(roadAndVehicle))
            unused.Add(row, "it never holds, since a row before it does so always: the one without `time` comes last");
        else if (At(times, row) == 0)
            always.insert(roadAndVehicle);
    }
    unused.Report("route_def_speed", findings);
    const Numbers& ofRoads = city.Column("route_edge", "class");
    for (const std::uint32_t roadClass : std::set(ofRoads.begin() + 1, ofRoads.end()))
        for (std::uint32_t vehicle = 1; vehicle <= city.RowCount("route_tr_type"); ++vehicle)
            if (!known.contains({roadClass, vehicle}) && !known.empty())
                return findings.Add("route_def_speed", "no row has the speed of `tr_type` " + std::to_string(vehicle) +
                                                           " on roads of `class` " + std::to_string(roadClass) +
                                                           ": they would be closed to it");
}

bool IsPhone(std::uint32_t type) {
    return type == 'p' || type == 'f';
}

std::string JudgePhone(const std::wstring& phone) {
    constexpr std::wstring_view kCharacters = L"0123456789 +()-.*#\u00A0\u2010\u2011\u2012\u2013";
    if (normalize_phone(phone).empty())
        return "it is a phone, but `phone` has no number";
    constexpr std::ptrdiff_t kRussianDigits = 11;
    const auto digits = std::ranges::count_if(phone, [](wchar_t unit) { return unit >= L'0' && unit <= L'9'; });
    if (phone.starts_with(L"+7") && digits != kRussianDigits)
        return "`phone` is \"" + WideToAnsi(phone) + "\", but after +7 come ten digits";
    if (phone.starts_with(L"7") && digits == kRussianDigits && std::ssize(phone) == digits)
        return "`phone` is \"" + WideToAnsi(phone) + "\", and shown like that: write \"+7 (383) 2223344\"";
    if (IsSpreadsheetNumber(phone))
        return "`phone` is \"" + WideToAnsi(phone) + "\": a spreadsheet made another number of it";
    if (phone.find_first_not_of(kCharacters) != phone.npos)
        return "`phone` has more than a number: \"" + WideToAnsi(phone) +
               "\". Another number needs its own row, an extension goes into `ph_ext`, and words into `comment`";
    return {};
}

std::string JudgeAddress(std::uint32_t type, const std::wstring& address) {
    const auto has = [&](wchar_t unit) { return address.find(unit) != address.npos; };
    if (address.empty())
        return "it is no phone, but `eaddr` has no address";
    if (type == 'w' && (!has(L'.') || (has(L'@') && !has(L'/')) || Platform::WebAddress(address).empty()))
        return "it is a site, but `eaddr` has no address of one";
    if (type == 'm' && (!has(L'@') || has(L'/') || has(L':')))
        return "it is a mail address, but `eaddr` has more or less: \"" + WideToAnsi(address) + '"';
    if ((type == 'm' || type == 'w') && (has(L' ') || has(L';')))
        return "`eaddr` has more than an address: another one needs its own row";
    if (MixesAlphabets(address))
        return "`eaddr` has Latin and Russian letters in one word: \"" + WideToAnsi(address) + '"';
    return {};
}

void CheckContacts(CityTables& city, Findings& findings) {
    constexpr std::string_view kTypes = "pfmwijs";
    const Numbers& types = city.Column("fil_contact", "type");
    const auto isKnown = [&](std::uint32_t row) {
        return row < types.size() && types[row] < 0x80 && kTypes.find(static_cast<char>(types[row])) != kTypes.npos;
    };
    findings.TryRows("fil_contact", types.size() - 1, [&](std::uint32_t row) {
        return isKnown(row) ? std::string()
                            : WithValue("type", types[row]) +
                                  ", but it must be the code of one of the letters p, f, m, w, i, j and s";
    });

    RowFaults faults;
    city.ForEachText("fil_contact", "phone", [&](std::uint32_t row, const std::wstring& phone) {
        if (isKnown(row) && IsPhone(types[row]))
            faults.Add(row, JudgePhone(phone));
    });
    city.ForEachText("fil_contact", "eaddr", [&](std::uint32_t row, const std::wstring& address) {
        if (isKnown(row) && !IsPhone(types[row]))
            faults.Add(row, JudgeAddress(types[row], address));
        else if (isKnown(row) && !address.empty())
            faults.Add(row, "`eaddr` isn't shown beside a phone: it needs a row of its own");
    });
    faults.Report("fil_contact", findings);
}

/// A card shows each row. Looks at the few rows before, as where a table is wrong one branch may have all.
void CheckRepeatedContacts(CityTables& city, Findings& findings) {
    const Numbers &branches = city.Column("fil_contact", "fil"), &types = city.Column("fil_contact", "type");
    std::vector<std::wstring> texts(branches.size());
    for (const std::string_view column : {"phone", "eaddr", "ph_ext", "grpname", "comment"})
        city.ForEachText("fil_contact", column, [&](std::uint32_t row, const std::wstring& text) {
            if (row < texts.size())
                texts[row] += text + L'\t';
        });
    findings.TryRows("fil_contact", branches.size() - 1, [&](std::uint32_t row) {
        constexpr std::uint32_t kMost = 30;
        for (std::uint32_t other = row - 1; other != 0 && other + kMost > row && branches[other] == branches[row];
             --other)
            if (At(types, other) == At(types, row) && texts[other] == texts[row])
                return "it is row " + std::to_string(other) + " again";
        return std::string();
    });
}

void CheckBranchCounts(CityTables& city, Findings& findings) {
    const Numbers &counts = city.Column("org", "real_fil_count"), &owners = city.Column("fil", "org"),
                  &areReal = city.Column("fil", "real_fil");
    Numbers found(city.RowCount("org") + 1);
    for (std::uint32_t row = 1; row < owners.size(); ++row)
        if (owners[row] < found.size())
            found[owners[row]] += areReal.size() == 1 || At(areReal, row) != 0;
    findings.TryRows("org", counts.size() - 1, [&](std::uint32_t row) {
        return counts[row] == At(found, row) ? std::string()
                                             : WithValue("real_fil_count", counts[row]) + ", but fil has " +
                                                   std::to_string(At(found, row)) + " with `real_fil`";
    });
}

/// The search by place passes over addresses and streets without their flag.
std::string JudgeUse(bool isUsed, bool isDir) {
    return isUsed && !isDir ? "`is_dir` is false, but fil_to_addrelem has a branch there: no search by place finds it"
                            : std::string();
}

void CheckAddressFlags(CityTables& city, Findings& findings) {
    const Numbers &houses = city.Column("address_elem", "map_oid"), &isDir = city.Column("address_elem", "is_dir"),
                  &isMap = city.Column("address_elem", "is_map");
    Numbers isUsed(houses.size());
    for (const auto& [branch, address] : city.Index("fil_to_addrelem"))
        if (address < isUsed.size())
            isUsed[address] = 1;
    findings.TryRows("address_elem", houses.size() - 1, [&](std::uint32_t row) {
        return houses[row] != 0 && At(isMap, row) == 0
                   ? "`is_map` is false, but `map_oid` names a house: nobody finds it by its address"
                   : JudgeUse(isUsed[row], At(isDir, row));
    });
}

/// Addresses join branches to the map.
void CheckPlacesOfBranches(CityTables& city, Findings& findings) {
    const Numbers& houses = city.Column("address_elem", "map_oid");
    if (houses.size() == 1)
        return;
    if (city.RowCount("fil") != 0 && city.Index("fil_to_addrelem").empty())
        findings.Add("fil_to_addrelem", "no branch has an address: make the index from where the branches are");
}

/// Where to go, a card must tell.
void CheckPlacesToGo(CityTables& city, Findings& findings) {
    const Numbers& areReal = city.Column("fil", "real_fil");
    std::vector<bool> hasAddress(areReal.size());
    for (const auto& [branch, address] : city.Index("fil_to_addrelem"))
        if (branch < hasAddress.size())
            hasAddress[branch] = true;
    findings.TryRows("fil", city.Index("fil_to_addrelem").empty() ? 0 : areReal.size() - 1, [&](std::uint32_t row) {
        return areReal[row] == 0 || hasAddress[row] ? std::string()
                                                    : "`real_fil` is true, but fil_to_addrelem has no address of it";
    });
}

void CheckStreetFlags(CityTables& city, Findings& findings) {
    const Numbers &streetOf = city.Column("address_elem", "street"), &isDir = city.Column("street", "is_dir"),
                  &isMap = city.Column("street", "is_map");
    Numbers isUsed(isMap.size()), isDrawn(isMap.size());
    for (const auto& [branch, address] : city.Index("fil_to_addrelem"))
        if (At(streetOf, address) < isUsed.size())
            isUsed[At(streetOf, address)] = 1;
    for (const auto& [street, line] : city.Index("street_to_map"))
        if (street < isDrawn.size())
            isDrawn[street] = 1;
    findings.TryRows("street", isMap.size() - 1, [&](std::uint32_t row) -> std::string {
        if (isDrawn[row] != isMap[row])
            return isDrawn[row] ? "`is_map` is false, but street_to_map has its lines"
                                : "`is_map` is true, but street_to_map has no lines of it";
        return JudgeUse(isUsed[row], At(isDir, row));
    });
}

} // namespace

void CheckDirectory(CityTables& city, Findings& findings) {
    for (const auto check : {CheckOwedTables, CheckQuickTables, CheckDefaultCity, CheckMembers, CheckRepeatedFirms,
                             CheckSpeeds, CheckContacts, CheckRepeatedContacts, CheckBranchCounts, CheckAddressFlags,
                             CheckStreetFlags, CheckPlacesOfBranches, CheckPlacesToGo})
        findings.Try("tables", [&] { check(city, findings); });
}

} // namespace Probe
