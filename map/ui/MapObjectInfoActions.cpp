#include "map/ui/MapObjectInfoActions.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"

MapObjectInfoActions::MapObjectInfoActions(BaseViewThreadContext& context) : m_impl(std::make_unique<Impl>(context)) {}

MapObjectInfoActions::~MapObjectInfoActions() = default;

const VeskData::table_set& MapObjectInfoActions::Impl::GetTables() const {
    return context.GetCity().GetDataFile().get_tables();
}

MapView* MapObjectInfoActions::Impl::FindMapView() const {
    return context.GetFrame() ? &context.GetMapView() : nullptr;
}
