#pragma once

#include "platform/objects/Dispatch.h"

#include <memory>
#include <vector>

// Descriptions of interfaces, which is all that proxies, the bus and registration know of them. They are constant
// tables, generated from declarations.

namespace Platform {

class ProxyFace;

struct ParameterInfo {
    const char* name;
    VARTYPE type; ///< VT_VARIANT for any value, VT_ARRAY for any array, kGuidParameter, or that of the value.
    bool isOut;
    IID iid{}; ///< For VT_UNKNOWN.
};

/// An interface id. It travels as its text.
constexpr VARTYPE kGuidParameter = 72;

struct MemberInfo {
    const char* name; ///< As in C++: "get_X", "Set".
    DISPID id;
    std::span<const ParameterInfo> parameters;

    /// Calls the member of this very interface pointer, with the addresses of its arguments. Null for an event.
    HRESULT (*call)(IUnknown* face, void* const* arguments);

    /// The user may keep it from returning.
    bool unhurried = false;
};

enum TYPEKIND { TKIND_ENUM, TKIND_INTERFACE, TKIND_DISPATCH, TKIND_COCLASS };

struct TypeInfo {
    TYPEKIND kind;
    const char* name;
    GUID guid;
    const char* help = "";
    const TypeInfo* base = nullptr;        ///< Null for IUnknown and IDispatch.
    std::span<const MemberInfo> members{}; ///< Without those of the base.
    std::unique_ptr<ProxyFace> (*makeProxy)() = nullptr;
};

enum SYSKIND { SYS_WIN16, SYS_WIN32, SYS_MAC, SYS_WIN64 };

struct TypeLibrary {
    const char* name;
    GUID guid;
    WORD majorVersion;
    WORD minorVersion;
    const char* help;
    std::span<const TypeInfo* const> types;
    SYSKIND sysKind = SYS_WIN32;
    WORD flags = 0;
};

/// Makes a library known to the whole process, until that ends. Adding it again does nothing. What a plug-in declares
/// adds itself.
void AddTypeLibrary(const TypeLibrary& library);
/// Whether one lies in that module, whose descriptions and proxies others may be using then.
bool HasTypeLibrary(HMODULE module);

/// An interface or event interface of any known library, the platform's own included; null when there is none. The
/// name is the full one, like "VeskCore.IVesk".
const TypeInfo* FindInterface(const IID& iid);
const TypeInfo* FindInterface(std::string_view fullName);
std::string FullName(const TypeInfo& type);

/// Makes an interface known that only objects of this process use, until the process ends (LocalInterface.h).
void AddLocalInterface(const TypeInfo& type);
/// The same as FindInterface, but knows the local ones too.
const TypeInfo* FindDescription(const IID& iid);

std::vector<const TypeInfo*> KnownInterfaces();

/// Those of the bases first.
std::vector<const MemberInfo*> AllMembers(const TypeInfo& type);

/// A member of the interface or of its bases; null when there is none.
const MemberInfo* FindMember(const TypeInfo& type, std::string_view name);

} // namespace Platform

/// A library that a module of this process holds and has added. The path is the module's, and may end in a backslash
/// and the library's number there, from 1. TYPE_E_CANTLOADLIBRARY when there is none.
HRESULT LoadTypeLib(const wchar_t* path, const Platform::TypeLibrary** library);
