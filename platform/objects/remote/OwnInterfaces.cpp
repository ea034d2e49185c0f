#include "platform/objects/remote/OwnInterfaces.h"

#include "platform/objects/ConnectionPoint.h"
#include "platform/objects/ErrorInfo.h"
#include "platform/objects/LocalInterface.h"
#include "platform/objects/OleFont.h"

namespace Platform {
namespace {

constexpr ParameterInfo kIdIn{"iid", kGuidParameter, false};
constexpr ParameterInfo kCookieOut{"cookie", VT_UI4, true};
constexpr ParameterInfo kPointOut{"point", VT_UNKNOWN, true, IConnectionPoint::kIid};

constexpr ParameterInfo kNextSink[] = {{"sink", VT_UNKNOWN, true, IUnknown::kIid}, kCookieOut};
constexpr MemberInfo kConnectionsMembers[] = {{"Next", 1, kNextSink, CallMemberOf<&IEnumConnections::Next>}};

struct ConnectionsProxy final : Proxy<IEnumConnections> {
    HRESULT Next(IUnknown** sink, DWORD* cookie) override { return Forward(kConnectionsMembers[0], sink, cookie); }
};

constexpr ParameterInfo kNextPoint[] = {kPointOut};
constexpr MemberInfo kPointsMembers[] = {{"Next", 1, kNextPoint, CallMemberOf<&IEnumConnectionPoints::Next>}};

struct PointsProxy final : Proxy<IEnumConnectionPoints> {
    HRESULT Next(IConnectionPoint** point) override { return Forward(kPointsMembers[0], point); }
};

constexpr ParameterInfo kGetInterface[] = {{"iid", kGuidParameter, true}};
constexpr ParameterInfo kGetContainer[] = {{"container", VT_UNKNOWN, true, IConnectionPointContainer::kIid}};
constexpr ParameterInfo kAdvise[] = {{"sink", VT_UNKNOWN, false, IUnknown::kIid}, kCookieOut};
constexpr ParameterInfo kUnadvise[] = {{"cookie", VT_UI4, false}};
constexpr ParameterInfo kEnumConnections[] = {{"connections", VT_UNKNOWN, true, IEnumConnections::kIid}};
constexpr MemberInfo kPointMembers[] = {
    {"GetConnectionInterface", 1, kGetInterface, CallMemberOf<&IConnectionPoint::GetConnectionInterface>},
    {"GetConnectionPointContainer", 2, kGetContainer, CallMemberOf<&IConnectionPoint::GetConnectionPointContainer>},
    {"Advise", 3, kAdvise, CallMemberOf<&IConnectionPoint::Advise>},
    {"Unadvise", 4, kUnadvise, CallMemberOf<&IConnectionPoint::Unadvise>},
    {"EnumConnections", 5, kEnumConnections, CallMemberOf<&IConnectionPoint::EnumConnections>},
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
    {"EnumConnectionPoints", 1, kEnumPoints, CallMemberOf<&IConnectionPointContainer::EnumConnectionPoints>},
    {"FindConnectionPoint", 2, kFindPoint, CallMemberOf<&IConnectionPointContainer::FindConnectionPoint>},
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
    {"InterfaceSupportsErrorInfo", 1, kSupports, CallMemberOf<&ISupportErrorInfo::InterfaceSupportsErrorInfo>}};

struct ErrorsProxy final : Proxy<ISupportErrorInfo> {
    HRESULT InterfaceSupportsErrorInfo(const IID& iid) override { return Forward(kErrorMembers[0], iid); }
};

constexpr MemberInfo kFontMembers[] = {
    DescribeMember<&IFont::get_Name>("get_Name"),         DescribeMember<&IFont::put_Name>("put_Name"),
    DescribeMember<&IFont::get_Size>("get_Size"),         DescribeMember<&IFont::put_Size>("put_Size"),
    DescribeMember<&IFont::get_hFont>("get_hFont"),       DescribeMember<&IFont::AddRefHfont>("AddRefHfont"),
    DescribeMember<&IFont::ReleaseHfont>("ReleaseHfont"),
};

struct FontProxy final : Proxy<IFont> {
    HRESULT get_Name(BSTR* name) override { return Forward(kFontMembers[0], name); }
    HRESULT put_Name(BSTR name) override { return Forward(kFontMembers[1], name); }
    HRESULT get_Size(CY* points) override { return Forward(kFontMembers[2], points); }
    HRESULT put_Size(CY points) override { return Forward(kFontMembers[3], points); }
    HRESULT get_hFont(HFONT* font) override { return Forward(kFontMembers[4], font); }
    HRESULT AddRefHfont(HFONT font) override { return Forward(kFontMembers[5], font); }
    HRESULT ReleaseHfont(HFONT font) override { return Forward(kFontMembers[6], font); }
};

constexpr TypeInfo kFont = DescribeInterface<FontProxy>("IFont", kFontMembers);

constexpr TypeInfo kConnections = DescribeInterface<ConnectionsProxy>("IEnumConnections", kConnectionsMembers);
constexpr TypeInfo kPoints = DescribeInterface<PointsProxy>("IEnumConnectionPoints", kPointsMembers);
constexpr TypeInfo kPoint = DescribeInterface<PointProxy>("IConnectionPoint", kPointMembers);
constexpr TypeInfo kContainer = DescribeInterface<ContainerProxy>("IConnectionPointContainer", kContainerMembers);

constexpr TypeInfo kErrors = DescribeInterface<ErrorsProxy>("ISupportErrorInfo", kErrorMembers);

constexpr const TypeInfo* kTypes[] = {&kConnections, &kPoints, &kPoint, &kContainer, &kErrors};
constexpr TypeLibrary kLibrary{"Objects", {}, 1, 0, "", kTypes};

} // namespace

const TypeLibrary& OwnInterfaces() {
    return kLibrary;
}

const TypeInfo& FontInterface() {
    return kFont;
}

} // namespace Platform
