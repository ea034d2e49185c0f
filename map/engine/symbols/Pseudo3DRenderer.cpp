#include "map/engine/symbols/Pseudo3DRenderer.h"

#include "map/engine/device/GraphLib.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/SelectionSetImpl.h"

#include <algorithm>

namespace jqMap {

void Pseudo3DRenderer::BeginFrame(IJQMapProject* project, GraphLib& library, IJQDevice& device, bool ordered) {
    m_project = project;
    m_library = &library;
    m_device = &device;
    m_ordered = ordered;
    Forget();
}

void Pseudo3DRenderer::Forget() {
    m_buildings.clear();
    m_cellIndex.clear();
    m_drawOrder.clear();
    m_waiters.clear();
    m_ready.clear();
}

BuildingColours Pseudo3DRenderer::ColoursOf(const GeoObject& object, const IJQMapLayer& layer) const {
    if (!m_project)
        return {};
    const AreaFill& fill = m_library->Find(kAreaSymbol, layer.GetSymbolCode(kAreaSymbol)).GetAreaSymbol().GetFill();
    const COLORREF outline = m_library->Find(kLineSymbol, fill.outlineCode).GetLineSymbol().GetPen().lopnColor;
    const SelectionSetImpl& selections = m_project->GetSelectionSet();
    if (selections.IsCurrentObject(layer.GetId(), object.GetObjectId()))
        return {static_cast<COLORREF>(m_project->GetParam(kParamIdentifyColour)), outline};
    const SelectionImpl* selection = selections.FindSelection(layer.GetId(), object.GetObjectId());
    return {selection ? selection->GetColor() : fill.brush.lbColor, outline};
}

int Pseudo3DRenderer::AddBuilding(const GeoObject& object, const BuildingColours& colours, int sortValue) {
    const int index = static_cast<int>(m_buildings.size());
    m_buildings.push_back({Block(object.GetParts(), m_project), colours});
    m_drawOrder.emplace_back(sortValue, index);
    return index;
}

void Pseudo3DRenderer::AddObject(const GeoObject& object, const BuildingColours& colours) {
    const int index = AddBuilding(object, colours, object.y1);
    // Only ground can be covered, so the roof has no part in the key.
    m_cellIndex.emplace_back(CellKey(object.x1, object.x2, object.y1, object.y2), index);
}

void Pseudo3DRenderer::AddOrderedObject(const GeoObject& object, const IJQMapLayer& layer, int order) {
    AddBuilding(object, ColoursOf(object, layer), order);
}

void Pseudo3DRenderer::AddOrderedObject(const GeoObject& object, const BuildingColours& colours, int order) {
    AddBuilding(object, colours, order);
}

void Pseudo3DRenderer::Render() {
    if (m_buildings.empty() || !DeviceContextOf(*m_device) || !m_device->GetTransform())
        return Forget();
    std::ranges::sort(m_cellIndex);
    std::ranges::sort(m_drawOrder);
    m_library->ReleaseObjects(*m_device);

    BuildingPainter painter(*m_device, m_project);
    if (m_ordered)
        for (const auto& [value, building] : m_drawOrder)
            Draw(painter, building);
    else
        RenderByOcclusion(painter);
    Forget();
}

void Pseudo3DRenderer::RenderByOcclusion(BuildingPainter& painter) {
    for (const auto& [value, building] : m_drawOrder) {
        FindCovered(building);
        if (m_buildings[building].waitsFor > 0)
            continue;
        Draw(painter, building);
        ReleaseWaiters(building);
    }
    DrawReady(painter);
    BreakCycles(painter);
}

void Pseudo3DRenderer::FindCovered(int building) {
    const GeoRect& box = m_buildings[building].block.box;
    CoverCells(box.x1, box.x2, box.y1, box.y2, m_cover);
    const auto visit = [&](auto from, std::uint64_t low, std::uint64_t high) {
        if (from != m_cellIndex.end() && from->first < low)
            from = std::ranges::lower_bound(from, m_cellIndex.end(), low, {}, &CellEntry::first);
        for (; from != m_cellIndex.end() && from->first <= high; ++from)
            WaitIfCovering(building, from->second);
        return from;
    };
    auto position = m_cellIndex.begin();
    for (const std::uint64_t key : m_cover.ancestors)
        position = visit(position, key, key);
    position = m_cellIndex.begin();
    for (const KeyRange& range : m_cover.ranges)
        position = visit(position, range.low, range.high);
}

void Pseudo3DRenderer::WaitIfCovering(int building, int other) {
    BuildingEntry& front = m_buildings[building];
    BuildingEntry& behind = m_buildings[other];
    if (behind.drawn || other == building || !Occludes(front.block, behind.block, m_project))
        return;
    ++front.waitsFor;
    m_waiters.push_back({building, behind.firstWaiter});
    behind.firstWaiter = static_cast<int>(m_waiters.size()) - 1;
}

void Pseudo3DRenderer::Draw(BuildingPainter& painter, int building) {
    BuildingEntry& entry = m_buildings[building];
    if (!std::exchange(entry.drawn, true))
        painter.DrawEntry(entry.block.parts, entry.colours);
}

void Pseudo3DRenderer::ReleaseWaiters(int building) {
    const int first = std::exchange(m_buildings[building].firstWaiter, kNone);
    for (int link = first; link != kNone; link = m_waiters[link].next)
        if (--m_buildings[m_waiters[link].building].waitsFor == 0)
            m_ready.push_back(m_waiters[link].building);
}

void Pseudo3DRenderer::DrawReady(BuildingPainter& painter) {
    while (!m_ready.empty()) {
        m_drawing.swap(m_ready);
        m_ready.clear();
        std::ranges::sort(m_drawing);
        for (const int building : m_drawing) {
            Draw(painter, building);
            ReleaseWaiters(building);
        }
    }
}

void Pseudo3DRenderer::BreakCycles(BuildingPainter& painter) {
    for (const auto& [value, building] : m_drawOrder) {
        Draw(painter, building);
        ReleaseWaiters(building);
        DrawReady(painter);
    }
}

} // namespace jqMap
