#include "api/host/factory/VeskObjectFactory.h"

#include "api/controls/CreateVeskControlObject.h"
#include "api/controls/html/ActiveXHTMLViewControl.h"
#include "api/host/CommandLine.h"
#include "api/idl/Controls.h"
#include "api/idl/Database.h"
#include "api/map/MapCOMObject.h"
#include "api/map/ShapeCOMObject.h"
#include "api/rows/Features.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/symbols/Symbols.h"
#include "api/util/ApiCall.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/CriteriaSet.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/text/Conversion.h"
#include "directory/plugins/PluginDirectory.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/ui/MapView.h"
#include "platform/objects/SafeArray.h"
#include "stat/counting/StatCollectorCOMObject.h"
#include "stat/counting/StatCollectorFactory.h"

using namespace VeskCore;

namespace {

constexpr double kWidestLine = 40;

std::span<const BYTE> RequireBytes(SAFEARRAY* array) {
    RequireArgument(SafeArrayGetDim(array) == 1 && SafeArrayGetElemsize(array) == 1);
    void* data = nullptr;
    ThrowIfFailed(SafeArrayAccessData(array, &data));
    return {static_cast<const BYTE*>(data), Platform::ElementCount(*array)};
}

} // namespace

VeskObjectFactory::VeskObjectFactory(BaseViewThreadContext& context, ClientIdentityPtr identity)
    : m_actions(std::static_pointer_cast<VeskActionContainer>(context.GetActionContainer().shared_from_this())),
      m_identity(std::move(identity)) {}

ComPtr<IVeskObjectFactory> VeskObjectFactory::ForBaseView(BaseViewThreadContext& context, ClientIdentityPtr identity) {
    return MakeObject<VeskObjectFactory>(context, std::move(identity));
}

HRESULT VeskObjectFactory::CreateDevPoint(LONG x, LONG y, IDevPoint** point) {
    return ApiResult(point, [&] { return VeskUtil::MakeDevPoint(x, y); });
}

HRESULT VeskObjectFactory::CreateDevRect(LONG minX, LONG minY, LONG maxX, LONG maxY, IDevRect** rect) {
    return ApiResult(rect, [&] { return VeskUtil::MakeDevRect(minX, minY, maxX, maxY); });
}

HRESULT VeskObjectFactory::CreateDevSize(LONG width, LONG height, IDevSize** size) {
    return ApiResult(size, [&] { return VeskUtil::MakeDevSize(width, height); });
}

HRESULT VeskObjectFactory::CreateMapPoint(double x, double y, IMapPoint** point) {
    return ApiResult(point, [&] { return VeskUtil::MakeMapPoint(x, y); });
}

HRESULT VeskObjectFactory::CreateMapRect(double minX, double minY, double maxX, double maxY, IMapRect** rect) {
    return ApiResult(rect, [&] { return VeskUtil::MakeMapRect(minX, minY, maxX, maxY); });
}

HRESULT VeskObjectFactory::ParseCommandLine(BSTR text, ICommandLine** commandLine) {
    return ApiResult(commandLine, [&] {
        RequireArgument(text);
        return CreateCommandLineObject(BstrView(text));
    });
}

HRESULT VeskObjectFactory::CreateCriteriaSet(ICriteriaSet* toClone, ICriteriaSet** criteria) {
    return ApiResult(
        criteria, [&] { return toClone ? VeskUtil::CloneCriteriaSet(toClone, false) : VeskUtil::CreateCriteriaSet(); });
}

HRESULT VeskObjectFactory::CreateDirectoryCriteriaHelper(ICriteriaSet* criteria, IDirectoryCriteriaHelper** helper) {
    return ApiResult(helper, [&] {
        RequireArgument(criteria);
        return VeskUtil::CreateDirectoryCriteriaHelper(criteria);
    });
}

HRESULT VeskObjectFactory::CreateRasterFromFile(BSTR path, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(path);
        return VeskUtil::CreateRasterFromFile(path);
    });
}

HRESULT VeskObjectFactory::CreateRasterFromMemory(SAFEARRAY* bytes, IRaster** raster) {
    return ApiResult(raster, [&] { return VeskUtil::CreateRasterFromMemory(RequireBytes(bytes)); });
}

HRESULT VeskObjectFactory::CreateRasterFromHandle(HBITMAP bitmap, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(bitmap);
        return VeskUtil::CreateRasterFromBitmap(bitmap);
    });
}

HRESULT VeskObjectFactory::CreateRasterFromIcon(HICON icon, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(icon);
        return VeskUtil::CreateRasterFromIcon(icon);
    });
}

HRESULT VeskObjectFactory::CreateRasterFromImageList(HIMAGELIST list, LONG index, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(list);
        return VeskUtil::CreateRasterFromImageList(list, index);
    });
}

HRESULT VeskObjectFactory::MakeHighlightedRaster(IRaster* source, OLE_COLOR colour, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(source);
        const auto clone = Ask(source, &IRaster::Clone).As<VeskUtil::Private::IRasterInternal>();
        RequireArgument(clone);
        clone->Highlight(colour);
        return clone;
    });
}

HRESULT VeskObjectFactory::CreateRasterSet(IRasterSetEdit** set) {
    return ApiResult(set, VeskUtil::CreateRasterSet);
}

