#pragma once

#include "api/util/Wrappers.h"
#include "map/view/IJQMapView.h"
#include "platform/windows/WindowObject.h"

#include <span>

class BaseViewThreadContext;
class CarRoutePath;
class City;
class IRoutePath;
class MapCallouts;
class MapCOMObject;
class MapInfoLayerDataTree;
class MapPanels;
class MesuareDlg;
class PublicTransportRoutePath;
class RasterLayerLegendItemCallback;
class RouteGraphic;
class StartExtent;

namespace jqMap {
class IJQMapLayer;
class JQMapProjectImpl;
} // namespace jqMap

namespace VeskCore {
struct ICallout;
struct IFeature;
struct IMapCoordinateTransformationGeo;
struct IMapInfoControllers;
struct IMapPoint;
struct IPopupMenu;
struct IPopupMenuMapViewContext;
} // namespace VeskCore

/// The map window of a base view: the engine's view over the city's map, with its panels and its menu. Directories,
/// commands, options and the plug-in API drive the map through it, on the UI thread.
///
/// Damaged map data that a message runs into are told to the user, and do not end the window; an operation that is
/// called from outside raises their error. Once the window is destroyed, operations change nothing on the screen.
class MapView final : public WindowObject {
public:
    static constexpr const char* m_cstrLayNameHouse = "UMLRHOUS";
    static constexpr const char* m_cstrLayNameStreet = "UMLRULIC";
    static constexpr const char* m_cstrLayNameAdm = "UMLRADM0";
    static constexpr const char* m_cstrLayNameEstate = "UMLRLREG";
    static constexpr const char* m_cstrLayNameTerritory = "UMLRPLCS";
    static constexpr const char* m_cstrLayNameCity = "UMLRCITY";
    static constexpr const char* m_cstrLayNameSight = "UMLRPOIS";
    static constexpr const char* m_cstrLayNameStop = "UMLROSTP";
    static constexpr const char* m_cstrLayNameRailwayStation = "UMLRJDST";
    /// The logos of single rubrics, each in a layer of its own below this one; and those that go with every rubric.
    static constexpr const char* m_cstrLayNameLogo = "LOGO";
    static constexpr const char* m_cstrLayNameLogoAllRubrics = "LOGOALLR";

    /// An object of a layer of City::GetNamedLayers.
    struct NamedLayerObject {
        std::uint32_t key = 0;
        int layerNumber = 0; ///< from 1
    };

    /// The end of the route that the next click sets.
    enum class StopToolMode { Start = 1, Finish = 2 };

    /// Opens the context's map, which nobody may have opened before, and throws when that fails. The context must have
    /// its frame, and outlive the object.
    explicit MapView(BaseViewThreadContext& context);
    ~MapView() override;

    /// Makes the visible child window; by now the context's GetMapView must give this object. The map shows what the
    /// user left, or else the whole city, whatever size the window gets, until it is first moved.
    /// Throws "Can't create map view".
    void Create(HWND parent, const RECT& rect);

    /// Once each after Create, in this order. The first gives the layers of markers their pictures, and throws at a
    /// damaged one; the second lists in the legend those that have an icon for it.
    void AttachDataExtensions();
    void AddRasterLayersToLegend();

    /// Keeps what the map shows for the city's next start.
    void SaveExtent() const;

    BaseViewThreadContext& GetContext() const { return m_context; }
    /// Whose map it is.
    City& GetCity() const { return m_city; }
    /// The map's layers that the user can switch. Ends with the context's legend.
    MapInfoLayerDataTree& GetLegend() const;
    jqMap::IJQMapView& GetView() const { return *m_view; }
    jqMap::JQMapProjectImpl& GetProject() const { return m_project; }

    // What is shown

    /// The map is drawn anew at the next paint.
    void RefreshMap();
    jqMap::GeoRect GetVisibleExtent() const;
    jqMap::GeoRect GetFullExtent() const;
    void ShowWholeMap();
    void SetAntialiasing(bool on);
    /// A city whose data do not allow raised houses stays flat.
    void SetHouses3D(bool on);
    void SetCalloutAutoSize(bool on);
    /// Of the object that was clicked.
    void SetHighlightColor(COLORREF colour);

    // Panels, and the dialog of the ruler and the search circle

    void ShowToolPanel(bool show);
    /// The zoom slider and the zoom button.
    void ShowNavigationPanels(bool show);
    /// In client coordinates, also while it is hidden.
    RECT GetToolPanelRect() const;
    /// After the window has been moved within its frame.
    void RepositionMeasureDialog();
    void OnFrameShow(bool shown);
    /// That dialog and the layers window, while something else stands in the map's place, and afterwards.
    void ShowToolWindows(bool show);

    // Tools

    /// With `focus`, also FocusIfActive.
    void SelectDefaultTool(bool focus);
    /// The map takes the keyboard if its frame is the application's main window.
    void FocusIfActive();
    int GetCurrentToolId() const;

    // Layers, by their tags

    /// Of a top-level layer; 0 when there is none.
    int GetLayerId(std::string_view name) const;
    /// 0 for a layer that is not among the named ones.
    int GetNamedLayerObjectId(std::string_view layerName, int key);

    /// Shows the logos of that rubric and those that go with every rubric, and hides all others.
    void ShowRubricLogos(std::uint32_t rubric);
    bool LogosVisible() const;
    /// Does not refresh the map.
    void HideLogos();

    // Selection. Each Select... replaces it and brings it into view; with `zoom` from close by.

