#include "api/idl/Callouts.h"
#include "api/idl/Geometry.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"

// The values in the frame's execution context. Plug-ins may have put anything under these keys, or locked them.

using namespace VeskCore;

namespace {

constexpr const wchar_t* kAdArticleAutoOpen = L"Vesk.DirOrg.AdArticleAutoOpenMark";
constexpr const wchar_t* kAdArticleForceOpen = L"Vesk.DirOrg.AdArticleForceOpenMark";
constexpr const wchar_t* kStatOpenCounterBlock = L"Vesk.DirOrg.StatOpenCounterBlockMark";
constexpr const wchar_t* kHighlight = L"Vesk.DirOrg.HHLightMark";
constexpr const wchar_t* kSearchFromBanner = L"Vesk.DirOrg.SearchFromMarkBannerMark";
constexpr const wchar_t* kActionCallout = L"Vesk.MapInfo.ActionCallout";
constexpr const wchar_t* kEnsureVisibleExtent = L"Vesk.CalloutCreation.EnsureVisibleExtent";
constexpr const wchar_t* kMaxScale = L"Vesk.CalloutCreation.MaxScale";
constexpr const wchar_t* kMinScale = L"Vesk.CalloutCreation.MinScale";
constexpr const wchar_t* kWishfulScale = L"Vesk.CalloutCreation.WishfulScale";

/// Null in a view without a frame.
ComPtr<IContextBase> ValuesOf(BaseViewThreadContext& context) {
    return context.GetFrame() ? context.GetActionContainer().GetContext() : nullptr;
}

void Store(BaseViewThreadContext& context, const wchar_t* key, const Variant& value) {
    if (const ComPtr<IContextBase> values = ValuesOf(context))
        values->put_CustomInfo(Bstr(key).Get(), value);
}

Variant Load(BaseViewThreadContext& context, const wchar_t* key) {
    const ComPtr<IContextBase> values = ValuesOf(context);
    Variant value;
    if (!values || FAILED(values->get_CustomInfo(Bstr(key).Get(), value.Receive())))
        return {};
    return value;
}

bool LoadMark(BaseViewThreadContext& context, const wchar_t* key) {
    const Variant value = Load(context, key);
    return value.vt == VT_BOOL && value.boolVal != VARIANT_FALSE;
}

int LoadNumber(BaseViewThreadContext& context, const wchar_t* key) {
    Variant value = Load(context, key);
    return SUCCEEDED(VariantChangeType(&value, &value, 0, VT_I4)) ? value.lVal : 0;
}

template <class Interface>
ComPtr<Interface> LoadObject(BaseViewThreadContext& context, const wchar_t* key) {
    const Variant value = Load(context, key);
    return value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH ? QueryAs<Interface>(value.punkVal) : nullptr;
}

} // namespace

void MapObjectInfoActions::SetAdArticleAutoOpenMark(bool on) {
    Store(m_impl->context, kAdArticleAutoOpen, on);
}

bool MapObjectInfoActions::IsAdArticleAutoOpen() {
    BaseViewThreadContext& context = m_impl->context;
    return IsAdArticleForceOpen() ||
           (context.GetCity().GetDataFile().get_options().aaao && LoadMark(context, kAdArticleAutoOpen));
}

void MapObjectInfoActions::SetAdArticleForceOpenMark(bool on) {
    Store(m_impl->context, kAdArticleForceOpen, on);
}

bool MapObjectInfoActions::IsAdArticleForceOpen() {
    return LoadMark(m_impl->context, kAdArticleForceOpen);
}

void MapObjectInfoActions::SetStatOpenCounterBlockMark(bool on) {
    Store(m_impl->context, kStatOpenCounterBlock, on);
}

bool MapObjectInfoActions::IsStatOpenCounterAllowed() {
    return !LoadMark(m_impl->context, kStatOpenCounterBlock);
}

void MapObjectInfoActions::SetHighlightMark(bool on) {
    Store(m_impl->context, kHighlight, on);
}

bool MapObjectInfoActions::IsHighlightMark() {
    return LoadMark(m_impl->context, kHighlight);
}

void MapObjectInfoActions::SetSearchFromMarkBannerMark() {
    Store(m_impl->context, kSearchFromBanner, true);
}

bool MapObjectInfoActions::IsSearchFromMarkBanner() {
    return LoadMark(m_impl->context, kSearchFromBanner);
}

void MapObjectInfoActions::SetActionCallout(ICallout* callout) {
    Store(m_impl->context, kActionCallout, callout);
}

ComPtr<ICallout> MapObjectInfoActions::GetActionCallout() {
    return LoadObject<ICallout>(m_impl->context, kActionCallout);
}

void MapObjectInfoActions::SetCalloutEnsureVisibleExtent(IMapRect* extent) {
    Store(m_impl->context, kEnsureVisibleExtent, extent);
}

ComPtr<IMapRect> MapObjectInfoActions::GetCalloutEnsureVisibleExtent() {
    return LoadObject<IMapRect>(m_impl->context, kEnsureVisibleExtent);
}

void MapObjectInfoActions::ClearCalloutEnsureVisibleExtent() {
    SetCalloutEnsureVisibleExtent(nullptr);
}

int MapObjectInfoActions::GetCalloutMaxScale() {
    return LoadNumber(m_impl->context, kMaxScale);
}

int MapObjectInfoActions::GetCalloutMinScale() {
    return LoadNumber(m_impl->context, kMinScale);
}

void MapObjectInfoActions::SetCalloutWishfulScale(int scale) {
    Store(m_impl->context, kWishfulScale, LONG{scale});
}

int MapObjectInfoActions::GetCalloutWishfulScale() {
    return LoadNumber(m_impl->context, kWishfulScale);
}

void MapObjectInfoActions::ClearCalloutWishfulScale() {
    Store(m_impl->context, kWishfulScale, Variant().As(VT_INT));
}
