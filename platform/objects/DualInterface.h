#pragma once

#include "platform/objects/Dispatch.h"

namespace Platform {

/// Calls a member of the object by its number in a known type library.
HRESULT InvokeMember(IUnknown& object, const IID& iid, DISPID member, std::span<const VARIANT> arguments,
                     VARIANT* result);

} // namespace Platform

/// For a class with an interface that is declared with IDispatch as its base: answers the calls by number.
template <class Interface>
class DualInterface : public Interface {
public:
    HRESULT Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) override {
        return Platform::InvokeMember(*this, Interface::kIid, member, arguments, result);
    }
};
