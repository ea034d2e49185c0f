#include "api/idl/Database.h"
#include "api/idl/Menus.h"
#include "api/idl/testing/PlainTool.h"
#include "api/idl/testing/ShapeLayer.h"
#include "platform/drawing/Drawing.h"
#include "platform/objects/OleFont.h"
#include "plugins/testing/directory/Appearance.h"

// A layer with every kind of symbol near the middle of the sample town, and a command in the map's menu for each other
// thing that a plug-in can do to the map.

using namespace VeskCore;

namespace TestPlugin {
namespace {

constexpr POINT kCorner{535000, 566000};
constexpr LONG kStep = 4500;
constexpr LONG kStartScale = 2000;
constexpr LONG kSelectedBuildings = 2000;
constexpr COLORREF kInk = RGB(150, 20, 110);
constexpr COLORREF kSelectionColour = RGB(255, 102, 0);

/// In steps to the east and to the south.
POINT At(double across, double down) {
    return {kCorner.x + LONG(across * kStep), kCorner.y + LONG(down * kStep)};
}

std::vector<POINT> Square(double across, double down) {
    return {At(across, down), At(across + 0.8, down), At(across + 0.8, down + 0.8), At(across, down + 0.8)};
}

class MapShare final : public Share {
public:
    explicit MapShare(Host& host) : m_host(host), m_factory(host.factory) {
        FillLayer();
        Tell(Ask(m_map, &IMap::get_Layers), &ILayerCollection::AddLayer, m_layer);
        m_tool->onClick = [this](POINT) { m_host.Note(L"OnClick"); };
        m_graphic->onDraw = [this](IMapDevice* device) { DrawGraphic(device); };

        AddCommand(L"Показать фигуры", [this] { ShowShapes(kStartScale); });
        AddCommand(L"Фигуры издали", [this] { ShowShapes(2 * kStartScale); });
        AddCommand(L"Убрать фигуры", [this] { RemoveLayer(); });
        AddCommand(L"Пробный инструмент", [this] { Tell(m_tools, &IMapTools::putref_CurrentTool, m_tool); });
        AddCommand(L"Пробный рисунок",
                   [this] { Tell(m_map.As<IMapGraphics>(), &IMapGraphics::AddGraphic, m_graphic); });
        AddCommand(L"Узнать радиус", [this] { NoteRadius(); });
        AddCommand(L"Выделить здания", [this] { SelectBuildings(); });
    }

    void Terminate() override {
        for (const auto& command : m_commands)
            m_menu->RemoveControl(command.Get());
        m_map.As<IMapGraphics>()->RemoveGraphic(m_graphic.Get());
        m_tools->RemoveTool(m_tool.Get());
        RemoveLayer();
    }

private:
    void AddCommand(std::wstring caption, std::function<void()> action) {
        const std::wstring name = std::wstring(L"Map") + std::to_wstring(m_commands.size());
        m_commands.push_back(MakeObject<SimpleCommand>(name, std::move(caption), std::move(action)).As<IUnknown>());
        Tell(m_menu, &IControlSet::AddControl, m_commands.back());
    }

    ComPtr<ISimpleLineSymbol> Line(SimpleLineStyle style, double millimetres) const {
        return Ask(m_factory, &IVeskObjectFactory::CreateSimpleLineSymbol, style, millimetres, kInk);
    }

    ComPtr<ISimpleFillSymbol> Fill(SimpleFillStyle style, COLORREF colour, const ComPtr<ILineSymbol>& outline) const {
        constexpr OLE_COLOR kMilky = 0xC0FFFFFF;
        return Ask(m_factory, &IVeskObjectFactory::CreateSimpleFillSymbol, style, colour, kMilky, outline);
    }

    ComPtr<IRasterMarkerSymbol> Marker(LONG angle) const {
        const auto size = Ask(m_factory, &IVeskObjectFactory::CreateDevSize, 32, 14);
        const auto bar = Fill(SimpleFillStyleSolid, RGB(20, 110, 200), nullptr);
        const auto raster = Ask(m_factory, &IVeskObjectFactory2::CreateRasterSampleOfSymbol, size, bar);
        const auto marker = Ask(m_factory, &IVeskObjectFactory::CreateRasterMarkerSymbol, raster, 1.0);
        Tell(marker, &IMarkerSymbol::put_Angle, angle);
        return marker;
    }