    void SelectObjects(std::string_view layerName, std::uint32_t objectId, bool zoom);
    void SelectObjectVector(std::string_view layerName, std::span<const std::uint32_t> objectIds, bool zoom);
    void SelectNamedLayerObjects(std::span<const NamedLayerObject> objects, bool zoom);

    /// Clears the selection, to which SelectFeature then adds until the batch is ended.
    void BeginSelectionBatch();
    /// Adds the object, if there is one, and does not refresh the map.
    void SelectFeature(int layerId, std::uint32_t objectId);
    void EndSelectionBatch();
    void EndSelectionBatchAndZoom(int scale, int farthestScale);

    /// Brings the selected objects into view, or else the one that was clicked. From farther out than `farthestScale`
    /// the map comes to `scale`, if they fit into that. With scales of 0 it never zooms in.
    void ZoomToSelection(int scale, int farthestScale);
    /// Whether an object is selected or marked by a click, or lines of public transport are shown.
    bool CanClearSelection() const;
    /// With `clearTransport` those lines go too; the ends of their route stay.
    void ClearSelection(bool clearTransport = false);
    void SetSelectionColor(COLORREF colour);

    // The callouts of map objects. Each Show... gives the new one, for which the unpinned ones have closed; or null,
    // when there is nothing to tell. With `toggle`, an unpinned callout of the object that is in view only closes.

    ComPtr<VeskCore::ICallout> ShowCallout(VeskCore::IFeature* feature, VeskCore::IMapPoint* anchor, bool toggle);
    /// These two point at the object's centre.
    ComPtr<VeskCore::ICallout> ShowObjectCalloutById(int layerId, std::uint32_t objectId);
    ComPtr<VeskCore::ICallout> ShowObjectCallout(std::string_view layerName, std::uint32_t objectId);
    ComPtr<VeskCore::ICallout> ShowObjectCalloutAt(jqMap::tagGeoPoint anchor, int layerId, std::uint32_t objectId,
                                                   bool toggle);
    /// Of one that is closing, for the next callout of its layer.
    void RememberCalloutSize(VeskCore::ICallout* callout);
    /// Those who fill their tabs. Null until the window is made.
    ComPtr<VeskCore::IMapInfoControllers> GetMapInfoControllers() const;

    // The route

    /// Null in a city that has neither roads nor public transport, where the others show nothing.
    RouteGraphic* GetRouteGraphic() const { return m_routeGraphic.get(); }
    /// Null takes the route off the map.
    void ShowRoute(std::shared_ptr<IRoutePath> path, bool zoom);
    void ShowWholeRoute();
    /// Draws the path anew, at once.
    void RefreshRoute();
    /// The path that is shown, if it is of that kind; otherwise a new one that takes its place, or null without
    /// `create`.
    std::shared_ptr<CarRoutePath> GetCarRoutePath(bool create, bool reset);
    std::shared_ptr<PublicTransportRoutePath> GetTransportRoutePath(bool create, bool clearParts, bool clearPoints);
    void SetRouteGraphicColor(COLORREF colour, bool highlight);
    /// The tool sets one point, searches, and gives way to the default tool.
    void ActivateStopTool(StopToolMode mode);
    bool IsStopToolActive(StopToolMode mode) const;

    // The map's menu, as its commands see it while it is open

    /// Where the user opened it; nothing outside the menu. Throws when it was opened from the keyboard, and so stands
    /// for no place.
    std::optional<jqMap::tagGeoPoint> GetMenuPoint() const;
    bool IsMenuFromKeyboard() const;

    // The plug-in API. Each object is made on first request and kept.

    /// It answers E_FAIL once the window is destroyed.
    MapCOMObject& GetMapCOMObject();
    /// Throws once the window is destroyed.
    VeskCore::IPopupMenu& GetPopupMenu();
    /// Null when the city does not say where on the earth it lies.
    VeskCore::IMapCoordinateTransformationGeo* GetCoordinateTransformation();

private:
    class CMapNotifyConsumer;
    class SetStopTool;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Dispatch(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT OnOtherMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnCreate();
    void CreateRouteGraphic();
    void OnSize(WPARAM type, int width, int height);
    void OnContextMenu(POINT screenPoint);
    /// Null outside the map's menu.
    ComPtr<VeskCore::IPopupMenuMapViewContext> FindMenuContext() const;
    void DetachEngine();

    /// A top-level layer; null when there is none.
    jqMap::IJQMapLayer* FindLayer(std::string_view name) const;
    void SelectInLayer(std::string_view layerName, std::span<const std::uint32_t> objectIds, bool zoom,
                       bool withinLayerScales);

    BaseViewThreadContext& m_context;
    City& m_city;
    std::unique_ptr<jqMap::IJQMapView> m_view;
    jqMap::JQMapProjectImpl& m_project;
    std::unique_ptr<StartExtent> m_startExtent;
    std::unique_ptr<CMapNotifyConsumer> m_notifyConsumer;
    /// These two are null until the window is made.
    std::unique_ptr<MapPanels> m_panels;
    std::unique_ptr<MapCallouts> m_callouts;
    std::unique_ptr<MesuareDlg> m_measureDialog;
    std::shared_ptr<RouteGraphic> m_routeGraphic;
    /// The engine's view owns it.
    SetStopTool* m_stopTool = nullptr;
    std::vector<std::unique_ptr<RasterLayerLegendItemCallback>> m_rasterLegendItems;
    ComPtr<VeskCore::IPopupMenu> m_popupMenu;
    ComPtr<VeskCore::IMapCoordinateTransformationGeo> m_coordinateTransformation;
    WrapperContentBase<MapView, MapCOMObject> m_apiObject{*this};
};
