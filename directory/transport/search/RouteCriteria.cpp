#include "directory/transport/search/RouteCriteria.h"

#include "api/util/values/CriteriaSet.h"
#include "api/util/values/SearchKeywords.h"

using namespace VeskCore;

namespace {

constexpr int kMostMiddleStops = 26 * 26;

} // namespace

RouteCriteria::RouteCriteria(const ComPtr<ICriteriaSet>& criteria)
    : m_helper(VeskUtil::CreateDirectoryCriteriaHelper(criteria)) {}

bool RouteCriteria::Has(std::wstring_view name) const {
    return Ask(m_helper, &IDirectoryCriteriaHelper::get_Exists, name);
}

bool RouteCriteria::IsAllUsed() const {
    return Ask(m_helper, &IDirectoryCriteriaHelper::get_UsedAll);
}

Variant RouteCriteria::Read(std::wstring_view name) const {
    return Ask(m_helper, &IDirectoryCriteriaHelper::get_Criterion, name);
}

std::wstring RouteCriteria::ReadText(std::wstring_view name) const {
    return Read(name).AsText();
}

std::wstring RouteCriteria::ReadVehicleType() const {
    return ReadText(SearchKeywords::searchkwd_vehicle_type_);
}

ComPtr<VeskHidden::IRouteSettingsPriv> RouteCriteria::ReadRouteSettings() const {
    return ReadObject<VeskHidden::IRouteSettingsPriv>(SearchKeywords::searchkwd_routing_settings_);
}

int RouteCriteria::ReadMiddleStopCount() const {
    return std::min(ReadInteger(SearchKeywords::searchkwd_middle_stops_count_), kMostMiddleStops);
}
