#pragma once

#include "api/util/LoopRegistration.h"
#include "map/ui/panels/STPanelBase.h"

/// A panel whose controls follow their models at each idle turn of the frame.
template <class Panel>
class PanelWithIdleHandler : public Panel, public CIdleHandler {
public:
    PanelWithIdleHandler(VeskMessageLoopImitation& loop, jqMap::IJQMapView& view) : Panel(view), m_idle(loop, this) {}

    BOOL OnIdle() override {
        for (const auto& control : this->GetControls())
            control->UpdateState();
        return FALSE;
    }

private:
    IdleRegistration m_idle;
};
