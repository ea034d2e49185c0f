#include "directory/org/DirectoryOrg.h"

#include "api/idl/Criteria.h"
#include "api/util/rasters/RasterSets.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "directory/org/cards/OrgImages.h"
#include "directory/org/cells/BranchCallouts.h"
#include "directory/org/cells/OrgCellList.h"
#include "directory/org/map/CurrentState.h"
#include "directory/org/themes/StartThemes.h"
#include "strings/OrganisationText.h"

using namespace VeskCore;

namespace {

constexpr OwnDirectory::Page kPage{.tag = DirectoryCollection::kOrgPageTag,
                                   .placementCode = L"0010DirOrg",
                                   .caption = OrganisationText::kOrganisations,
                                   .description = OrganisationText::kOrganisationsTip,
                                   .icon = {51150, 51151},
                                   .countedAs = {OrganisationText::kOneOrganisation,
                                                 OrganisationText::kTwoOrganisations,
                                                 OrganisationText::kFiveOrganisations}};

/// What the history keeps of a search besides its cells.
class StoredResult final : public Object<IUnknown> {
public:
    explicit StoredResult(std::shared_ptr<const OrgSearchResult> stored) : result(std::move(stored)) {}

    const std::shared_ptr<const OrgSearchResult> result;
};

} // namespace

/// All that ends with the view, although cells may keep the directory longer.
struct DirectoryOrg::Parts {
    Parts(DirectoryOrg& directory, BaseViewThreadContext& context)
        : generator(&context.GetCity()), payments(context.GetCity()),
          images(VeskUtil::CreateRasterSetRO(MakeOrgImageMap(context.GetCity(), payments))),
          themes(context.GetCOMDatabase(), generator), callouts(directory), map(context.GetMapView()) {}

    OrgCardHtmlGenerator generator;
    PaymentType payments;
    ComPtr<IRasterSet> images;
    StartThemes themes;
    BranchCallouts callouts;
    CurrentState map;
};

DirectoryOrg::DirectoryOrg(BaseViewThreadContext& context)
    : ExtendedObject(context, kPage), m_parts(std::make_unique<Parts>(*this, context)) {}

DirectoryOrg::~DirectoryOrg() = default;

void DirectoryOrg::Close() {
    if (m_parts)
        m_parts->map.Close();
    m_shown = nullptr;
    m_parts = nullptr;
    OwnDirectory::Close();
}

DirectoryOrg::Parts& DirectoryOrg::GetParts() {
    if (!m_parts)
        throw Tesvil::exception("directory is closed");
    return *m_parts;
}

BranchCallouts& DirectoryOrg::GetBranchCallouts() {
    return GetParts().callouts;
}

DirectoryOrg::CurrentState& DirectoryOrg::GetCurrentState() {
    return GetParts().map;
}

OrgCardHtmlGenerator& DirectoryOrg::GetCardGenerator() {
    return GetParts().generator;
}

DirectoryOrg::PaymentType& DirectoryOrg::GetPaymentType() {
    return GetParts().payments;
}

StartThemes& DirectoryOrg::GetStartThemes() {
    return GetParts().themes;
}

ComPtr<IRasterSet> DirectoryOrg::GetImages() {
    return m_parts ? m_parts->images : nullptr;
}

bool DirectoryOrg::IsController(const ComPtr<IUnknown>& object) const {
    return object.As<IStdDirectoryCustomController>() || object.As<IStdDirectoryCustomFilterController>() ||
           OwnDirectory::IsController(object);
}

ComPtr<IDirectorySearchCursor> DirectoryOrg::Search(const ComPtr<ICriteriaSet>& criteria) {
    if (!criteria || Ask(criteria, &ICriteriaSet::get_Empty))
        return nullptr;
    return CreateCursor(criteria);
}

ComPtr<IDirectorySearchCursor> DirectoryOrg::CreateCursor(const ComPtr<ICriteriaSet>& criteria) {
    OrgCellList list = IsInitialSearch(criteria) ? ListStartPage(*this, criteria) : ListSearchResult(*this, criteria);
    Show(list.result, true);
    if (list.loneCard)
        ExpandLoneCell(list.loneCard);
    return CreateCellCursor(std::move(list.cells));
}

Variant DirectoryOrg::GetState() {
    return m_shown ? Variant(MakeObject<StoredResult>(m_shown).Get()) : Variant();
}

void DirectoryOrg::RestoreState(const Variant& state) {
    const auto* stored = state.vt == VT_UNKNOWN ? dynamic_cast<StoredResult*>(state.punkVal) : nullptr;
    Show(stored ? stored->result : nullptr, false);
}

void DirectoryOrg::ResetState() {
    Show(nullptr, false);
}

void DirectoryOrg::Show(std::shared_ptr<const OrgSearchResult> result, bool mayMoveMap) {
    m_shown = std::move(result);
    GetCurrentState().Show(m_shown, mayMoveMap);
}

void DirectoryOrg::OnOpenCardsChanged(const OrgSearchResult& result) {
    if (&result == m_shown.get())
        GetCurrentState().OnOpenCardsChanged();
}

void DirectoryOrg::OnFiltersApplied(const OrgSearchResult& result) {
    if (&result == m_shown.get())
        GetCurrentState().OnFiltersApplied();
    GetContext().GetDirectoryCollection().RefreshPages();
}

ComPtr<Private::IDirectoryInternal> CreateDirectoryOrg(BaseViewThreadContext& context) {
    return MakeObject<DirectoryOrg>(context);
}

ComPtr<DirectoryOrg> GetDirectoryOrg(BaseViewThreadContext& context) {
    const auto directory = context.GetDirectoryCollection().GetPageDirectory(DirectoryCollection::kOrgPageTag);
    return dynamic_cast<DirectoryOrg*>(directory.Get());
}