    ComPtr<ITextSymbol> Letters() const {
        const FONTDESC description{sizeof(FONTDESC), L"Arial", {100000}, FW_BOLD, RUSSIAN_CHARSET, FALSE, FALSE, FALSE};
        ComPtr<IFont> font;
        ThrowIfFailed(OleCreateFontIndirect(&description, IFont::kIid, reinterpret_cast<void**>(font.Receive())));
        return Ask(m_factory, &IVeskObjectFactory::CreateTextSymbol, font, RGB(0, 0, 0));
    }

    void FillLayer() {
        std::vector<Shape>& shapes = m_layer->shapes;
        m_layer->textSymbol = Letters();
        shapes.push_back({ComponentDimensionPoint, {At(0.4, 0)}, Marker(0), L"Прямой знак"});
        shapes.push_back({ComponentDimensionPoint, {At(2.4, 0)}, Marker(30), L"Повёрнутый знак"});

        for (int style = SimpleLineStyleSolid; style <= SimpleLineStyleDashDotDot; ++style)
            shapes.push_back({ComponentDimensionLine,
                              {At(0, 0.4 * style), At(3, 0.4 * style), At(5, 0.4 * style + 0.3)},
                              Line(SimpleLineStyle(style), 0.8),
                              L"Линия " + std::to_wstring(style)});

        for (int style = SimpleFillStyleHatchedCross; style <= SimpleFillStyleHatchedFDiagonal; ++style)
            shapes.push_back({ComponentDimensionPolygon, Square(style - SimpleFillStyleHatchedCross, 2.8),
                              Fill(SimpleFillStyle(style), kInk, nullptr), std::to_wstring(style)});
        shapes.push_back({ComponentDimensionPolygon, Square(6, 2.8),
                          Fill(SimpleFillStyleSolid, RGB(170, 220, 170), Line(SimpleLineStyleSolid, 0.6)), L"Участок"});
    }

    void ShowShapes(LONG scale) const {
        const POINT middle = At(3.4, 1.8);
        const auto point = Ask(m_factory, &IVeskObjectFactory::CreateMapPoint, middle.x, middle.y);
        Tell(m_map, &IMap::ShowPos, point, scale, VARIANT_FALSE, VARIANT_TRUE);
    }

    void RemoveLayer() const { Tell(Ask(m_map, &IMap::get_Layers), &ILayerCollection::RemoveLayer, m_layer); }

    /// A band across the middle of the window.
    void DrawGraphic(IMapDevice* device) const {
        const auto whole = Ask(device, &IMapDevice::get_DeviceRect);
        const LONG middle = Ask(whole, &IDevRect::get_Height) / 2;
        const RECT band{0, middle - 10, Ask(whole, &IDevRect::get_Width), middle + 50};
        FillRect(Ask(device, &IMapDevice::get_SafeDC), &band, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    }

    void NoteRadius() const {
        const auto circle = Ask(m_tools, &IMapTools::FindTool, L"RADIUS").As<IVeskToolRadius>();
        m_host.Note(L"Radius " + std::to_wstring(std::lround(Ask(circle, &IVeskToolRadius::get_Radius) / 100)) + L" m");
    }

    void SelectBuildings() const {
        const auto selection = Ask(m_map, &IMap::GetSelection, L"Test.Selection", VARIANT_TRUE);
        Tell(selection, &ISelection::put_Color, kSelectionColour);

        const auto table =
            Ask(Ask(m_host.view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_map_building");
        for (LONG index = std::min(Ask(table, &ITable::get_RecordCount), kSelectedBuildings); index > 0; index -= 2)
            Tell(selection, &ISelection::AddFeature, Ask(table, &ITable::GetRecord, index).As<IFeature>());
        Tell(m_map, &IMap::Invalidate, VARIANT_TRUE);
    }

    Host& m_host;
    const ComPtr<IVeskObjectFactory2> m_factory;
    const ComPtr<IMap> m_map = Ask(m_host.frame, &IBaseViewFrame::get_Map);
    const ComPtr<IMapTools> m_tools = Ask(m_map, &IMap::get_Tools);
    const ComPtr<IPopupMenu> m_menu = Ask(m_map, &IMap::get_ContextMenu);
    const ComPtr<ShapeLayer> m_layer = MakeObject<ShapeLayer>();
    const ComPtr<PlainTool> m_tool = MakeObject<PlainTool>();
    const ComPtr<PlainGraphic> m_graphic = MakeObject<PlainGraphic>();
    std::vector<ComPtr<IUnknown>> m_commands;
};

const ShareRegistration<MapShare> registration(L"map");

} // namespace
} // namespace TestPlugin
