#pragma once

#include "map/engine/data/JQDatabase.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/device/RasterIconTable.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/engine/project/TableInfo.h"

#include <array>
#include <unordered_set>

namespace Tesvil {
class file_view;
}

namespace Platform {
class SharedWork;
}

namespace jqMap {

struct WrittenLabels;

class JQMapProjectImpl : public IJQMapProject {
public:
    JQMapProjectImpl();
    ~JQMapProjectImpl() override;

    /// Opens the map that lies in this stretch of a city file and loads it. 0 on success; 1 on any failure, which
    /// is logged, is told by GetOpenError and leaves the project empty.
    int OpenFromHandle(const Tesvil::file_view& map, IJQObjectFactory& factory);
    const std::string& GetOpenError() const { return m_openError; }
    /// Builds layers and symbols from the data base, which is open. Once for each opening.
    void Load(IJQObjectFactory& factory);

    const std::string& GetName() const { return m_name; }
    int GetStartScale() const override { return m_startScale; }
    GeoRect GetExtent() const override { return m_extent; }
    int GetXAxisCode() const override { return m_xAxis; }
    int GetYAxisCode() const override { return m_yAxis; }
    double GetUnitFactor() const override { return m_unitFactor; }
    tagGeoPoint GetHeightOffset(int height) const override;

    int GetParam(int index) const override;
    void SetParam(int index, int value) override;
    bool SetFastDrawing(bool fast) override;
    bool IsFastDrawing() const override { return m_fastDrawing; }
    /// Names are drawn unless this switches them off.
    void SetLabelsShown(bool shown) { m_labelsShown = shown; }

    jqcmp::JQDatabase& GetDatabase() override { return m_database; }
    GraphLib& GetGraphLib() override { return m_graphLib; }
    RasterIconTable& GetRasterIcons() override { return m_rasterIcons; }
    SelectionSetImpl& GetSelectionSet() override { return m_selection; }

    const IJQMapLayer::Layers& GetLayers() const override { return m_layers; }
    IJQMapLayer* GetLayerByName(std::string_view code, bool withSubLayers = true) const override;
    IJQMapLayer* GetLayerById(int id) const override;

    /// One that no layer of the project has, and that has not been given out before.
    int NewLayerId();
    /// Adds a top-level layer just before another in the drawing order, or else last. This and RemoveLayer may be
    /// called while a layer is being drawn or asked.
    IJQMapLayer& InsertLayer(std::unique_ptr<IJQMapLayer> layer, const IJQMapLayer* before = nullptr);
    /// Hands a top-level layer back, with none of its objects selected or identified any more; null for any other.
    std::unique_ptr<IJQMapLayer> RemoveLayer(const IJQMapLayer& layer);

    std::unique_ptr<GeoObject> GetObject(int layerId, std::uint32_t objectId) override;
    std::vector<ObjectField> GetObjectFields(int layerId, std::uint32_t objectId) override;

    void Draw(IJQDevice& device, DrawTarget target, INotifyDrawing* progress = nullptr) override;
    std::vector<RECT> GetReservedPlaces(IJQDevice& device) override;
    bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance, IIdentifyCallback& callback) override;

private:
    void Close();
    void LoadAttributes(const XmlNode& root);
    void LoadElement(const XmlNode& node, IJQObjectFactory& factory);
    void Register(IJQMapLayer& layer);
    void Unregister(const IJQMapLayer& layer);
    /// Whether a layer of the project hasn't been removed since.
    bool IsThere(const IJQMapLayer* layer) const { return m_allLayers.contains(layer); }
    bool IsFieldShown(const std::string& table, const jqcmp::JQFieldEntry& field) const;
    /// Returns what is left to do before they can be laid out. Another thread may do it meanwhile.
    std::function<void()> CollectLabels(IJQDevice& device, bool isMoving, std::span<const RECT> markers = {});
    /// As if there were no markers. Null if that fails.
    std::shared_ptr<const WrittenLabels> LayOutLabels(IJQDevice& device, Platform::SharedWork& seeking);
    /// Lays them out anew if there are none yet, or if the markers that have been drawn take their room.
    void DrawLabels(IJQDevice& device, std::span<const RECT> markers, std::shared_ptr<const WrittenLabels> labels);

    jqcmp::JQDatabase m_database;
    GraphLib m_graphLib;
    RasterIconTable m_rasterIcons;
    IJQMapLayer::Layers m_layers;
    // With the nested ones
    std::map<int, IJQMapLayer*> m_layersById;
    std::unordered_set<const IJQMapLayer*> m_allLayers;
    int m_lastLayerId = 0;
    std::map<std::string, std::unique_ptr<TableInfo>> m_tables;
    SelectionSetImpl m_selection{*this};
    std::unique_ptr<LabelLayout> m_labels;
    std::shared_ptr<const WrittenLabels> m_lastLabels; ///< of the last picture; null if markers took their room
    bool m_hadMarkers = false;

    std::string m_name = "Unnamed";
    std::string m_openError;
    GeoRect m_extent;
    int m_startScale = 10000;
    int m_xAxis = 2;
    int m_yAxis = 1;
    double m_unitFactor = 0.01;
    std::array<int, kParamCount> m_params{0, 0xFFFF, 0xFFFF, 255, 255, 255, 3, 3, 0xFFFFFF, 1, 1, 0, 1};
    bool m_fastDrawing = false;
    bool m_labelsShown = true;
};

/// An empty project. The pointer's end is what destroys it.
std::unique_ptr<JQMapProjectImpl> CreateMapProject();

/// The value of a text or integer field as people read it; empty for a null value and for other fields.
std::wstring GetFieldText(jqcmp::JQDBTable& table, std::uint32_t objectId, int field);

} // namespace jqMap
