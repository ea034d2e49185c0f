#pragma once

#include "platform/objects/ComError.h"
#include "platform/objects/Variant.h"

#include <span>

using DISPID = LONG;

/// Calls by member number, which is how events arrive.
struct IDispatch : IUnknown {
    static constexpr IID kIid{0x00020400, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

    /// The arguments stand in their declared order and remain the caller's. The result may be null.
    virtual HRESULT Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) = 0;
};

namespace Platform {

/// For the generated sinks: an event's argument as its declared type. Throws _com_error when it is missing or cannot
/// be converted. An object, if there is one, comes as the interface with this id.
Variant EventArgument(std::span<const VARIANT> arguments, std::size_t index, VARTYPE type,
                      const IID& iid = IUnknown::kIid);

/// Inside a catch block: the result code for what was thrown.
HRESULT CaughtResult() noexcept;

} // namespace Platform
