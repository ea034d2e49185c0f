#include "directory/org/map/CurrentState.h"

#include "core/log/Log.h"
#include "directory/org/FoundOrg.h"
#include "directory/org/map/FoundBuildingsBlock.h"
#include "directory/org/map/MapInfoController.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"

using Look = FoundBuildingsBlock::Look;

namespace {

/// The map comes to the first scale, if the buildings fit into that, unless it is no farther out than the second.
constexpr int kBuildingsScale = 5000;
constexpr int kFarthestBuildingsScale = 5500;

template <class Visit>
void ForEachBuildingOf(const FoundOrg& organisation, Visit visit) {
    for (std::size_t position = 0; organisation.visible && position < organisation.record.fils.size(); ++position)
        if (const std::uint32_t building = organisation.record.fils[position].map_oid)
            if (organisation.IsHit(position))
                visit(building);
}

void LogFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't show the found buildings: " << error.what();
}

} // namespace

DirectoryOrg::CurrentState::CurrentState(MapView& map)
    : m_controller(MakeObject<MapInfoController>(map.GetContext(), *this)),
      m_block(MakeObject<FoundBuildingsBlock>(m_controller)) {
    m_block->Register(map);
}

DirectoryOrg::CurrentState::~CurrentState() {
    Close();
}

void DirectoryOrg::CurrentState::Close() {
    if (const auto block = std::exchange(m_block, nullptr))
        block->Unregister();
    m_controller->Detach();
    m_hits.clear();
    m_result = nullptr;
}

MapView* DirectoryOrg::CurrentState::FindMap() const {
    return m_block ? m_block->FindMap() : nullptr;
}

void DirectoryOrg::CurrentState::Show(std::shared_ptr<const OrgSearchResult> result, bool mayMoveMap) {
    MapView* map = FindMap();
    if (!map)
        return;

    m_result = result && !result->isStartPage ? std::move(result) : nullptr;
    map->ShowRubricLogos(m_result ? m_result->rubric : 0);
    Refresh(mayMoveMap);
}

void DirectoryOrg::CurrentState::OnFiltersApplied() {
    Refresh(false);
}

void DirectoryOrg::CurrentState::OnOpenCardsChanged() try {
    if (FindMap())
        MarkOpenCards();
} catch (const std::exception& error) {
    LogFailure(error);
}

void DirectoryOrg::CurrentState::SetHighlight(bool opened, bool lastOpened) {
    m_highlightOpened = opened;
    m_highlightLastOpened = lastOpened;
    OnOpenCardsChanged();
}

void DirectoryOrg::CurrentState::Refresh(bool mayMoveMap) try {
    CollectHits();
    MapView* map = FindMap();
    if (!map)
        return;

    const bool moves = mayMoveMap && m_result && !IsInView(*map);
    MarkBuildings();
    MarkOpenCards();
    SelectBuildings(*map);
    if (moves && map->GetView().GetSelectionCount() > 0)
        ShowBuildings(*map);
} catch (const std::exception& error) {
    LogFailure(error);
}

void DirectoryOrg::CurrentState::CollectHits() {
    m_hits.clear();
    if (!m_result)
        return;

    for (const FoundOrg* organisation : m_result->organisations)
        ForEachBuildingOf(*organisation, [&](std::uint32_t at) {
            m_hits.push_back({at, organisation->record.adv, organisation});
        });
    std::ranges::stable_sort(m_hits, {}, &Hit::building);

    const auto same = [](const Hit& a, const Hit& b) {
        return a.building == b.building && a.organisation == b.organisation;
    };
    m_hits.erase(std::unique(m_hits.begin(), m_hits.end(), same), m_hits.end());
}

std::vector<const FoundOrg*> DirectoryOrg::CurrentState::GetOrganisations(std::uint32_t building) const {
    std::vector<const FoundOrg*> organisations;
    for (const Hit& hit : FindHits(building))
        organisations.push_back(hit.organisation);
    return organisations;
}

DirectoryOrg::CurrentState::BuildingHits DirectoryOrg::CurrentState::FindHits(std::uint32_t building) const {
    return std::ranges::equal_range(m_hits, building, {}, &Hit::building);
}

void DirectoryOrg::CurrentState::ForEachBuilding(const std::function<void(std::uint32_t, BuildingHits)>& visit) const {
    for (auto first = m_hits.begin(); first != m_hits.end();) {
        const auto last = std::find_if(first, m_hits.end(), [&](auto& hit) { return hit.building != first->building; });
        visit(first->building, {first, last});
        first = last;
    }
}

void DirectoryOrg::CurrentState::SelectBuildings(MapView& map) const {
    const int layer = map.GetLayerId(MapView::m_cstrLayNameHouse);
    map.ClearSelection();
    std::vector<std::uint32_t> buildings;
    ForEachBuilding([&](std::uint32_t building, BuildingHits) { buildings.push_back(building); });
    map.GetProject().GetSelectionSet().GetLayerSelection(nullptr)->AddMarked(layer, buildings);
    if (m_result && m_result->building != 0)
        map.SelectFeature(layer, m_result->building);
}

void DirectoryOrg::CurrentState::MarkBuildings() {
    m_highlighted.clear();
    m_block->RemoveAll();
    ForEachBuilding([this](std::uint32_t building, BuildingHits hits) { MarkAsUsual(building, hits); });
}

void DirectoryOrg::CurrentState::MarkAsUsual(std::uint32_t building, BuildingHits hits) {
    const bool advertised = std::ranges::any_of(hits, &Hit::advertised);
    m_block->Mark(building, advertised ? Look::Advertiser : Look::Plain);
}

void DirectoryOrg::CurrentState::MarkOpenCards() {
    for (const std::uint32_t building : std::exchange(m_highlighted, {}))
        MarkAsUsual(building, FindHits(building));
    if (!m_result)
        return;

    for (const FoundOrg* card : m_result->openCards) {
        const bool isLast = m_highlightLastOpened && card == m_result->openCards.back();
        if (!isLast && !m_highlightOpened)
            continue;
        ForEachBuildingOf(*card, [&](std::uint32_t building) {
            m_block->Mark(building, isLast ? Look::LastOpened : Look::Opened);
            m_highlighted.push_back(building);
        });
    }
}

void DirectoryOrg::CurrentState::ShowBuildings(MapView& map) const {
    map.ZoomToSelection(kBuildingsScale, kFarthestBuildingsScale);
    if (m_hits.empty() || IsAnyMarkSeen())
        return;
    // The marks stand on raised roofs, or the map ends here.
    jqMap::IJQMapView& view = map.GetView();
    if (const auto point = m_block->FindPoint(m_hits.front().building))
        view.SetExtent(view.GetRectForScale(*point, view.GetCurrentScale()));
}

bool DirectoryOrg::CurrentState::IsAnyMarkSeen() const {
    return std::ranges::any_of(m_hits, [&](const Hit& hit) { return m_block->IsMarkSeen(hit.building); });
}

bool DirectoryOrg::CurrentState::IsInView(MapView& map) const {
    if (m_result->building == 0)
        return IsAnyMarkSeen();

    // A house that was asked for must itself be seen: from close by, or well enough to have been clicked.
    const int layer = map.GetLayerId(MapView::m_cstrLayNameHouse);
    const bool wasClicked = map.GetProject().GetSelectionSet().IsCurrentObject(layer, m_result->building);
    return m_block->IsMarkSeen(m_result->building) &&
           (wasClicked || map.GetView().GetCurrentScale() <= kFarthestBuildingsScale);
}
