#pragma once

#include "map/engine/symbols/buildings/BuildingPainter.h"
#include "map/engine/symbols/buildings/QuadtreeCells.h"

namespace jqMap {

class GeoObject;
class GraphLib;
class IJQMapLayer;

/// Collects the buildings of one layer and draws them as blocks, the farthest first. Needs a map whose y grows south.
class Pseudo3DRenderer {
public:
    /// In ordered mode the values of AddOrderedObject alone settle what covers what. The project may be null.
    void BeginFrame(IJQMapProject* project, GraphLib& library, IJQDevice& device, bool ordered);

    /// The object must live until Render has returned. The layer's area symbol and the selection give its colours.
    void AddObject(const GeoObject& object, const IJQMapLayer& layer) { AddObject(object, ColoursOf(object, layer)); }
    void AddObject(const GeoObject& object, const BuildingColours& colours);
    void AddOrderedObject(const GeoObject& object, const IJQMapLayer& layer, int order);
    void AddOrderedObject(const GeoObject& object, const BuildingColours& colours, int order);

    /// Draws what has been added and forgets it.
    void Render();

private:
    static constexpr int kNone = -1;

    struct BuildingEntry {
        Block block;
        BuildingColours colours;
        bool drawn = false;
        int waitsFor = 0;        ///< how many must be drawn before it
        int firstWaiter = kNone; ///< in m_waiters
    };

    /// A link in the list of those that wait for one building.
    struct Waiter {
        int building;
        int next;
    };

    using CellEntry = std::pair<std::uint64_t, int>;

    BuildingColours ColoursOf(const GeoObject& object, const IJQMapLayer& layer) const;
    int AddBuilding(const GeoObject& object, const BuildingColours& colours, int sortValue);
    void Forget();
    void RenderByOcclusion(BuildingPainter& painter);
    void FindCovered(int building);
    void WaitIfCovering(int building, int other);
    void Draw(BuildingPainter& painter, int building);
    void ReleaseWaiters(int building);
    void DrawReady(BuildingPainter& painter);
    void BreakCycles(BuildingPainter& painter);

    IJQMapProject* m_project = nullptr;
    GraphLib* m_library = nullptr;
    IJQDevice* m_device = nullptr;
    bool m_ordered = false;
    std::vector<BuildingEntry> m_buildings;
    std::vector<CellEntry> m_cellIndex;
    std::vector<std::pair<int, int>> m_drawOrder;
    std::vector<Waiter> m_waiters;
    std::vector<int> m_ready;
    std::vector<int> m_drawing;
    CellCover m_cover;
};

} // namespace jqMap
