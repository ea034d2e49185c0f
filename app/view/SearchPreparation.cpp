#include "app/view/SearchPreparation.h"

#include "app/view/actions/TimedDelayActionContainer.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "platform/windows/LastInput.h"

namespace {

constexpr UINT kQuietTime = 1000;

enum Step { kAdverts, kHouses, kDone };

void SummariseAdverts(City& city) {
    const auto* organisations = city.GetDataFile().get_tables().get<VeskData::tbl_org>();
    while (organisations && !organisations->advert_summary_when_worthwhile()) {
        // The first questions are too few for it.
    }
}

void IndexHouses(City& city) {
    constexpr std::uint32_t kAnyHouse = 1;
    if (jqMap::IJQMapLayer* houses = city.GetMapProject().GetLayerByName(MapView::m_cstrLayNameHouse, false))
        houses->HasObject(kAnyHouse);
}

} // namespace

SearchPreparation::SearchPreparation(City& city, TimedDelayActionContainer& actions)
    : m_city(city), m_actions(actions),
      m_action(std::make_shared<TimedDelayActionInfo>(TimedDelayActionInfo{this, kAdverts})) {
    Schedule(kAdverts);
}

void SearchPreparation::Schedule(int step) {
    m_action->parameter = step;
    m_actions.Schedule(m_action, kQuietTime);
}

void SearchPreparation::Run(int step) try {
    if (IsUserBusy())
        return Schedule(step);
    if (step == kAdverts)
        SummariseAdverts(m_city);
    else
        IndexHouses(m_city);
    if (++step != kDone)
        Schedule(step);
} catch (const std::exception& error) {
    // A search that needs it will tell the user.
    VeskLog::Log<VeskLog::lvl::ERROR>(L"SearchPreparation") << error.what();
}
