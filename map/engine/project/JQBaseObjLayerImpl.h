#pragma once

#include "map/engine/data/JQDBTable.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/engine/project/IJQObject.h"

namespace jqMap {

/// A range of scale denominators; a limit of 0 is none.
struct ScaleRange {
    bool Contains(int scale) const { return scale >= minimum && (maximum == 0 || scale <= maximum); }

    int minimum = 0;
    int maximum = 0;
};

/// What all layers share: identity, nesting, visibility and the table. It draws and finds nothing itself.
class JQBaseObjLayerImpl : public IJQMapLayer, public IJQObject {
public:
    explicit JQBaseObjLayerImpl(IJQMapProject& project) : m_project(project) {}

    /// Reads the attributes, then makes the nested layers.
    void Load(const XmlNode& node, IJQObjectFactory& factory) override;

    int GetId() const override { return m_id; }
    const std::string& GetCode() const override { return m_code; }
    const std::string& GetName() const override { return m_name; }
    const std::string& GetTableName() const override { return m_tableName; }
    const std::string& GetImageName() const { return m_imageName; }
    IJQMapProject& GetProject() const override { return m_project; }

    IJQMapLayer* GetParent() const override { return m_parent; }
    const Layers& GetSubLayers() const override { return m_subLayers; }
    bool IsSameOrAncestorOf(const IJQMapLayer& layer) const override;

    Visibility IsVisible(bool withSubLayers) const override;
    void SetVisible(bool visible, bool withSubLayers) override;
    int GetMinScale() const override { return m_scales.minimum; }
    int GetMaxScale() const override { return m_scales.maximum; }
    bool IsVisibleAtScale(int scale) const override { return m_scales.Contains(scale); }
    bool IsLabelVisibleAtScale(int) const override { return false; }
    bool IsSelectable() const override { return m_selectable; }
    /// Whether the layer and those above it are switched on, and the scale is one of its own.
    bool IsShownAt(int scale) const;

    bool Is3D() const override { return false; }
    void Set3D(bool on, bool withSubLayers) override;
    bool Is3DPossible(IJQDevice&) const override { return false; }
    bool HasSymbolKind(int) const override { return false; }
    int GetSymbolCode(int) const override { return 0; }

    bool DrawsInMarkerPass() const override { return false; }
    bool DrawsAfterLabels() const override { return false; }
    void CollectLabels(IJQDevice&, LabelLayout&) override {}
    bool Covers(const GeoObject&, IJQDevice&, const tagGeoPoint&) override { return false; }

    const GeoObject* GetObject(std::uint32_t objectId) override;
    bool HasObject(std::uint32_t objectId) override;
    void AddBounds(std::uint32_t objectId, GeoRect& bounds) override;
    std::size_t QueryObjects(const GeoRect& rect, const std::function<void(const GeoObject&)>& visit) override;

protected:
    /// For a layer that the program adds: it has no tag and no table.
    JQBaseObjLayerImpl(IJQMapProject& project, int id, std::string name)
        : m_project(project), m_id(id), m_name(std::move(name)) {}

    /// The node has the inherited attributes too.
    virtual void LoadAttributes(const XmlNode& node);

    /// Null when the map has no such table; the layer is then empty.
    jqcmp::JQDBTable* GetTable() const { return m_table; }
    /// The records whose bounds meet the rectangle.
    std::vector<jqcmp::JQRecord> FindRecords(const GeoRect& rect) const;

private:
    IJQMapProject& m_project;
    JQBaseObjLayerImpl* m_parent = nullptr;
    Layers m_subLayers;
    jqcmp::JQDBTable* m_table = nullptr;
    int m_id = 0;
    std::string m_code;
    std::string m_name;
    std::string m_tableName;
    std::string m_imageName;
    ScaleRange m_scales;
    bool m_visible = true;
    bool m_selectable = true;
};

/// The rectangle grown on every side by that many map units, as far as coordinates reach.
GeoRect Inflated(const GeoRect& rect, double margin);

GeoRect VisibleRectOf(IJQDevice& device);

/// Where a point of that height is drawn while the buildings are raised.
tagGeoPoint RaisedPoint(const IJQMapProject& project, tagGeoPoint point, int height);

/// No roof is drawn farther from its ground plan, in map units.
constexpr int kMaxRaise = 10000;

} // namespace jqMap
