#include "api/host/server/TypeLibParse.h"

#include "platform/text/CodePages.h"

namespace TypeLibParse {
namespace {

std::shared_ptr<TypeInfoIterator> FirstInterfaceOf(std::span<const Platform::TypeInfo* const> types) {
    while (!types.empty() && CInterface(*types.front()).GetKind() == CInterface::Kind::Other)
        types = types.subspan(1);
    return types.empty() ? nullptr : std::make_shared<TypeInfoIterator>(types);
}

} // namespace

CInterface::Kind CInterface::GetKind() const {
    switch (m_type.kind) {
    case Platform::TKIND_INTERFACE: return Kind::Interface;
    case Platform::TKIND_DISPATCH: return Kind::Dispinterface;
    default: return Kind::Other;
    }
}

std::wstring CInterface::GetName() const {
    return Platform::FromUtf8(m_type.name);
}

std::shared_ptr<CInterface> TypeInfoIterator::Get() const {
    return std::make_shared<CInterface>(*m_rest.front());
}

std::shared_ptr<TypeInfoIterator> TypeInfoIterator::Next() const {
    return FirstInterfaceOf(m_rest.subspan(1));
}

std::shared_ptr<TypeInfoIterator> TypeInfoContainer::Begin() const {
    return FirstInterfaceOf(m_library.types);
}

std::shared_ptr<TypeInfoContainer> CLibrary::GetInterfaces() const {
    return std::make_shared<TypeInfoContainer>(m_library);
}

CLibrary::SysKind CLibrary::GetSysKind() const {
    switch (m_library.sysKind) {
    case Platform::SYS_WIN16: return SysKind::Win16;
    case Platform::SYS_WIN32: return SysKind::Win32;
    case Platform::SYS_WIN64: return SysKind::Win64;
    case Platform::SYS_MAC: return SysKind::Mac;
    default: return SysKind::Other;
    }
}

std::wstring CLibrary::GetName() const {
    return Platform::FromUtf8(m_library.name);
}

std::shared_ptr<CLibrary> OpenTypeLib(const std::wstring& path, int index) {
    const std::wstring name = index > 0 ? path + L'\\' + std::to_wstring(index) : path;
    const Platform::TypeLibrary* library = nullptr;
    ThrowIfFailed(LoadTypeLib(name.c_str(), &library));
    return std::make_shared<CLibrary>(*library);
}

} // namespace TypeLibParse
