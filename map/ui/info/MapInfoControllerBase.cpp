#include "map/ui/info/MapInfoControllerBase.h"

#include "api/idl/Callouts.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "core/Exceptions.h"
#include "core/text/StringResource.h"
#include "feedback/MapErrorReports.h"
#include "map/ui/info/ActionContentPrepareHelper.h"
#include "map/ui/info/TabPictures.h"
#include "platform/objects/Additions.h"
#include "strings/MapErrorText.h"

using namespace VeskCore;

namespace {

constexpr std::pair<const wchar_t*, int> kPictureResources[] = {
    {TabPicture::kFeedback, 894}, {TabPicture::kExpanded, 379}, {TabPicture::kCollapsed, 382}};

constexpr const wchar_t* kTitleRowOpen = LR"(<table width="100%" cellspacing=0 cellpadding=0><tr><td>)";
constexpr const wchar_t* kTitleRowClose = L"</td></tr></table>";
constexpr const wchar_t* kFeedbackAction = L"href_def_ctrl_feedback";

/// With the icon that reports an error, where the city wants to hear of them.
std::wstring MakeTitleRowEnd(BaseViewThreadContext& context) {
    if (!context.IsFeedbackEnabled())
        return kTitleRowClose;
    const std::wstring picture = TabPicture::kFeedback;
    return LR"(</td><td vesk_purpose=display-only align=right valign=top><a href=")" + std::wstring(kFeedbackAction) +
           LR"("><img tooltip_description=")" + LoadStringResource(MapErrorText::kReportInCallout) +
           LR"(" tooltip_icon =")" + picture + LR"(" src=")" + picture + LR"("></a>)" + kTitleRowClose;
}

ComPtr<VeskUtil::RasterSetGroup> MakeTabImages() {
    const ComPtr<IRasterSetEdit> pictures = VeskUtil::CreateRasterSet();
    for (const auto& [name, resource] : kPictureResources)
        Tell(pictures, &IRasterSetEdit::Add, name, CreateRasterFromResource(nullptr, resource));

    const auto images = MakeObject<VeskUtil::RasterSetGroup>();
    images->Add(pictures.As<IRasterSet>());
    return images;
}

/// What is marked as display-only is left out in print.
std::wstring ComposeTabText(const std::wstring& content, const std::wstring& actions) {
    if (actions.empty())
        return content;

    const std::wstring foot = LR"(<hr color="#dfdfdf" size="1px">)" + actions;
    if (content.empty())
        return L"<div vesk_purpose=display-only>" + foot + L"</div>";

    return LR"(<table width="100%" height="100%" border = 0 cellspacing=0 cellpadding=0>)"
           LR"(<tr><td><div style="height:100%; width:100%; overflow-y: auto;">)" +
           content +
           L"</div></td></tr>"
           LR"(<tr height="1px" vesk_purpose=display-only><td width="100%">)" +
           foot + L"</td></tr></table>";
}

ComPtr<IFeature> FeatureOf(const ComPtr<ICallout>& callout) {
    const Variant data = Ask(callout, &ICallout::get_CustomData);
    return data.vt == VT_UNKNOWN ? QueryAs<IFeature>(data.punkVal) : nullptr;
}

} // namespace

MapInfoControllerBase::MapInfoControllerBase(BaseViewThreadContext& context, std::wstring tag,
                                             VeskUtil::ResourceText caption, ComPtr<IUnknown> titleIcon)
    : m_view(context), m_titleIcon(std::move(titleIcon)) {
    Set(std::move(tag), std::move(caption));
}

VeskCOMDatabase& MapInfoControllerBase::GetDatabase() const {
    return m_view.Get().GetCOMDatabase();
}

HRESULT MapInfoControllerBase::Check(IFeature* feature, VARIANT_BOOL* accepted) {
    const ComPtr<IDataRow> row = QueryAs<IDataRow>(feature);
    if (!row)
        return E_INVALIDARG;
    return ApiResult(accepted, [&] { return Accepts(*feature, *row.Get()); });
}

HRESULT MapInfoControllerBase::get_Title(BSTR* title) {
    return get_Caption(title);
}

