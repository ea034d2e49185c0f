#pragma once

#include "api/idl/Commands.h"
#include "api/idl/MapPlugins.h"
#include "api/idl/Rasters.h"
#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"

#include <set>

// What the plug-in needs of the program, without the program.

namespace LumoLayer {

using namespace VeskCore;

class TestPoint final : public Object<IMapPoint> {
public:
    explicit TestPoint(const TMapPointRec& point) : m_point(point) {}
    HRESULT get_X(double* x) override { return *x = m_point.X, S_OK; }
    HRESULT put_X(double x) override { return m_point.X = x, S_OK; }
    HRESULT get_Y(double* y) override { return *y = m_point.Y, S_OK; }
    HRESULT put_Y(double y) override { return m_point.Y = y, S_OK; }
    HRESULT Set(double x, double y) override { return m_point = {x, y}, S_OK; }

private:
    TMapPointRec m_point;
};

class TestRect final : public Object<IMapRect> {
public:
    explicit TestRect(const TMapRectRec& rect) : m_rect(rect) {}
    HRESULT get_Min(IMapPoint**) override { return E_NOTIMPL; }
    HRESULT get_Max(IMapPoint**) override { return E_NOTIMPL; }
    HRESULT get_MinX(double* x) override { return *x = m_rect.MinX, S_OK; }
    HRESULT put_MinX(double) override { return E_NOTIMPL; }
    HRESULT get_MinY(double* y) override { return *y = m_rect.MinY, S_OK; }
    HRESULT put_MinY(double) override { return E_NOTIMPL; }
    HRESULT get_MaxX(double* x) override { return *x = m_rect.MaxX, S_OK; }
    HRESULT put_MaxX(double) override { return E_NOTIMPL; }
    HRESULT get_MaxY(double* y) override { return *y = m_rect.MaxY, S_OK; }
    HRESULT put_MaxY(double) override { return E_NOTIMPL; }
    HRESULT get_Width(double*) override { return E_NOTIMPL; }
    HRESULT get_Height(double*) override { return E_NOTIMPL; }
    HRESULT Set(double, double, double, double) override { return E_NOTIMPL; }

private:
    const TMapRectRec m_rect;
};

/// Receives ids and points as text.
class TestFill final : public Object<IShapeFill> {
public:
    HRESULT SetOID(LONG id) override { return text += L' ' + std::to_wstring(id), S_OK; }
    HRESULT AddComponent(ComponentDimension kind, VARIANT) override {
        return text += L"/" + std::to_wstring(kind), S_OK;
    }
    HRESULT AddPoint(double x, double y) override {
        text += L':' + std::to_wstring(std::lround(x)) + L',' + std::to_wstring(std::lround(y));
        return S_OK;
    }
    std::wstring text;
};

class TestDevPoint final : public Object<IDevPoint> {
public:
    explicit TestDevPoint(POINT point) : m_point(point) {}
    HRESULT get_X(LONG* x) override { return *x = m_point.x, S_OK; }
    HRESULT put_X(LONG x) override { return m_point.x = x, S_OK; }
    HRESULT get_Y(LONG* y) override { return *y = m_point.y, S_OK; }
    HRESULT put_Y(LONG y) override { return m_point.y = y, S_OK; }
    HRESULT Set(LONG x, LONG y) override { return m_point = {x, y}, S_OK; }

private:
    POINT m_point;
};

/// Has 32 by 32 pixels.
class TestRaster final : public Object<IRaster, IDevSize> {
public:
    HRESULT get_Size(IDevSize** size) override {
        return ApiResult(size, [&] { return static_cast<IDevSize*>(this); });
    }
    HRESULT get_Width(LONG* width) override { return *width = 32, S_OK; }
    HRESULT get_Height(LONG* height) override { return *height = 32, S_OK; }
    HRESULT get_BitPerPixel(LONG*) override { return E_NOTIMPL; }
    HRESULT Clone(IRaster**) override { return E_NOTIMPL; }
    HRESULT put_Width(LONG) override { return E_NOTIMPL; }
    HRESULT put_Height(LONG) override { return E_NOTIMPL; }
    HRESULT Set(LONG, LONG) override { return E_NOTIMPL; }
};

/// A map with tools, and with layers among which there are no buildings. Its coordinates are the geographic ones.
class TestMap final : public Object<IMap, IMapDevice, IMapTools, ILayerCollection, IMapCoordinateTransformationGeo> {
public:
    /// In map units.
    static constexpr double kPixel = 2;

