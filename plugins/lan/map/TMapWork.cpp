#include "plugins/lan/map/TMapWork.h"

#include "platform/windows/WaitCursor.h"
#include "plugins/lan/directory/TCardCtr.h"
#include "plugins/lan/map/TMapCtr.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

constexpr LONG kMargin = 10;

/// Not when they share an edge.
bool Contains(const TMapRectRec& outer, const TMapRectRec& inner) {
    return outer.MinX < inner.MinX && outer.MinY < inner.MinY && outer.MaxX > inner.MaxX && outer.MaxY > inner.MaxY;
}

/// With a margin, unless that leaves the map.
TMapRectRec WithMargin(const TJQMap& map, const TMapRectRec& rect) {
    const double margin = map.Device.DeviceToMapMeasure(kMargin);
    const TMapRectRec grown{rect.MinX - margin, rect.MinY - margin, rect.MaxX + margin, rect.MaxY + margin};
    const TMapRectRec whole = map.FullExtent();
    const bool fits =
        grown.MinX >= whole.MinX && grown.MinY >= whole.MinY && grown.MaxX <= whole.MaxX && grown.MaxY <= whole.MaxY;
    return fits ? grown : rect;
}

/// A map that already shows some of the buildings stays, unless it shows them all.
void BringIntoView(TJQMap& map, const std::vector<ComPtr<IFeature>>& buildings) {
    const TMapRectRec visible = map.VisibleRect();
    bool isSomeVisible = false;
    std::vector<TMapPointRec> corners;
    for (const ComPtr<IFeature>& building : buildings) {
        const TMapRectRec rect = MapRectFromIntf(Ask(building, &IFeature::get_BoundRect).Get());
        isSomeVisible = isSomeVisible || MapRectIntersects(rect, visible);
        corners.push_back(MapRectMin(rect));
        corners.push_back(MapRectMax(rect));
    }

    const TMapRectRec covered = MapRectOfPoints(corners);
    if (buildings.empty() || (isSomeVisible && !Contains(visible, covered)))
        map.Invalidate(true);
    else
        map.SetMapVisibleRect(WithMargin(map, covered), false);
}

} // namespace

void TMapWork::Init(TLansFileRec& lans, TJQRasterSetEdit& images) {
    m_lans = &lans;
    m_highlightedMark = images.GetRaster(L"r_lumolan_netrot2");
    m_controller = Create<TMapCtr>(m_view, lans, images.RasterSet, [this](TCardRec& card) { SelectNoZoom(card); });

    m_block = Create<TJQMapInfoLayerBlock>();
    m_block->Tag = L"LumoLan2.InfoBlock";
    m_block->Caption = L"Компьютерные сети";
    m_block->Desc = L"Отображение результатов запроса по справочнику компьютерных сетей.";
    m_block->Placement = L"2010LumoLan2Block:1";
    m_block->Icon = images.GetRaster(L"r_lumolan_netrot1");
    m_block->Controller = m_controller;
    if (const auto layer = m_view.Map().Layers.BuildingsInfoLayer())
        Tell(layer, &IMapInfoLayer::Register, m_block);
}

void TMapWork::Done() noexcept {
    if (!m_lans)
        return;
    ApiCall([&] { Unselect(); });
    // The controller goes with its block.
    ApiCall([&] {
        if (const auto layer = m_view.Map().Layers.BuildingsInfoLayer())
            Tell(layer, &IMapInfoLayer::Unregister, m_block);
    });
    ReleaseImplementor(m_block);
    ReleaseImplementor(m_controller);
    m_highlightedMark = nullptr;
    m_lans = nullptr;
}

void TMapWork::Select(TCardRec& card) {
    if (m_lans)
        BringIntoView(m_view.Map(), ShowCoverage(card));
}

void TMapWork::SelectNoZoom(TCardRec& card) {
    if (!m_lans)
        return;
    ShowCoverage(card);
    m_view.Map().Invalidate(true);
}

std::vector<ComPtr<IFeature>> TMapWork::ShowCoverage(TCardRec& card) {
    Unselect();
    TJQMap& map = m_view.Map();
    m_selection = map.GetSelection(L"LumoLan2.Selection", true);
    Tell(m_selection, &ISelection::put_Color, Ask(map.GetSelection(L"", true), &ISelection::get_Color));
    SelectOffice2(card);
    m_selectedCard = &card;

    const WaitCursor busy;
    const auto table = m_view.DataBase().GetTable(EDBTable::dbtMapBuilding);
    std::vector<ComPtr<IFeature>> buildings;
    for (const TAddressRec& address : card.Connections) {
        const TNumberRec* const number = m_lans->Addresses.Find(address);
        ComPtr<IDataRow> row;
        // The table refuses a building that isn't known.
        if (number)
            table->GetRecord(number->FeaId, row.Receive());
        if (auto building = row.As<IFeature>()) {
            Tell(m_selection, &ISelection::AddFeature, building);
            buildings.push_back(std::move(building));
        }
    }
    return buildings;
}

void TMapWork::Unselect() {
    if (TCardRec* const card = std::exchange(m_selectedCard, nullptr)) {
        UnselectOffice(*card);
        if (card->Link && card->Link->Visible())
            SelectOffice(*card);
    }
    if (const auto selection = std::exchange(m_selection, nullptr))
        Tell(selection, &ISelection::RemoveAllFeatures);
}

void TMapWork::Unselect(const TCardRec& card) {
    if (m_selectedCard == &card)
        Unselect();
}

// The program refuses a building that isn't known.

void TMapWork::SelectOffice(const TCardRec& card) {
    ForEachOffice(card, [](IMapInfoLayerFiller2& marks, LONG building) { marks.AddByID(building); });
}

void TMapWork::SelectOffice2(const TCardRec& card) {
    ForEachOffice(
        card, [&](IMapInfoLayerFiller2& marks, LONG building) { marks.AddByID2(building, m_highlightedMark.Get()); });
}

void TMapWork::UnselectOffice(const TCardRec& card) {
    ForEachOffice(card, [](IMapInfoLayerFiller2& marks, LONG building) { marks.RemoveByID(building); });
}

void TMapWork::UnselectAllOffices() {
    if (m_block && m_block->Filler)
        m_block->Filler->RemoveAll();
}

template <class Action>
void TMapWork::ForEachOffice(const TCardRec& card, Action act) const {
    if (!m_block || !m_block->Filler)
        return;
    for (const TBranchRec& office : card.Branches)
        if (const TNumberRec* const number = m_lans->Addresses.Find(office.Address))
            act(*m_block->Filler.Get(), number->FeaId);
}

} // namespace LumoLan
