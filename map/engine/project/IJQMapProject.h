#pragma once

#include "map/engine/project/IJQMapLayer.h"

namespace jqMap {

class GraphLib;
class RasterIconTable;
class SelectionSetImpl;

namespace jqcmp {
class JQDatabase;
}

/// Indexes of IJQMapProject::GetParam.
enum ProjectParam {
    kParamSelectionColour = 2,
    kParamIdentifyLineColour = 3,
    kParamIdentifyColour = 4,
    kParamIdentifyTolerance = 7, ///< pixels
    kParamBackground = 8,
    kParamInvertWheel = 9,
    kParamFreeZoomRect = 10, ///< the zoom frame does not keep the window's proportions
    kParamBitmapPanning = 11,
    kParamAnimatedNavigation = 12,
    kParamCount = 13,
};

class INotifyDrawing {
public:
    /// Asked after each layer.
    virtual bool ShouldStop() = 0;

protected:
    ~INotifyDrawing() = default;
};

/// One attribute of a map object, as shown to people.
struct ObjectField {
    std::wstring title;
    std::wstring value;
};

/// A city's map: its data, symbols, layers and selection. For one thread at a time.
/// Operations that read the data raise jqcmp::JqException or std::exception when it is damaged.
class IJQMapProject {
public:
    virtual ~IJQMapProject() = default;

    virtual int GetStartScale() const = 0;
    virtual GeoRect GetExtent() const = 0;
    /// Where the axis points on a device: 1 up, 2 right, 4 down, 8 left.
    virtual int GetXAxisCode() const = 0;
    virtual int GetYAxisCode() const = 0;
    /// Metres per map unit.
    virtual double GetUnitFactor() const = 0;
    /// How far a roof of that height moves to the right (x) and upwards (y).
    virtual tagGeoPoint GetHeightOffset(int height) const = 0;

    /// An index outside ProjectParam's range reads as 0 and cannot be set.
    virtual int GetParam(int index) const = 0;
    virtual void SetParam(int index, int value) = 0;
    /// Returns the previous value.
    virtual bool SetFastDrawing(bool fast) = 0;
    virtual bool IsFastDrawing() const = 0;

    virtual jqcmp::JQDatabase& GetDatabase() = 0;
    virtual GraphLib& GetGraphLib() = 0;
    virtual RasterIconTable& GetRasterIcons() = 0;
    virtual SelectionSetImpl& GetSelectionSet() = 0;

    /// The top-level layers in drawing order.
    virtual const IJQMapLayer::Layers& GetLayers() const = 0;
    /// By tag, compared exactly; null when there is none.
    virtual IJQMapLayer* GetLayerByName(std::string_view code, bool withSubLayers = true) const = 0;
    virtual IJQMapLayer* GetLayerById(int id) const = 0;

    /// A copy for the caller; null when the layer or the object is unknown.
    virtual std::unique_ptr<GeoObject> GetObject(int layerId, std::uint32_t objectId) = 0;
    /// The object's shown fields other than its shape, in the table's order; a null value is an empty text.
    virtual std::vector<ObjectField> GetObjectFields(int layerId, std::uint32_t objectId) = 0;

    /// Draws over what the device holds.
    virtual void Draw(IJQDevice& device, DrawTarget target, INotifyDrawing* progress = nullptr) = 0;
    /// Those of its visible layers.
    virtual std::vector<RECT> GetReservedPlaces(IJQDevice& device) = 0;
    /// Asks the visible layers from the topmost down and stops at the first that finds something; then false.
    virtual bool Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                          IIdentifyCallback& callback) = 0;
};

} // namespace jqMap
