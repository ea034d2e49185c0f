#include "feedback/entries/CardGenerator.h"

#include "api/idl/Criteria.h"
#include "api/rows/rows/ViewLink.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "feedback/FeedbackRepository.h"
#include "strings/FeedbackText.h"

using namespace VeskCore;

namespace Feedback {
namespace {

using Keywords = SearchKeywords;

constexpr std::wstring_view kLink = L"vesk_fb:feedback_href";
constexpr const wchar_t* kPictureName = L"vesk_fb:entry_point_img";
constexpr int kPicture = 894;

constexpr const wchar_t* kOrgCriteria[] = {L"vesk_initial",
                                           L"vesk_rub:name",
                                           L"vesk_rub:idx",
                                           L"vesk_name",
                                           L"vesk_addr:street:city_name",
                                           L"vesk_addr:street:name",
                                           L"vesk_addr:street:idx",
                                           L"vesk_addr:building_name",
                                           L"vesk_addr:idx",
                                           L"vesk_addr:mapidx",
                                           L"vesk_phone",
                                           L"vesk_eaddr",
                                           L"vesk_spatial",
                                           L"vesk_org_idx",
                                           L"vesk_district:idx",
                                           L"vesk_district:name",
                                           L"vesk_microdistrict:idx",
                                           L"vesk_microdistrict:name",
                                           L"vesk_microdistrict:spatial",
                                           L"vesk_terr:idx",
                                           L"vesk_terr:name",
                                           L"vesk_terr:spatial"};

constexpr const wchar_t* kLineCriteria[] = {Keywords::searchkwd_name_, Keywords::searchkwd_route_id_,
                                            Keywords::searchkwd_station_id_, Keywords::searchkwd_station_name_,
                                            Keywords::searchkwd_station_bay_hash_};

constexpr const wchar_t* kPointFields[] = {Keywords::searchkwd_stop_title_, Keywords::searchkwd_stop_name_,
                                           Keywords::searchkwd_stop_feature_, Keywords::searchkwd_stop_station_id_,
                                           Keywords::searchkwd_stop_point_};

bool Has(ICriteriaSet* criteria, const std::wstring& name) {
    return Ask(criteria, &ICriteriaSet::get_Exists, name);
}

bool HasAny(ICriteriaSet* criteria, std::span<const wchar_t* const> names) {
    return std::ranges::any_of(names, [&](const wchar_t* name) { return Has(criteria, name); });
}

bool HasPoint(ICriteriaSet* criteria, const wchar_t* prefix) {
    return std::ranges::any_of(
        kPointFields, [&](const wchar_t* field) { return Has(criteria, MakeCriterionKey(prefix, -1, field)); });
}

/// What a link says, and what it opens.
struct Invitation {
    UINT text;
    void (*open)(BaseViewThreadContext& context, FeedbackRepository& repository);
};

constexpr Invitation kNoOrg{FeedbackText::kNoOrganisation,
                            [](BaseViewThreadContext& context, FeedbackRepository& repository) {
                                repository.OpenMoreOrgFeedback(context.GetDirectoryCollection().GetSearchDescription());
                            }};
constexpr Invitation kNoLine{
    FeedbackText::kReportMissingRoute,
    [](BaseViewThreadContext&, FeedbackRepository& repository) { repository.ReportMissingRoute(); }};
constexpr Invitation kBadRoute{
    FeedbackText::kReportPoorRoute,
    [](BaseViewThreadContext&, FeedbackRepository& repository) { repository.ReportNotOptimalRoute(); }};

const Invitation* FindOrgInvitation(ICriteriaSet* criteria) {
    return HasAny(criteria, kOrgCriteria) ? &kNoOrg : nullptr;
}

const Invitation* FindTransportInvitation(ICriteriaSet* criteria) {
    if (HasAny(criteria, kLineCriteria))
        return &kNoLine;
    const bool isRoute = Has(criteria, Keywords::searchkwd_vehicle_type_) &&
                         HasPoint(criteria, Keywords::searchkwd_start_stop_) &&
                         HasPoint(criteria, Keywords::searchkwd_end_stop_);
    return isRoute ? &kBadRoute : nullptr;
}

class CellCtl final : public DirectoryCellCtlStatic {
public:
    CellCtl(BaseViewThreadContext& context, const Invitation& invitation) : m_view(context), m_invitation(invitation) {
        SetContent(LR"(<div style="font: 12px sans-serif Arial; vertical-align:text-top; margin-left:5px; )"
                   LR"(margin-right:5px; margin-top:5px; margin-bottom:5px; text-align:right;"><a href=")" +
                   std::wstring(kLink) + LR"(" style="color:#A5C6B8;">)" + LoadStringResource(invitation.text) +
                   L"</a></div>");
        const ComPtr<IRasterSetEdit> images = VeskUtil::CreateRasterSet();
        Tell(images, &IRasterSetEdit::Add, kPictureName, CreateRasterFromResource(nullptr, kPicture));
        SetImages(images.As<IRasterSet>());
    }

    HRESULT OnLink(BSTR link) override {
        // What opens may end the search's results.
        const ComPtr<CellCtl> self(this);
        return ApiCall([&] {
            BaseViewThreadContext& context = m_view.Get();
            FeedbackRepository* repository = context.GetFeedbackRepository();
            if (RequireText(link) != kLink || !repository)
                return S_FALSE;
            m_invitation.open(context, *repository);
            return S_OK;
        });
    }

private:
    const ViewLink m_view;
    const Invitation& m_invitation;
};

using IGenerator = VeskHidden::IStdDirectoryCustomCardGeneratorController;

class CardGenerator final : public Object<IGenerator> {
public:
    using FindInvitation = const Invitation* (*)(ICriteriaSet* criteria);

    CardGenerator(BaseViewThreadContext& context, FindInvitation findInvitation)
        : m_context(context), m_findInvitation(findInvitation) {}

    HRESULT MakeLeadingCard(ICriteriaSet*, LONG, LONG, IDirectoryViewCellController** cell) override {
        return ApiCall(cell, [] { return S_FALSE; });
    }

    HRESULT MakeTrailingCard(ICriteriaSet* criteria, LONG, LONG, IDirectoryViewCellController** cell) override {
        if (!criteria)
            return E_INVALIDARG;
        return ApiResult(cell, [&] {
            const Invitation* invitation = m_context.IsFeedbackEnabled() ? m_findInvitation(criteria) : nullptr;
            return FalseIfNull(
                invitation ? MakeObject<CellCtl>(m_context, *invitation).As<IDirectoryViewCellController>() : nullptr);
        });
    }

private:
    BaseViewThreadContext& m_context;
    const FindInvitation m_findInvitation;
};

} // namespace

ComPtr<IGenerator> CreateOrgCardGenerator(BaseViewThreadContext& context) {
    return MakeObject<CardGenerator>(context, FindOrgInvitation);
}

ComPtr<IGenerator> CreateTransportCardGenerator(BaseViewThreadContext& context) {
    return MakeObject<CardGenerator>(context, FindTransportInvitation);
}

} // namespace Feedback
