#include "app/view/actions/ViewMarks.h"

#include "api/idl/Callouts.h"
#include "api/idl/Geometry.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"

// The values in the frame's execution context. Plug-ins may have put anything under these keys (FROZEN.md), or
// locked them.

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

void ViewMarks::SetAdArticleAutoOpenMark(bool on) {
    Store(m_context, kAdArticleAutoOpen, on);
}

bool ViewMarks::IsAdArticleAutoOpen() {
    BaseViewThreadContext& context = m_context;
    return IsAdArticleForceOpen() ||
           (context.GetCity().GetDataFile().get_options().aaao && LoadMark(context, kAdArticleAutoOpen));
}

void ViewMarks::SetAdArticleForceOpenMark(bool on) {
    Store(m_context, kAdArticleForceOpen, on);
}

bool ViewMarks::IsAdArticleForceOpen() {
    return LoadMark(m_context, kAdArticleForceOpen);
}

void ViewMarks::SetStatOpenCounterBlockMark(bool on) {
    Store(m_context, kStatOpenCounterBlock, on);
}

bool ViewMarks::IsStatOpenCounterAllowed() {
    return !LoadMark(m_context, kStatOpenCounterBlock);
}

void ViewMarks::SetHighlightMark(bool on) {
    Store(m_context, kHighlight, on);
}

bool ViewMarks::IsHighlightMark() {
    return LoadMark(m_context, kHighlight);
}

void ViewMarks::SetSearchFromMarkBannerMark() {
    Store(m_context, kSearchFromBanner, true);
}

bool ViewMarks::IsSearchFromMarkBanner() {
    return LoadMark(m_context, kSearchFromBanner);
}

void ViewMarks::SetActionCallout(ICallout* callout) {
    Store(m_context, kActionCallout, callout);
}

ComPtr<ICallout> ViewMarks::GetActionCallout() {
    return LoadObject<ICallout>(m_context, kActionCallout);
}

void ViewMarks::SetCalloutEnsureVisibleExtent(IMapRect* extent) {
    Store(m_context, kEnsureVisibleExtent, extent);
}

ComPtr<IMapRect> ViewMarks::GetCalloutEnsureVisibleExtent() {
    return LoadObject<IMapRect>(m_context, kEnsureVisibleExtent);
}

void ViewMarks::ClearCalloutEnsureVisibleExtent() {
    SetCalloutEnsureVisibleExtent(nullptr);
}

int ViewMarks::GetCalloutMaxScale() {
    return LoadNumber(m_context, kMaxScale);
}

int ViewMarks::GetCalloutMinScale() {
    return LoadNumber(m_context, kMinScale);
}

void ViewMarks::SetCalloutWishfulScale(int scale) {
    Store(m_context, kWishfulScale, LONG{scale});
}

int ViewMarks::GetCalloutWishfulScale() {
    return LoadNumber(m_context, kWishfulScale);
}

void ViewMarks::ClearCalloutWishfulScale() {
    Store(m_context, kWishfulScale, Variant().As(VT_INT));
}
