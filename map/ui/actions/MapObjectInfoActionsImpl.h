#pragma once

#include "api/idl/Rasters.h"
#include "map/ui/MapObjectInfoActions.h"

#include <map>

class MapView;

namespace VeskData {
class table_set;
}

/// What the groups of operations keep.
struct MapObjectInfoActions::Impl {
    explicit Impl(BaseViewThreadContext& view) : context(view) {}

    const VeskData::table_set& GetTables() const;
    /// Null without a frame.
    MapView* FindMapView() const;

    BaseViewThreadContext& context;
    std::map<std::uint32_t, std::weak_ptr<fipWinImage>> bannerImages;
    ComPtr<VeskCore::IRasterSet> transportRasters;
};
