#include "api/host/factory/VeskObjectFactory.h"

#include "api/controls/html/ActiveXHTMLViewControl.h"
#include "api/host/CommandLine.h"
#include "api/idl/Controls.h"
#include "api/idl/Database.h"
#include "api/idl/Symbols.h"
#include "api/map/ShapeCOMObject.h"
#include "api/rows/VeskCOMDatabase.h"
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

/// For a kind of object that the program cannot make.
template <class Interface>
HRESULT NotImplemented(Interface** result, bool argumentsAreValid = true) {
    return ApiCall(result, [&] { return argumentsAreValid ? E_NOTIMPL : E_INVALIDARG; });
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
    // A text symbol cannot be made without its font.
    if (type == SymbolTypeSimpleText)
        return ApiCall(symbol, [] { return S_OK; });
    return NotImplemented(symbol, type >= SymbolTypeRasterMarker && type <= SymbolTypeSimpleFill);
}

HRESULT VeskObjectFactory::CreateSimpleLineSymbol(SimpleLineStyle, double width, OLE_COLOR,
                                                  ISimpleLineSymbol** symbol) {
    return NotImplemented(symbol, width >= 0 && width <= kWidestLine);
}

HRESULT VeskObjectFactory::CreateSimpleFillSymbol(SimpleFillStyle, OLE_COLOR, OLE_COLOR, ILineSymbol*,
                                                  ISimpleFillSymbol** symbol) {
    return NotImplemented(symbol);
}

HRESULT VeskObjectFactory::CreateRasterMarkerSymbol(IRaster* raster, double, IRasterMarkerSymbol** symbol) {
    return NotImplemented(symbol, raster);
}

HRESULT VeskObjectFactory::CreateTextSymbol(IUnknown* font, OLE_COLOR, ITextSymbol** symbol) {
    return NotImplemented(symbol, font);
}

HRESULT VeskObjectFactory::CreateRasterSampleOfSymbol(IDevSize* size, ISymbol* symbol, IRaster** raster) {
    return NotImplemented(raster, size && symbol);
}

HRESULT VeskObjectFactory::CreatePopupMenu(IPopupMenu** menu) {
    return ApiResult(menu, [&] { return VeskCOMPopupMenu::Create(m_actions->GetViewContext().GetActionContainer()); });
}

HRESULT VeskObjectFactory::get_DirectoryHTMLViewCellFactory(IDirectoryViewCellFactory** factory) {
    return ApiResult(factory, CreateHTMLViewCellFactory);
}

HRESULT VeskObjectFactory::CreateVeskControl(VeskControlType type, IVeskControl** control) {
    const bool isKnown = type >= VeskControlTypeLabel && type <= VeskControlTypeAutoSuggestionComboBox;
    return ApiCall(control, [&] { return isKnown ? E_NOTIMPL : E_FAIL; });
}

HRESULT VeskObjectFactory::CreateVeskHTMLViewControl(IVeskHTMLViewControl** control) {
    return ApiResult(control, [&] { return MakeObject<ActiveXHTMLViewControl>(m_actions); });
}

HRESULT VeskObjectFactory::CreateShape(IShapeFill** shape) {
    return ApiResult(shape, CreateShapeObject);
}

HRESULT VeskObjectFactory::CreateFeature(ILayer*, LONG, IFeature** feature) {
    return NotImplemented(feature);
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
