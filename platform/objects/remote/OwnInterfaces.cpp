#include "platform/objects/remote/OwnInterfaces.h"

#include "platform/objects/ConnectionPoint.h"
#include "platform/objects/ErrorInfo.h"
#include "platform/objects/Proxy.h"

namespace Platform {
namespace {

template <class Interface, class... Parameters>
HRESULT CallWith(HRESULT (Interface::*member)(Parameters...), IUnknown* face, void* const* arguments) {
    return [&]<std::size_t... Index>(std::index_sequence<Index...>) {
        return (static_cast<Interface*>(face)->*member)(ArgumentAt<std::decay_t<Parameters>>(arguments, Index)...);
    }
    (std::index_sequence_for<Parameters...>());
}

template <auto Member>
HRESULT Stub(IUnknown* face, void* const* arguments) {
    return CallWith(Member, face, arguments);
}

constexpr ParameterInfo kIdIn{"iid", kGuidParameter, false};
constexpr ParameterInfo kCookieOut{"cookie", VT_UI4, true};
constexpr ParameterInfo kPointOut{"point", VT_UNKNOWN, true, IConnectionPoint::kIid};

constexpr ParameterInfo kNextSink[] = {{"sink", VT_UNKNOWN, true, IUnknown::kIid}, kCookieOut};
constexpr MemberInfo kConnectionsMembers[] = {{"Next", 1, kNextSink, Stub<&IEnumConnections::Next>}};

struct ConnectionsProxy final : Proxy<IEnumConnections> {
    HRESULT Next(IUnknown** sink, DWORD* cookie) override { return Forward(kConnectionsMembers[0], sink, cookie); }
};

constexpr ParameterInfo kNextPoint[] = {kPointOut};
constexpr MemberInfo kPointsMembers[] = {{"Next", 1, kNextPoint, Stub<&IEnumConnectionPoints::Next>}};

struct PointsProxy final : Proxy<IEnumConnectionPoints> {
    HRESULT Next(IConnectionPoint** point) override { return Forward(kPointsMembers[0], point); }
};

constexpr ParameterInfo kGetInterface[] = {{"iid", kGuidParameter, true}};
constexpr ParameterInfo kGetContainer[] = {{"container", VT_UNKNOWN, true, IConnectionPointContainer::kIid}};
constexpr ParameterInfo kAdvise[] = {{"sink", VT_UNKNOWN, false, IUnknown::kIid}, kCookieOut};
constexpr ParameterInfo kUnadvise[] = {{"cookie", VT_UI4, false}};
constexpr ParameterInfo kEnumConnections[] = {{"connections", VT_UNKNOWN, true, IEnumConnections::kIid}};
constexpr MemberInfo kPointMembers[] = {
    {"GetConnectionInterface", 1, kGetInterface, Stub<&IConnectionPoint::GetConnectionInterface>},
    {"GetConnectionPointContainer", 2, kGetContainer, Stub<&IConnectionPoint::GetConnectionPointContainer>},
    {"Advise", 3, kAdvise, Stub<&IConnectionPoint::Advise>},
    {"Unadvise", 4, kUnadvise, Stub<&IConnectionPoint::Unadvise>},
    {"EnumConnections", 5, kEnumConnections, Stub<&IConnectionPoint::EnumConnections>},
};

struct PointProxy final : Proxy<IConnectionPoint> {
    HRESULT GetConnectionInterface(IID* iid) override { return Forward(kPointMembers[0], iid); }
    HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) override {
        return Forward(kPointMembers[1], container);
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override { return Forward(kPointMembers[2], sink, cookie); }
    HRESULT Unadvise(DWORD cookie) override { return Forward(kPointMembers[3], cookie); }
    HRESULT EnumConnections(IEnumConnections** connections) override { return Forward(kPointMembers[4], connections); }
};

constexpr ParameterInfo kEnumPoints[] = {{"points", VT_UNKNOWN, true, IEnumConnectionPoints::kIid}};
constexpr ParameterInfo kFindPoint[] = {kIdIn, kPointOut};
constexpr MemberInfo kContainerMembers[] = {
    {"EnumConnectionPoints", 1, kEnumPoints, Stub<&IConnectionPointContainer::EnumConnectionPoints>},
    {"FindConnectionPoint", 2, kFindPoint, Stub<&IConnectionPointContainer::FindConnectionPoint>},
};

struct ContainerProxy final : Proxy<IConnectionPointContainer> {
    HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) override {
        return Forward(kContainerMembers[0], points);
    }
    HRESULT FindConnectionPoint(const IID& iid, IConnectionPoint** point) override {
        return Forward(kContainerMembers[1], iid, point);
    }
};

constexpr ParameterInfo kSupports[] = {kIdIn};
constexpr MemberInfo kErrorMembers[] = {
    {"InterfaceSupportsErrorInfo", 1, kSupports, Stub<&ISupportErrorInfo::InterfaceSupportsErrorInfo>}};

struct ErrorsProxy final : Proxy<ISupportErrorInfo> {
    HRESULT InterfaceSupportsErrorInfo(const IID& iid) override { return Forward(kErrorMembers[0], iid); }
};

template <class ProxyClass>
constexpr TypeInfo Describe(const char* name, std::span<const MemberInfo> members) {
    return {TKIND_INTERFACE, name, ProxyClass::kIid, "", nullptr, members, MakeProxy<ProxyClass>};
}

constexpr TypeInfo kConnections = Describe<ConnectionsProxy>("IEnumConnections", kConnectionsMembers);
constexpr TypeInfo kPoints = Describe<PointsProxy>("IEnumConnectionPoints", kPointsMembers);
constexpr TypeInfo kPoint = Describe<PointProxy>("IConnectionPoint", kPointMembers);
constexpr TypeInfo kContainer = Describe<ContainerProxy>("IConnectionPointContainer", kContainerMembers);

constexpr TypeInfo kErrors = Describe<ErrorsProxy>("ISupportErrorInfo", kErrorMembers);

constexpr const TypeInfo* kTypes[] = {&kConnections, &kPoints, &kPoint, &kContainer, &kErrors};
constexpr TypeLibrary kLibrary{"Objects", {}, 1, 0, "", kTypes};

} // namespace

const TypeLibrary& OwnInterfaces() {
    return kLibrary;
}

} // namespace Platform