HRESULT VeskObjectFactory::CreateRasterBag(IRasterBag** bag) {
    return ApiResult(bag, VeskUtil::CreateRasterBag);
}

HRESULT VeskObjectFactory::CreateRasterBagFromMemory(SAFEARRAY* bytes, IRasterBag** bag) {
    return ApiResult(bag, [&] { return VeskUtil::LoadRasterFromMemory(RequireBytes(bytes)); });
}

HRESULT VeskObjectFactory::CreateSymbol(SymbolType type, ISymbol** symbol) {
    return ApiResult(symbol, [&]() -> ComPtr<ISymbol> {
        switch (type) {
        case SymbolTypeRasterMarker: return VeskUtil::CreateRasterMarkerSymbol(nullptr, 1);
        case SymbolTypeSimpleLine: return VeskUtil::CreateSimpleLineSymbol();
        case SymbolTypeSimpleFill: return VeskUtil::CreateSimpleFillSymbol();
        case SymbolTypeSimpleText: return nullptr; // it cannot be made without its font
        default: RefuseCall(E_INVALIDARG);
        }
    });
}

HRESULT VeskObjectFactory::CreateSimpleLineSymbol(SimpleLineStyle style, double width, OLE_COLOR colour,
                                                  ISimpleLineSymbol** symbol) {
    return ApiResult(symbol, [&] {
        RequireArgument(width >= 0 && width <= kWidestLine);
        return VeskUtil::CreateSimpleLineSymbol(style, width, colour);
    });
}

HRESULT VeskObjectFactory::CreateSimpleFillSymbol(SimpleFillStyle style, OLE_COLOR foreground, OLE_COLOR background,
                                                  ILineSymbol* border, ISimpleFillSymbol** symbol) {
    return ApiResult(symbol, [&] { return VeskUtil::CreateSimpleFillSymbol(style, foreground, background, border); });
}

HRESULT VeskObjectFactory::CreateRasterMarkerSymbol(IRaster* raster, double scale, IRasterMarkerSymbol** symbol) {
    return ApiResult(symbol, [&] {
        RequireArgument(raster);
        return VeskUtil::CreateRasterMarkerSymbol(raster, scale);
    });
}

HRESULT VeskObjectFactory::CreateTextSymbol(IUnknown* font, OLE_COLOR colour, ITextSymbol** symbol) {
    return ApiResult(symbol, [&] {
        RequireArgument(font);
        return VeskUtil::CreateTextSymbol(font, colour);
    });
}

HRESULT VeskObjectFactory::CreateRasterSampleOfSymbol(IDevSize* size, ISymbol* symbol, IRaster** raster) {
    return ApiResult(raster, [&] {
        RequireArgument(size && symbol);
        return VeskUtil::CreateRasterSampleOfSymbol(VeskUtil::ReadDevSize(size), *symbol);
    });
}

HRESULT VeskObjectFactory::CreatePopupMenu(IPopupMenu** menu) {
    return ApiResult(menu, [&] { return VeskCOMPopupMenu::Create(m_actions->GetViewContext().GetActionContainer()); });
}

HRESULT VeskObjectFactory::get_DirectoryHTMLViewCellFactory(IDirectoryViewCellFactory** factory) {
    return ApiResult(factory, CreateHTMLViewCellFactory);
}

HRESULT VeskObjectFactory::CreateVeskControl(VeskControlType type, IVeskControl** control) {
    return ApiResult(control, [&] {
        BaseViewThreadContext& context = m_actions->GetViewContext();
        return CreateVeskControlObject(context.GetMessageLoopImitation(), *context.GetDependentObjects(true), type);
    });
}

HRESULT VeskObjectFactory::CreateVeskHTMLViewControl(IVeskHTMLViewControl** control) {
    return ApiResult(control, [&] { return MakeObject<ActiveXHTMLViewControl>(m_actions); });
}

HRESULT VeskObjectFactory::CreateShape(IShapeFill** shape) {
    return ApiResult(shape, CreateShapeObject);
}

HRESULT VeskObjectFactory::CreateFeature(ILayer* layer, LONG index, IFeature** feature) {
    return ApiResult(feature, [&] {
        BaseViewThreadContext& context = m_actions->GetViewContext();
        const jqMap::IJQMapLayer* mapLayer = context.GetMapView().GetMapCOMObject().FindMapLayer(layer);
        RequireArgument(mapLayer);

        ComPtr<IFeature> made = CreateMapFeature(context.GetCOMDatabase(), mapLayer->GetId(), index);
        if (!made)
            RefuseCall(E_FAIL);
        return made;
    });
}

HRESULT VeskObjectFactory::CreateQuery(BSTR type, IQuery** query) {
    return ApiResult(query, [&] {
        VeskCOMDatabase& database = m_actions->GetViewContext().GetCOMDatabase();
        return FalseIfNull(database.CreateQuery(RequireText(type)));
    });
}

HRESULT VeskObjectFactory::CreateStatCollector(BSTR formatId, BSTR schema, VeskHStat::IStatCollector** collector) {
    return ApiResult(collector, [&] {
        ExtStat::StatCollectorFactory& factory = m_actions->GetViewContext().GetStatCollectorFactory();
        return ExtStat::GetCOMObject(factory.PrepareCollector(WideToAnsi(BstrView(formatId)), BstrView(schema)));
    });
}
