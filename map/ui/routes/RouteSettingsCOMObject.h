#pragma once

#include "platform/objects/ComPtr.h"
#include "routing/car/route/IRoutePriorities.h"

// The value in which the options of a car route travel among the criteria of a search.

namespace Private {

struct IRoutePrioritiesInternal : IUnknown {
    static constexpr IID kIid{0x7B0E52C4, 0x91A3, 0x4F6D, {0x8C, 0x27, 0x5D, 0xE1, 0x40, 0xB9, 0x36, 0xAF}};

    virtual VeskRouting::PrioritiesPtr GetPriorities() = 0;
};

} // namespace Private

namespace VeskHidden {

struct IRouteSettingsPriv : IUnknown {
    static constexpr IID kIid{0xD4296F1B, 0x3E85, 0x47A0, {0xB5, 0x6C, 0x09, 0x7A, 0xF2, 0x1E, 0xC8, 0x53}};

    /// RouteStopList::kFastestRoute or kShortestRoute.
    virtual HRESULT GetRouteOption(LONG* option) = 0;
    /// An automation date; 0 is the moment of the search.
    virtual HRESULT GetRouteTime(double* time) = 0;
    /// An IRoutePrioritiesInternal, or null with S_FALSE.
    virtual HRESULT GetPriorities(IUnknown** priorities) = 0;
};

} // namespace VeskHidden

ComPtr<Private::IRoutePrioritiesInternal> CreateRoutePrioritiesObject(VeskRouting::PrioritiesPtr priorities);

namespace VeskUtil {

/// The priorities may be null.
ComPtr<VeskHidden::IRouteSettingsPriv> CreateRouteSettings(LONG option, double time, ComPtr<IUnknown> priorities);

} // namespace VeskUtil
