#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/objects/TypeLibrary.h"

#include <functional>

// Between a proxy and its object, a call is a list of values. Failures here throw _com_error.

namespace Platform {

/// One for each parameter. On the way there those that come out are empty, on the way back those that went in.
using CallValues = std::vector<Variant>;

/// From the addresses of a call's arguments. Clears what is to come out; E_POINTER when there is no place for it.
CallValues TakeArguments(const MemberInfo& member, void* const* arguments);
void GiveResults(const MemberInfo& member, CallValues values, void* const* arguments);

/// Calls the object, on this thread, and turns the values around. After a failure all are empty. Throws what the object
/// throws.
HRESULT RunMember(IUnknown& object, const TypeInfo& type, const MemberInfo& member, CallValues& values);
/// The same, with a result code for whatever is thrown.
HRESULT CallMember(IUnknown& object, const TypeInfo& type, const MemberInfo& member, CallValues& values);

/// Replaces each object in the values, also inside arrays.
void ReplaceObjects(CallValues& values, const std::function<ComPtr<IUnknown>(IUnknown&)>& replacement);

} // namespace Platform
