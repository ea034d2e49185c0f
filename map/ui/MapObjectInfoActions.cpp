#include "map/ui/MapObjectInfoActions.h"

#include "map/ui/actions/MapObjectInfoActionsImpl.h"

MapObjectInfoActions::MapObjectInfoActions(BaseViewThreadContext& context) : m_impl(std::make_unique<Impl>(context)) {}

MapObjectInfoActions::~MapObjectInfoActions() = default;
