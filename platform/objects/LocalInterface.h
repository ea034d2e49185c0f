#pragma once

#include "platform/objects/Proxy.h"
#include "platform/objects/Variant.h"

#include <array>

// Descriptions of interfaces that are written by hand and that only objects of one process use (AddLocalInterface).

namespace Platform {
namespace LocalInterfaceDetails {

/// False for a type that was only forward-declared, so include the interfaces that the members take.
template <class Class>
concept IsInterface = requires {
    Class::kIid;
};

template <class Class>
constexpr ParameterInfo Describe(Class*) {
    if constexpr (IsInterface<Class>)
        return {"", VT_UNKNOWN, false, Class::kIid};
    return {"", std::same_as<Class, VARIANT> ? VT_VARIANT : VT_EMPTY, std::same_as<Class, VARIANT>};
}

template <IsInterface Class>
constexpr ParameterInfo Describe(Class**) {
    return {"", VT_UNKNOWN, true, Class::kIid};
}

/// Only objects and what may hold them is told apart: all else passes as it is.
template <class Parameter>
constexpr ParameterInfo kParameter = {"", std::same_as<Parameter, VARIANT> ? VT_VARIANT : VT_EMPTY, false};
template <class Class>
constexpr ParameterInfo kParameter<Class*> = Describe(static_cast<Class*>(nullptr));

template <class Interface, class... Parameters>
constexpr std::array<ParameterInfo, sizeof...(Parameters)> ParametersOf(HRESULT (Interface::*)(Parameters...)) {
    return {kParameter<std::decay_t<Parameters>>...};
}

template <class Interface, class... Parameters>
HRESULT CallWith(HRESULT (Interface::*member)(Parameters...), IUnknown* face, void* const* arguments) {
    return [&]<std::size_t... Index>(std::index_sequence<Index...>) {
        return (static_cast<Interface*>(face)->*member)(ArgumentAt<std::decay_t<Parameters>>(arguments, Index)...);
    }
    (std::index_sequence_for<Parameters...>());
}

template <auto Member>
constexpr auto kParameters = ParametersOf(Member);

} // namespace LocalInterfaceDetails

/// For MemberInfo::call.
template <auto Member>
HRESULT CallMemberOf(IUnknown* face, void* const* arguments) {
    return LocalInterfaceDetails::CallWith(Member, face, arguments);
}

template <auto Member>
constexpr MemberInfo DescribeMember(const char* name) {
    return {name, 0, LocalInterfaceDetails::kParameters<Member>, CallMemberOf<Member>};
}

/// Of a Proxy that forwards these members, which are all that the interface has.
template <class ProxyClass>
constexpr TypeInfo DescribeInterface(const char* name, std::span<const MemberInfo> members) {
    return {TKIND_INTERFACE, name, ProxyClass::kIid, "", nullptr, members, MakeProxy<ProxyClass>};
}

} // namespace Platform
