#pragma once

#include "api/map/CalloutInternal.h"
#include "api/map/MapCOMObject.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/callouts/JQCallout.h"

/// The sample town's map from close by, for tests that look at its callouts.
class CalloutFixture : public MapWindowFixture {
protected:
    /// On "проспект Стрельцова, 37".
    static constexpr jqMap::tagGeoPoint kPlace{549000, 574300};

    CalloutFixture() {
        Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
        Show(kPlace, 2000);
    }

    VeskCore::IMapGraphics* Graphics() const { return &Map().GetMapCOMObject(); }

    /// From the lowest.
    std::vector<jqMap::JQCallout*> Callouts() const {
        std::vector<jqMap::JQCallout*> callouts;
        for (int index = 0; index < View().GetGraphicCount(); ++index)
            if (auto* callout = dynamic_cast<jqMap::JQCallout*>(View().GetGraphic(index)))
                callouts.push_back(callout);
        return callouts;
    }

    /// Throws unless it is shown.
    static jqMap::JQCallout& Shown(const ComPtr<VeskCore::ICallout>& callout) {
        jqMap::JQCallout* shown = callout ? callout.As<Private::ICalloutInternal>()->GetShownCallout() : nullptr;
        return shown ? *shown : throw std::runtime_error("the callout is not shown");
    }

    /// In the client coordinates of the map window.
    void ClickAt(POINT point, MouseButton button = MouseButton::Left) {
        ClientToScreen(Map().Handle(), &point);
        Idle();
        drive.Advance(GetDoubleClickTime() + 1);
        drive.Click(point, button);
        Idle();
    }
};