HRESULT MapInfoControllerBase::Fill(IFeature* feature, ICalloutTab* tab) {
    return ApiCall([&] {
        RequireArgument(feature && tab);
        const std::wstring content = MakeContentHtml(*tab, *feature);

        const auto images = MakeTabImages();
        if (auto own = GetContentImages(*tab))
            images->Add(std::move(own));

        ActionContentPrepareHelper actions(*feature, m_builtInCount, *images.Get());
        for (const auto& customizer : Customizers(m_customizers))
            actions.CollectFromCustomizer(*customizer.Get());

        const std::wstring text = ComposeTabText(content, actions.MakeHtml());
        if (text.empty())
            RefuseCall(E_FAIL);

        Tell(tab, &ICalloutTab::putref_Images, images);
        Tell(tab, &ICalloutTab::put_Text, text);
        if (m_titleIcon)
            Tell(tab, &ICalloutTab::putref_TitleIcon, m_titleIcon);
    });
}

HRESULT MapInfoControllerBase::OnTabAction(ICalloutTab* tab, BSTR actionId) {
    return ApiCall([&] {
        RequireArgument(tab && actionId);
        const ComPtr<ICallout> callout = Ask(tab, &ICalloutTab::get_Callout);
        ViewMarks(m_view.Get()).SetActionCallout(callout.Get());
        const ComPtr<IFeature> feature = FeatureOf(callout);

        // A copy, for a customizer may unregister itself.
        for (const auto& customizer : Customizers(m_customizers)) {
            VARIANT_BOOL done = VARIANT_FALSE;
            if (SUCCEEDED(customizer->OnAction(feature.Get(), actionId, &done)) && done)
                break;
        }

        if (BstrView(actionId) == kFeedbackAction)
            Feedback::ReportMapError(m_view.Get(), Feedback::MapErrorType::WrongCaption,
                                     VeskUtil::ReadMapPoint(Ask(callout, &ICallout::GetAnchor)));
    });
}

HRESULT MapInfoControllerBase::RegisterCustomizer(IUnknown* object) {
    return ApiCall([&] {
        RequireArgument(object);
        const auto customizer = QueryAs<IMapInfoActionsCustomizer>(object);
        if (!customizer)
            return S_FALSE;
        AppendCustomizer(customizer);
        Platform::NoteAddition(*this, object, [this, object] { UnregisterCustomizer(object); });
        return S_OK;
    });
}

HRESULT MapInfoControllerBase::UnregisterCustomizer(IUnknown* object) {
    return ApiCall([&] {
        RequireArgument(object);
        const auto customizer = QueryAs<IMapInfoActionsCustomizer>(object);
        if (!customizer)
            return S_FALSE;

        const auto entry = std::ranges::find(m_customizers, customizer);
        if (entry < m_customizers.begin() + m_builtInCount)
            --m_builtInCount;
        if (entry != m_customizers.end())
            m_customizers.erase(entry);
        Platform::NoteRemoval(*this, object);
        return S_OK;
    });
}

void MapInfoControllerBase::RegisterBuiltInCustomizer(ComPtr<IMapInfoActionsCustomizer> customizer) {
    AppendCustomizer(std::move(customizer));
    std::swap(m_customizers[m_builtInCount++], m_customizers.back());
}

void MapInfoControllerBase::AppendCustomizer(ComPtr<IMapInfoActionsCustomizer> customizer) {
    if (!customizer)
        throw Tesvil::exception("customizer not specified");
    if (std::ranges::count(m_customizers, customizer) != 0)
        throw Tesvil::exception("customizer already exists");
    m_customizers.push_back(std::move(customizer));
}

std::wstring MapInfoControllerBase::MakeContentHtml(ICalloutTab& tab, IFeature& feature) {
    MapInfoContentWriter writer(kTitleRowOpen, MakeTitleRowEnd(m_view.Get()));
    return MakeContent(tab, feature, writer);
}

ComPtr<IDataRow> MapInfoControllerBase::RowOf(IFeature& feature) {
    ComPtr<IDataRow> row = QueryAs<IDataRow>(&feature);
    if (!row)
        throw Tesvil::exception("No feature data provided");
    return row;
}

std::wstring MapInfoControllerBase::Emphasise(const std::wstring& html) {
    return LR"html(<span style="font-weight:bold; color:rgb(0, 110, 0);">)html" + html + L"</span>";
}
