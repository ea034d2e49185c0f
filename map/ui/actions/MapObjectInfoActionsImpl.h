#pragma once

#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/actions/HelpRefCache.h"

/// What the groups of operations keep.
struct MapObjectInfoActions::Impl {
    explicit Impl(BaseViewThreadContext& view) : context(view) {}

    BaseViewThreadContext& context;
    HelpRefCache helpFiles;
};
