#pragma once

#include "platform/objects/TypeLibrary.h"

/// A read-only view of a type library, with what registration needs of it. Libraries last as long as the process.
namespace TypeLibParse {

class CInterface {
public:
    enum class Kind { Interface, Dispinterface, Other };

    explicit CInterface(const Platform::TypeInfo& type) : m_type(type) {}

    Kind GetKind() const;
    GUID GetGuid() const { return m_type.guid; }
    std::wstring GetName() const;

private:
    const Platform::TypeInfo& m_type;
};

/// Stands at one interface or dispinterface; enumerations and classes are passed over.
class TypeInfoIterator {
public:
    /// The first of these types must be such a one.
    explicit TypeInfoIterator(std::span<const Platform::TypeInfo* const> rest) : m_rest(rest) {}

    std::shared_ptr<CInterface> Get() const;
    /// Null after the last.
    std::shared_ptr<TypeInfoIterator> Next() const;

private:
    std::span<const Platform::TypeInfo* const> m_rest;
};

class TypeInfoContainer {
public:
    explicit TypeInfoContainer(const Platform::TypeLibrary& library) : m_library(library) {}

    /// Null for a library without interfaces.
    std::shared_ptr<TypeInfoIterator> Begin() const;

private:
    const Platform::TypeLibrary& m_library;
};

class CLibrary {
public:
    enum class SysKind { Win16, Win32, Win64, Mac, Other };

    explicit CLibrary(const Platform::TypeLibrary& library) : m_library(library) {}

    /// In the library's own order.
    std::shared_ptr<TypeInfoContainer> GetInterfaces() const;
    SysKind GetSysKind() const;
    GUID GetGuid() const { return m_library.guid; }
    WORD GetFlags() const { return m_library.flags; }
    WORD GetMajorVersion() const { return m_library.majorVersion; }
    WORD GetMinorVersion() const { return m_library.minorVersion; }
    std::wstring GetName() const;

private:
    const Platform::TypeLibrary& m_library;
};

/// The library with that number in a module of this process; the first one for a number below 1. Throws _com_error.
std::shared_ptr<CLibrary> OpenTypeLib(const std::wstring& path, int index = 0);

} // namespace TypeLibParse
