#pragma once

#include <cstdint>
#include <memory>
#include <optional>

class BaseViewThreadContext;

// What the program counts for each issue of a city, on the view's thread. Organisations and rubrics are given by their
// rows. Nothing here throws, and a city without a statistics code is not counted.

namespace ExtStat {

class StatTable;
enum class FormatType;

/// The format's table for the view's city and issue. Null when nothing is counted, and after a failure, which is
/// logged.
std::shared_ptr<StatTable> GetCityTable(BaseViewThreadContext& context, FormatType format);

enum class OrgAction { Shown, Opened };

/// A click on an advertiser's picture; the kind tells where that stood.
void AddExclusiveRecord(BaseViewThreadContext& context, std::uint32_t organisation, int kind);

/// The search kind is 1 when criteria besides the rubric took part.
void AddOrgViewRecord(BaseViewThreadContext& context, OrgAction action, std::uint32_t organisation,
                      std::optional<std::uint32_t> rubric, std::uint32_t searchKind);

/// False for a preview that was not printed.
void AddPrintRecord(BaseViewThreadContext& context, bool printed);

/// The search kind is 1 for a click on the start page.
void AddRubricRecord(BaseViewThreadContext& context, std::uint32_t searchKind, std::uint32_t rubric);

/// The search kind is 1 for a search by rubric.
void AddSearchRecord(BaseViewThreadContext& context, int searchKind, std::optional<std::uint32_t> rubric);

/// The counts of one page of routes. It may outlive the view.
struct RouteSearchStat {
    explicit RouteSearchStat(BaseViewThreadContext& context);

    /// Null when nothing is counted.
    std::shared_ptr<StatTable> table;
};

enum class RouteKind { Car, PublicTransport };

void AddSearchRouteRecord(const RouteSearchStat& page, RouteKind kind);

} // namespace ExtStat
