#pragma once

#include "api/idl/Factory.h"
#include "api/idl/VeskHStat.h"
#include "api/util/ClientIdentity.h"
#include "platform/objects/Object.h"

#include <memory>

class BaseViewThreadContext;
class VeskActionContainer;

/// Makes objects of the API for one client of a view. Values, pictures and criteria can still be made after the view
/// has closed; what belongs to the view then answers E_FAIL.
class VeskObjectFactory final : public Object<VeskCore::IVeskObjectFactory2, VeskCore::IVeskObjectFactoryDeprecated,
                                              VeskHStat::IVeskStatObjectFactory> {
public:
    VeskObjectFactory(BaseViewThreadContext& context, ClientIdentityPtr identity);

    /// A new factory. Throws when the view has no frame yet.
    static ComPtr<VeskCore::IVeskObjectFactory> ForBaseView(BaseViewThreadContext& context, ClientIdentityPtr identity);

    // Values

    HRESULT CreateDevPoint(LONG x, LONG y, VeskCore::IDevPoint** point) override;
    HRESULT CreateDevRect(LONG minX, LONG minY, LONG maxX, LONG maxY, VeskCore::IDevRect** rect) override;
    HRESULT CreateDevSize(LONG width, LONG height, VeskCore::IDevSize** size) override;
    HRESULT CreateMapPoint(double x, double y, VeskCore::IMapPoint** point) override;
    HRESULT CreateMapRect(double minX, double minY, double maxX, double maxY, VeskCore::IMapRect** rect) override;
    HRESULT ParseCommandLine(BSTR text, VeskCore::ICommandLine** commandLine) override;
    HRESULT CreateCriteriaSet(VeskCore::ICriteriaSet* toClone, VeskCore::ICriteriaSet** criteria) override;
    HRESULT CreateDirectoryCriteriaHelper(VeskCore::ICriteriaSet* criteria,
                                          VeskCore::IDirectoryCriteriaHelper** helper) override;

    // Pictures

    HRESULT CreateRasterFromFile(BSTR path, VeskCore::IRaster** raster) override;
    HRESULT CreateRasterFromMemory(SAFEARRAY* bytes, VeskCore::IRaster** raster) override;
    HRESULT CreateRasterFromHandle(HBITMAP bitmap, VeskCore::IRaster** raster) override;
    HRESULT CreateRasterFromIcon(HICON icon, VeskCore::IRaster** raster) override;
    HRESULT CreateRasterFromImageList(HIMAGELIST list, LONG index, VeskCore::IRaster** raster) override;
    HRESULT MakeHighlightedRaster(VeskCore::IRaster* source, OLE_COLOR colour, VeskCore::IRaster** raster) override;
    HRESULT CreateRasterSet(VeskCore::IRasterSetEdit** set) override;
    HRESULT CreateRasterBag(VeskCore::IRasterBag** bag) override;
    HRESULT CreateRasterBagFromMemory(SAFEARRAY* bytes, VeskCore::IRasterBag** bag) override;

    // Symbols

    HRESULT CreateSymbol(VeskCore::SymbolType type, VeskCore::ISymbol** symbol) override;
    HRESULT CreateSimpleLineSymbol(VeskCore::SimpleLineStyle style, double width, OLE_COLOR colour,
                                   VeskCore::ISimpleLineSymbol** symbol) override;
    HRESULT CreateSimpleFillSymbol(VeskCore::SimpleFillStyle style, OLE_COLOR foreground, OLE_COLOR background,
                                   VeskCore::ILineSymbol* border, VeskCore::ISimpleFillSymbol** symbol) override;
    HRESULT CreateRasterMarkerSymbol(VeskCore::IRaster* raster, double scale,
                                     VeskCore::IRasterMarkerSymbol** symbol) override;
    HRESULT CreateTextSymbol(IUnknown* font, OLE_COLOR colour, VeskCore::ITextSymbol** symbol) override;
    HRESULT CreateRasterSampleOfSymbol(VeskCore::IDevSize* size, VeskCore::ISymbol* symbol,
                                       VeskCore::IRaster** raster) override;

    // Objects of the view

    HRESULT CreatePopupMenu(VeskCore::IPopupMenu** menu) override;
    HRESULT get_DirectoryHTMLViewCellFactory(VeskCore::IDirectoryViewCellFactory** factory) override;
    HRESULT CreateVeskControl(VeskCore::VeskControlType type, VeskCore::IVeskControl** control) override;
    HRESULT CreateVeskHTMLViewControl(VeskCore::IVeskHTMLViewControl** control) override;
    HRESULT CreateShape(VeskCore::IShapeFill** shape) override;
    HRESULT CreateFeature(VeskCore::ILayer* layer, LONG index, VeskCore::IFeature** feature) override;
    HRESULT CreateQuery(BSTR type, VeskCore::IQuery** query) override;
    HRESULT CreateStatCollector(BSTR formatId, BSTR schema, VeskHStat::IStatCollector** collector) override;

private:
    /// Also the way to the view's context.
    std::shared_ptr<VeskActionContainer> m_actions;
    ClientIdentityPtr m_identity;
};
