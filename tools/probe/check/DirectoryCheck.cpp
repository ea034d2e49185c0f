#include "tools/probe/check/DirectoryCheck.h"

#include "data/format/descriptions.h"
#include "data/tables/contacts/phone_text.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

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

/// Without a speed a road is closed.
void CheckSpeeds(CityTables& city, Findings& findings) {
    const Numbers &classes = city.Column("route_def_speed", "class"),
                  &vehicles = city.Column("route_def_speed", "tr_type");
    std::set<std::pair<std::uint32_t, std::uint32_t>> known;
    for (std::uint32_t row = 1; row < classes.size(); ++row)
        known.emplace(classes[row], At(vehicles, row));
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
        if (isKnown(row) && IsPhone(types[row]) && normalize_phone(phone).empty())
            faults.Add(row, "it is a phone, but `phone` has no number");
    });
    city.ForEachText("fil_contact", "eaddr", [&](std::uint32_t row, const std::wstring& address) {
        if (!isKnown(row) || IsPhone(types[row]))
            return;
        if (address.empty())
            faults.Add(row, "it is no phone, but `eaddr` has no address");
        else if (types[row] == 'w' && address.find(L'.') == address.npos)
            faults.Add(row, "it is a site, but `eaddr` has no address of one");
        else if (types[row] == 'm' && address.find(L'@') == address.npos)
            faults.Add(row, "it is a mail address, but `eaddr` has none");
    });
    faults.Report("fil_contact", findings);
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
    for (const auto check : {CheckOwedTables, CheckQuickTables, CheckDefaultCity, CheckMembers, CheckSpeeds,
                             CheckContacts, CheckBranchCounts, CheckAddressFlags, CheckStreetFlags})
        findings.Try("tables", [&] { check(city, findings); });
}

} // namespace Probe