    HRESULT get_Tools(IMapTools** tools) override {
        return ApiResult(tools, [&] { return static_cast<IMapTools*>(this); });
    }
    HRESULT get_Layers(ILayerCollection** layers) override {
        return ApiResult(layers, [&] { return static_cast<ILayerCollection*>(this); });
    }
    HRESULT get_FullExtent(IMapRect** rect) override {
        return ApiResult(rect, [&] { return MakeObject<TestRect>(extent); });
    }
    HRESULT ShowFullExtent() override { return E_NOTIMPL; }
    HRESULT Invalidate(VARIANT_BOOL) override { return E_NOTIMPL; }
    HRESULT ShowPos(IMapPoint* point, LONG newScale, VARIANT_BOOL, VARIANT_BOOL) override {
        return ApiCall([&] {
            centre = MapPointFromIntf(point);
            scale = newScale;
        });
    }
    HRESULT SetMapVisibleRect(IMapRect* rect, VARIANT_BOOL) override {
        return ApiCall([&] { visible = MapRectFromIntf(rect); });
    }
    HRESULT GetMapVisibleRect(IMapRect** rect) override {
        return ApiResult(rect, [&] { return MakeObject<TestRect>(visible); });
    }
    HRESULT get_HWindow(HWND* window) override { return *window = nullptr, S_OK; }
    HRESULT get_ContextMenu(IPopupMenu**) override { return E_NOTIMPL; }
    HRESULT CopyMap(IDevRect*, HDC, IDevPoint*) override { return E_NOTIMPL; }
    HRESULT get_CoordinateTransformation(IUnknown** transformation) override {
        return ApiResult(transformation, [&] { return static_cast<IMap*>(this); });
    }
    HRESULT get_MapInfoControllers(IMapInfoControllers**) override { return E_NOTIMPL; }
    HRESULT GetSelection(BSTR, VARIANT_BOOL, ISelection**) override { return E_NOTIMPL; }

    HRESULT AddTool(IToolBase*) override { return S_OK; }
    HRESULT RemoveTool(IToolBase*) override { return S_OK; }
    HRESULT putref_CurrentTool(IToolBase* tool) override {
        ++switches;
        const auto former = std::exchange(current, tool).As<ITool>();
        VARIANT_BOOL ok;
        if (former)
            former->Activate(VARIANT_FALSE, &ok);
        return S_OK;
    }
    HRESULT get_CurrentTool(IToolBase** tool) override {
        return ApiResult(tool, [&] { return current; });
    }
    HRESULT FindTool(BSTR, IToolBase**) override { return E_NOTIMPL; }
    HRESULT SetDefaultTool() override { return putref_CurrentTool(nullptr); }

    HRESULT get_Scale(LONG* denominator) override { return *denominator = scale, S_OK; }
    HRESULT MapToDevice(IMapPoint* point, IDevPoint** converted) override {
        const auto [x, y] = MapPointFromIntf(point);
        return ApiResult(converted,
                         [&] { return MakeObject<TestDevPoint>(POINT(LONG(x / kPixel), LONG(y / kPixel))); });
    }
    HRESULT DeviceToMap(IDevPoint* point, IMapPoint** converted) override {
        return ApiResult(converted, [&] {
            return MakeObject<TestPoint>(
                TMapPointRec{Ask(point, &IDevPoint::get_X) * kPixel, Ask(point, &IDevPoint::get_Y) * kPixel});
        });
    }
    HRESULT DeviceToMapMeasure(LONG pixels, double* length) override { return *length = pixels * kPixel, S_OK; }
    HRESULT get_Type(DeviceType*) override { return E_NOTIMPL; }
    HRESULT get_SafeDC(HDC*) override { return E_NOTIMPL; }
    HRESULT get_DeviceRect(IDevRect**) override { return E_NOTIMPL; }
    HRESULT MapToDeviceMeasure(double, LONG*) override { return E_NOTIMPL; }

