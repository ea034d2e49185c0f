#pragma once

#include "api/util/LoopRegistration.h"
#include "app/view/BaseViewThreadContext.h"
#include "map/ui/panels/STPanelBase.h"

/// A panel whose controls follow their models at each idle turn of the frame.
template <class Panel>
class PanelWithIdleHandler : public Panel, public CIdleHandler {
public:
    PanelWithIdleHandler(BaseViewThreadContext& context, jqMap::IJQMapView& view)
        : Panel(view), m_idle(context.GetMessageLoopImitation(), this) {}

    BOOL OnIdle() override {
        for (const auto& control : this->GetControls())
            control->UpdateState();
        return FALSE;
    }

private:
    IdleRegistration m_idle;
};
