#include "directory/own/OwnDirectory.h"

#include "api/idl/DirectoryHidden.h"
#include "api/idl/Rasters.h"
#include "api/util/AskOrNothing.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "core/Exceptions.h"
#include "core/text/Counts.h"
#include "platform/objects/Additions.h"

#include <algorithm>

using namespace VeskCore;

namespace {

using CardGenerator = VeskHidden::IStdDirectoryCustomCardGeneratorController;

CellControllers MakeCards(const std::vector<ComPtr<CardGenerator>>& generators,
                          decltype(&CardGenerator::MakeLeadingCard) make, ICriteriaSet* criteria, int count) {
    CellControllers cards;
    for (const ComPtr<CardGenerator>& generator : generators) {
        ComPtr<IDirectoryViewCellController> card;
        if ((generator.Get()->*make)(criteria, count, count, card.Receive()) == S_OK && card)
            cards.push_back(std::move(card));
    }
    return cards;
}

class CellCursor final : public Object<IDirectorySearchCursor> {
public:
    explicit CellCursor(CellControllers cells) : m_cells(std::move(cells)) {}

    HRESULT Next(IDirectoryViewCellController** cell) override {
        return ApiCall(cell, [&] {
            if (m_next == m_cells.size())
                return S_FALSE;
            *cell = m_cells[m_next++].Detach();
            return S_OK;
        });
    }

private:
    CellControllers m_cells;
    std::size_t m_next = 0;
};

} // namespace

OwnDirectory::OwnDirectory(BaseViewThreadContext& context, const Page& page) : m_context(&context), m_page(page) {
    Set(page.tag, page.caption, page.description);
}

BaseViewThreadContext& OwnDirectory::GetContext() const {
    if (!m_context)
        throw Tesvil::exception("directory is closed");
    return *m_context;
}

City& OwnDirectory::GetCity() const {
    return GetContext().GetCity();
}

void OwnDirectory::Close() {
    m_controllers.clear();
    m_context = nullptr;
}

CellControllers OwnDirectory::MakeLeadingCards(const ComPtr<ICriteriaSet>& criteria, int count) const {
    return MakeCards(GetControllers<CardGenerator>(), &CardGenerator::MakeLeadingCard, criteria.Get(), count);
}

CellControllers OwnDirectory::MakeTrailingCards(const ComPtr<ICriteriaSet>& criteria, int count) const {
    return MakeCards(GetControllers<CardGenerator>(), &CardGenerator::MakeTrailingCard, criteria.Get(), count);
}

ComPtr<IDirectoryViewCellController> OwnDirectory::MakeNoResultsCell(const std::wstring& templateName,
                                                                     LinkHandler onLink) const {
    const std::wstring sought = GetContext().GetDirectoryCollection().MakeSearchDescriptionText(false);
    return CreateNoResultsCell(GetCity(), sought, templateName, std::move(onLink));
}

void OwnDirectory::ExpandLoneCell(const ComPtr<IDirectoryViewCellController>& cell) const {
    const auto expandable = cell.As<IDirectoryExpandableViewCellController>();
    if (!AskOrNothing(expandable, &IDirectoryExpandableViewCellController::get_CanExpand))
        return;

    {
        const ScopedViewMark opensByItself(GetContext(), &ViewMarks::SetAdArticleAutoOpenMark);
        expandable->Expand();
    }
    ViewMarks(GetContext()).SetHighlightMark(true);
}

std::wstring OwnDirectory::FormatResultCount(int count) {
    const auto [one, few, many] = m_page.countedAs;
    return PluralCountText(count, LoadStringResource(one), LoadStringResource(few), LoadStringResource(many), false);
}

HRESULT OwnDirectory::get_Icon(IUnknown** icon) {
    return ApiResult(icon, [&] {
        if (!m_icon)
            m_icon = GetContext().GetRasterLoader().CreateRasterBag({m_page.icon.begin(), m_page.icon.end()});
        return m_icon;
    });
}

HRESULT OwnDirectory::get_PlacementCode(BSTR* code) {
    return ApiResult(code, [&] { return m_page.placementCode; });
}

bool OwnDirectory::IsController(const ComPtr<IUnknown>& object) const {
    return static_cast<bool>(object.As<CardGenerator>());
}

HRESULT OwnDirectory::RegisterController(IUnknown* controller) {
    return ApiCall([&] {
        GetContext();
        auto identity = QueryAs<IUnknown>(controller);
        if (!identity || !IsController(identity) || std::ranges::count(m_controllers, identity))
            return S_FALSE;
        m_controllers.push_back(std::move(identity));
        Platform::NoteAddition(*this, controller, [this, controller] { UnregisterController(controller); });
        return S_OK;
    });
}

HRESULT OwnDirectory::UnregisterController(IUnknown* controller) {
    return ApiCall([&] {
        if (!std::erase(m_controllers, QueryAs<IUnknown>(controller)))
            return S_FALSE;
        Platform::NoteRemoval(*this, controller);
        return S_OK;
    });
}

ComPtr<IDirectorySearchCursor> CreateCellCursor(CellControllers cells) {
    return MakeObject<CellCursor>(std::move(cells));
}

bool IsInitialSearch(const ComPtr<ICriteriaSet>& criteria) {
    const auto helper = VeskUtil::CreateDirectoryCriteriaHelper(criteria);
    return Ask(helper, &IDirectoryCriteriaHelper::get_Exists, SearchKeywords::searchkwd_initial_) &&
           Ask(helper, &IDirectoryCriteriaHelper::get_Criterion, SearchKeywords::searchkwd_initial_)
               .As(VT_BOOL)
               .boolVal &&
           Ask(helper, &IDirectoryCriteriaHelper::get_UsedAll);
}
