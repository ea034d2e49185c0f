#pragma once

#include "platform/Types.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace jqMap {

class GeoObject;
class GeoRect;
class IJQDevice;
class IJQMapProject;
class LabelLayout;
struct tagGeoPoint;

/// Where the project is being drawn.
enum class DrawTarget { Screen, ForeignDC, OutputDevice };

enum class Highlight { None, Selected, Identified };

class IJQMapLayer;

class IIdentifyCallback {
public:
    /// Gets each object found; answers whether the search goes on.
    virtual bool OnObject(const GeoObject& object) = 0;
    /// The layer that is about to be asked, when a project asks several.
    virtual void OnLayer(IJQMapLayer& /*layer*/) {}

protected:
    ~IIdentifyCallback() = default;
};

/// One layer of a map project. Objects that it hands out belong to the map's data and live as long as the project.
class IJQMapLayer {
public:
    using Layers = std::vector<std::unique_ptr<IJQMapLayer>>;
    enum Visibility { kHidden, kVisible, kPartlyVisible };

    virtual ~IJQMapLayer() = default;

    virtual int GetId() const = 0;
    /// The tag, such as "UMLRHOUS"; may be empty.
    virtual const std::string& GetCode() const = 0;
    virtual const std::string& GetName() const = 0;
    virtual const std::string& GetTableName() const = 0;
    virtual IJQMapProject& GetProject() const = 0;

    virtual IJQMapLayer* GetParent() const = 0;
    virtual const Layers& GetSubLayers() const = 0;
    /// Whether the given layer is this one or lies below it.
    virtual bool IsSameOrAncestorOf(const IJQMapLayer& layer) const = 0;

    /// kPartlyVisible only with sub-layers, when some of them are hidden.
    virtual Visibility IsVisible(bool withSubLayers) const = 0;
    virtual void SetVisible(bool visible, bool withSubLayers) = 0;
    virtual int GetMinScale() const = 0;
    virtual int GetMaxScale() const = 0;
    virtual bool IsVisibleAtScale(int scale) const = 0;
    virtual bool IsLabelVisibleAtScale(int scale) const = 0;
    virtual bool IsSelectable() const = 0;

    virtual bool Is3D() const = 0;
    virtual void Set3D(bool on, bool withSubLayers) = 0;
    virtual bool Is3DPossible(IJQDevice& device) const = 0;
    /// Whether its buildings stand raised in a picture on that device.
    bool IsRaised(IJQDevice& device) const { return Is3D() && Is3DPossible(device); }

    /// Kinds: 0 point, 1 line, 2 area, 3 text.
    virtual bool HasSymbolKind(int kind) const = 0;
    virtual int GetSymbolCode(int kind) const = 0;

    /// The project draws its ordinary layers, then all labels, then the marker layers, then those after labels.
    virtual bool DrawsInMarkerPass() const = 0;
    virtual bool DrawsAfterLabels() const = 0;
    virtual void Draw(IJQDevice& device, DrawTarget target) = 0;
    virtual void CollectLabels(IJQDevice& device, LabelLayout& labels) = 0;
    virtual void DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) = 0;
    /// What its marks cover, in pixels of the device, which may show another part of the map than the window. Logos
    /// leave it free.
    virtual std::vector<RECT> GetReservedPlaces(IJQDevice&) { return {}; }

    /// Null when the layer's table has no such object.
    virtual const GeoObject* GetObject(std::uint32_t objectId) = 0;
    /// Without reading its shape, where the layer can tell.
    virtual bool HasObject(std::uint32_t objectId) { return GetObject(objectId) != nullptr; }
    /// Widens the bounds to hold the object, whose shape is read only where it may reach beyond them.
    virtual void AddBounds(std::uint32_t objectId, GeoRect& bounds) = 0;
    /// Visits the objects whose bounds meet the rectangle, shown or not, and returns their number.
    virtual std::size_t QueryObjects(const GeoRect& rect, const std::function<void(const GeoObject&)>& visit) = 0;
    /// Reports the shown, selectable objects at the point: an area from inside, a point by its symbol, a line within
    /// the tolerance (map units). False when it reported any.
    virtual bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                          IIdentifyCallback& callback) = 0;
    /// For a click on what the layer has drawn there, before its object is identified; true when that is all.
    virtual bool TakeClick(const tagGeoPoint& /*point*/) { return false; }
    /// Whether the object, drawn by DrawObject, covers the point. This holds at scales that hide the layer too.
    virtual bool Covers(const GeoObject& object, IJQDevice& device, const tagGeoPoint& point) = 0;
};

} // namespace jqMap