    /// Refuses one without a caption, and a tag that another has.
    HRESULT AddLayer(ILayer* layer) override {
        const auto tag = [](const ComPtr<ILayer>& of) {
            return Ask(of.As<IControlAppearance>(), &IControlAppearance::get_Tag);
        };
        const auto caption = Ask(QueryAs<IControlAppearance>(layer), &IControlAppearance::get_Caption);
        if (caption.empty() || std::ranges::count(layers, tag(layer), tag) > 0)
            return E_FAIL;
        if (switchedOff.contains(tag(layer)))
            layer->put_VisibleState(VARIANT_FALSE);
        return layers.emplace_back(layer), S_OK;
    }
    HRESULT RemoveLayer(ILayer* layer) override { return std::erase(layers, ComPtr(layer)), S_OK; }
    HRESULT FindLayer(BSTR, ILayer**) override { return S_FALSE; }
    HRESULT get_MapInfoLayer(IVeskLayer*, IMapInfoLayer**) override { return E_NOTIMPL; }

    HRESULT LocalToGeo(IMapPoint* local, IMapPoint** geo) override {
        return ApiResult(geo, [&] { return MakeObject<TestPoint>(MapPointFromIntf(local)); });
    }
    HRESULT GeoToLocal(IMapPoint* geo, IMapPoint** local) override { return LocalToGeo(geo, local); }
    HRESULT get_Spheroid(BSTR*) override { return E_NOTIMPL; }

    ComPtr<IToolBase> current;
    int switches = 0;
    std::vector<ComPtr<ILayer>> layers;
    /// The tags of layers that the user has hidden in the legend.
    std::set<std::wstring> switchedOff;
    /// Of the last ShowPos.
    TMapPointRec centre;
    LONG scale = 1000;
    TMapRectRec extent{0, 0, 1000, 1000};
    TMapRectRec visible{100, 200, 300, 400};
};

/// Makes only points, rectangles and rasters.
class TestFactory final : public Object<IVeskObjectFactory> {
public:
    HRESULT CreateMapPoint(double x, double y, IMapPoint** point) override {
        return ApiResult(point, [&] { return MakeObject<TestPoint>(TMapPointRec{x, y}); });
    }
    HRESULT CreateMapRect(double minX, double minY, double maxX, double maxY, IMapRect** rect) override {
        return ApiResult(rect, [&] { return MakeObject<TestRect>(TMapRectRec{minX, minY, maxX, maxY}); });
    }
    HRESULT CreateDevPoint(LONG x, LONG y, IDevPoint** point) override {
        return ApiResult(point, [&] { return MakeObject<TestDevPoint>(POINT{x, y}); });
    }
    HRESULT CreateRasterFromMemory(SAFEARRAY*, IRaster** raster) override {
        return ApiResult(raster, [] { return MakeObject<TestRaster>(); });
    }

