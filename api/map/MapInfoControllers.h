#pragma once

#include "api/idl/MapInfo.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

namespace VeskCore {
struct ICallout;
}

namespace Private {

struct IMapInfoControllersInternal : IUnknown {
    static constexpr IID kIid{0x8F566A97, 0x1FA2, 0x4A6B, {0xBD, 0x1E, 0x04, 0x0D, 0xC7, 0x3B, 0x59, 0xB8}};

    /// Adds a tab for each controller that has something to tell of the feature, or of the building in which it stands
    /// if it is a sight. A controller that fails costs only its own tab. True when one of the tabs was made the active
    /// one: that of the sights for such a sight, else that of the info layer's block that the user has clicked.
    virtual bool FillCallout(VeskCore::IFeature* feature, VeskCore::ICallout* callout) = 0;
    /// Has the controllers hear of a click that opens no callout.
    virtual void TellClick(VeskCore::IFeature* feature) = 0;
    /// Lets all controllers go, for the map window has gone.
    virtual void Clear() = 0;
};

} // namespace Private

/// Also has IMapInfoControllers2 and the interface above.
ComPtr<VeskCore::IMapInfoControllers> CreateMapInfoControllersObject(BaseViewThreadContext& context);
