#pragma once

#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"
#include "ui/frame/testing/FrameFixture.h"

/// The sample town's map window in its frame. All is inline, so that the tests of the folders above can use it too.
class MapWindowFixture : public FrameFixture {
protected:
    MapView& Map() const { return context->GetMapView(); }
    jqMap::IJQMapView& View() const { return Map().GetView(); }
    jqMap::IJQMapLayer& Layer(std::string_view tag) const { return *Map().GetProject().GetLayerByName(tag); }

    jqMap::tagGeoPoint Centre() const { return jqMap::CentreOf(Map().GetVisibleExtent()); }
    void Show(jqMap::tagGeoPoint centre, int scale) const { View().FlashObject(centre, scale, {.animate = false}); }

    POINT OnScreen(jqMap::tagGeoPoint point) const {
        POINT place = jqMap::MapToDevice(*jqMap::TransformOf(View()), point);
        ClientToScreen(Map().Handle(), &place);
        return place;
    }
};