    HRESULT CreateDevRect(LONG, LONG, LONG, LONG, IDevRect**) override { return E_NOTIMPL; }
    HRESULT CreateDevSize(LONG, LONG, IDevSize**) override { return E_NOTIMPL; }
    HRESULT ParseCommandLine(BSTR, ICommandLine**) override { return E_NOTIMPL; }
    HRESULT CreateRasterFromFile(BSTR, IRaster**) override { return E_NOTIMPL; }
    HRESULT MakeHighlightedRaster(IRaster*, OLE_COLOR, IRaster**) override { return E_NOTIMPL; }
    HRESULT CreateRasterSet(IRasterSetEdit**) override { return E_NOTIMPL; }
    HRESULT CreateRasterBag(IRasterBag**) override { return E_NOTIMPL; }
    HRESULT CreateSymbol(SymbolType, ISymbol**) override { return E_NOTIMPL; }
    HRESULT CreateSimpleLineSymbol(SimpleLineStyle style, double, OLE_COLOR, ISimpleLineSymbol**) override {
        return lineStyle = style, E_NOTIMPL;
    }
    HRESULT CreateSimpleFillSymbol(SimpleFillStyle style, OLE_COLOR, OLE_COLOR, ILineSymbol*,
                                   ISimpleFillSymbol**) override {
        return fillStyle = style, E_NOTIMPL;
    }
    HRESULT CreateRasterMarkerSymbol(IRaster*, double, IRasterMarkerSymbol**) override { return ++markers, E_NOTIMPL; }
    HRESULT CreateTextSymbol(IUnknown*, OLE_COLOR, ITextSymbol**) override { return E_NOTIMPL; }
    HRESULT CreateCriteriaSet(ICriteriaSet*, ICriteriaSet**) override { return E_NOTIMPL; }
    HRESULT CreateDirectoryCriteriaHelper(ICriteriaSet*, IDirectoryCriteriaHelper**) override { return E_NOTIMPL; }
    HRESULT CreatePopupMenu(IPopupMenu**) override { return E_NOTIMPL; }
    HRESULT get_DirectoryHTMLViewCellFactory(IDirectoryViewCellFactory**) override { return E_NOTIMPL; }

    // Of the last symbols that were asked for.
    SimpleLineStyle lineStyle{};
    SimpleFillStyle fillStyle{};
    /// That have been asked for.
    int markers = 0;
};

/// An open city with its frame and file.
class TestView final : public Object<IBaseViewThread, IBaseViewFrame, IBaseReference, ConnectionPointContainer> {
public:
    HRESULT get_BaseReference(IBaseReference** reference) override {
        return ApiResult(reference, [&] { return static_cast<IBaseReference*>(this); });
    }
    HRESULT get_Frame(IBaseViewFrame** frame) override {
        return ApiResult(frame, [&] { return static_cast<IBaseViewFrame*>(this); });
    }
    HRESULT get_FullPath(BSTR* text) override {
        return ApiResult(text, [&] { return path; });
    }

    HRESULT Activate(LONG) override { return E_NOTIMPL; }
    HRESULT ExecuteCommandLine(ICommandLine*, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Factory(IVeskObjectFactory**) override { return E_NOTIMPL; }
    HRESULT get_PluginManager(IPluginManager**) override { return E_NOTIMPL; }
    HRESULT get_Database(IDatabase** result) override {
        return ApiResult(result, [&] { return database; });
    }
    HRESULT get_HWindow(HWND* window) override { return *window = nullptr, S_OK; }
    HRESULT get_Map(IMap**) override { return E_NOTIMPL; }
    HRESULT get_AcceleratorTable(IAcceleratorTable**) override { return E_NOTIMPL; }
    HRESULT get_MainRibbonBar(IRibbonBar**) override { return E_NOTIMPL; }
    HRESULT get_CustomPageCollection(ICustomPageCollection**) override { return E_NOTIMPL; }
    HRESULT get_DirectoryCollection(IDirectoryCollection**) override { return E_NOTIMPL; }
    HRESULT get_ExecContext(IContextBase**) override { return E_NOTIMPL; }
    HRESULT get_ViewMode(BaseFrameViewMode*) override { return E_NOTIMPL; }
    HRESULT get_Name(BSTR* text) override {
        return ApiResult(text, [] { return std::wstring(L"Город"); });
    }
    HRESULT get_IssueDate(DATE* date) override { return *date = issued, S_OK; }
    HRESULT get_FullName(BSTR*) override { return E_NOTIMPL; }

    std::wstring path;
    DATE issued = 0;
    ComPtr<IDatabase> database;
    CProxy_IBaseViewFrameEvents events{*this};
};

} // namespace LumoLayer
