// A plug-in that marks places: the menus of the map and of organisations' cards add them to a layer of its own. A click
// on a mark tells its name, and the dialog of settings switches the labels.

#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Contexts.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Factory.h"
#include "api/idl/Geometry.h"
#include "api/idl/Map.h"
#include "api/idl/MapPlugins.h"
#include "api/idl/Menus.h"
#include "api/idl/Plugins.h"
#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "platform/objects/OleFont.h"
#include "platform/settings/Registry.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"

#include <functional>
#include <vector>

using namespace VeskCore;

constexpr auto kInfo = L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api></requirements>"
                       L"</vesk_plugin_info>";
constexpr auto kSettings = L"Software\\Example\\Places";
constexpr OLE_COLOR kRed = 0x0000C0, kWhite = 0xFFFFFF;

struct Place {
    LONG number;
    double x, y;
    std::wstring name;
};

/// The look of the marks, and whether they have labels.
struct Style {
    ComPtr<IMarkerSymbol> marker;
    ComPtr<ITextSymbol> text;
    bool labels = true;
};

/// What commands and layers tell of themselves.
template <class... Interfaces>
struct Item : Object<Interfaces..., IControlAppearance, IControlPlacement> {
    Item(const wchar_t* tag, const wchar_t* caption, const wchar_t* place) : tag(tag), caption(caption), place(place) {}

    HRESULT get_Tag(BSTR* text) override { return *text = SysAllocString(tag), S_OK; }
    HRESULT get_Caption(BSTR* text) override { return *text = SysAllocString(caption), S_OK; }
    HRESULT get_Description(BSTR* text) override { return get_Caption(text); }
    HRESULT get_Icon(IUnknown** icon) override { return *icon = nullptr, S_FALSE; }
    HRESULT get_PlacementCode(BSTR* code) override { return *code = SysAllocString(place), S_OK; }

    const wchar_t *tag, *caption, *place;
};

struct Command : Item<ICommandAction> {
    Command(const wchar_t* tag, const wchar_t* caption, const wchar_t* place, std::function<void()> action)
        : Item(tag, caption, place), action(std::move(action)) {}

    HRESULT OnCommand() override { return ApiCall(action); }

    std::function<void()> action;
};

std::wstring ToHtml(const std::wstring& text) {
    std::wstring html;
    for (const wchar_t each : text)
        html += each == L'<' ? L"&lt;" : each == L'&' ? L"&amp;" : std::wstring(1, each);
    return html;
}

/// Gives the program one place after the other.
struct Cursor : Object<IPluginShapeCursor> {
    Cursor(std::vector<Place> places, const Style& style) : places(std::move(places)), style(style) {}

    HRESULT Next(IShapeFill* shape, VARIANT_BOOL* found) override {
        return ApiResult(found, [&] {
            if (next == places.size())
                return false;
            const Place& place = places[next++];
            Tell(shape, &IShapeFill::SetOID, place.number);
            Tell(shape, &IShapeFill::AddComponent, ComponentDimensionPoint, Variant());
            Tell(shape, &IShapeFill::AddPoint, place.x, place.y);
            return true;
        });
    }

    HRESULT get_ShapeInfo(BSTR* html) override {
        return ApiResult(html, [&] { return ToHtml(places[next - 1].name); });
    }
    HRESULT get_Label(BSTR* text) override {
        return ApiResult(text, [&] { return places[next - 1].name; });
    }
    HRESULT get_LabelAnchor(IMapPoint** point) override { return *point = nullptr, S_FALSE; }
    HRESULT get_TextSymbol(ITextSymbol** symbol) override {
        return ApiResult(symbol, [&] { return style.text; });
    }
    HRESULT get_MarkerSymbol(IMarkerSymbol** symbol) override {
        return ApiResult(symbol, [&] { return style.marker; });
    }
    HRESULT get_LineSymbol(ILineSymbol** symbol) override { return *symbol = nullptr, S_FALSE; }
    HRESULT get_FillSymbol(IFillSymbol** symbol) override { return *symbol = nullptr, S_FALSE; }

    std::vector<Place> places;
    Style style;
    std::size_t next = 0;
};

struct Layer : Item<ILayer, IPluginShapeLayer> {
    using Item::Item;

    HRESULT get_VisibleState(VARIANT_BOOL* state) override { return *state = visible, S_OK; }
    HRESULT put_VisibleState(VARIANT_BOOL state) override { return visible = state, S_OK; }
    HRESULT CheckVisible(LONG, DeviceType, VARIANT_BOOL* shown) override { return *shown = VARIANT_TRUE, S_OK; }
    HRESULT CheckLabelVisible(LONG, DeviceType, VARIANT_BOOL* shown) override {
        return *shown = ToVariantBool(style.labels), S_OK;
    }
    HRESULT get_Selectable(VARIANT_BOOL* selectable) override { return *selectable = VARIANT_TRUE, S_OK; }
    HRESULT get_ScalableSymbol(VARIANT_BOOL* scalable) override { return *scalable = VARIANT_FALSE, S_OK; }
    HRESULT get_ReferenceScale(LONG* scale) override { return *scale = 0, S_OK; }

    HRESULT QueryShapes(IMapRect*, IPluginShapeCursor** cursor) override {
        return ApiResult(cursor, [&] { return MakeObject<Cursor>(places, style); });
    }
    HRESULT QueryShapeById(LONG number, IPluginShapeCursor** cursor) override {
        return ApiResult(cursor, [&] {
            std::vector<Place> found = places;
            std::erase_if(found, [&](const Place& place) { return place.number != number; });
            return MakeObject<Cursor>(std::move(found), style);
        });
    }

    VARIANT_BOOL visible = VARIANT_TRUE;
    std::vector<Place> places;
    Style style;
};

/// Adds a command to the menu of each card. Asked for a card's controller, it gives itself.
struct CardMenu : Object<IStdDirectoryCustomController, IStdDirectoryCellCustomController> {
    using Card = IStdDirectoryCellInfo;

    explicit CardMenu(std::function<void(ComPtr<IDataRow>)> action) : action(std::move(action)) {}

    HRESULT MakeCellController(Card*, IStdDirectoryCellCustomController** controller) override {
        return ApiResult(controller, [&] { return this; });
    }

    HRESULT FillContextMenu(Card* card, BSTR, IMenu* menu) override {
        return ApiCall([&] {
            const auto add = [action = action, firm = Ask(card, &Card::get_Record)] { action(firm); };
            const auto command =
                MakeObject<Command>(L"Example.MarkFirm", L"Отметить на карте", L"2000Example:0100", add);
            Tell(menu, &IMenu::AddControl, command.As<IUnknown>());
        });
    }

    HRESULT OnAttachToView(Card*) override { return S_OK; }
    HRESULT OnDetachFromView(Card*) override { return S_OK; }
    HRESULT GetImages(CellAdditionalContentType, Card*, IRasterSet** images) override {
        return *images = nullptr, S_FALSE;
    }
    HRESULT MakeAdditionalContent(CellAdditionalContentType, Card*, IDataRow*, BSTR* html) override {
        return *html = nullptr, S_FALSE;
    }
    HRESULT OnSetCursor(Card*, BSTR, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }
    HRESULT OnLink(Card*, BSTR, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }
    HRESULT OnClick(Card*, BSTR, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }
    HRESULT HitTest(Card*, BSTR, IHitTestFill*, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }

    std::function<void(ComPtr<IDataRow>)> action;
};

struct Places : Object<IVeskPlugin, IVeskPluginInfo, IVeskPluginOptions> {
    HRESULT get_XMLInfo(BSTR* info) override { return *info = SysAllocString(kInfo), S_OK; }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        return ApiCall([&] {
            frame = Ask(view, &IBaseViewThread::get_Frame);
            map = Ask(frame, &IBaseViewFrame::get_Map);
            layer->style = MakeStyle(Ask(view, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>());
            Tell(Ask(map, &IMap::get_Layers), &ILayerCollection::AddLayer, layer);

            const auto command = MakeObject<Command>(L"Example.MarkPlace", L"Отметить место", L"2000Example:0100",
                                                     [this] { AddPlaceOfMenu(); });
            Tell(Ask(map, &IMap::get_ContextMenu), &IMenu::AddControl, command.As<IUnknown>());

            const auto pages = Ask(frame, &IBaseViewFrame::get_DirectoryCollection);
            const auto firms = Ask(pages, &IDirectoryCollection::get_Directory, L"Vesk.DirPage.Org");
            const auto menu = MakeObject<CardMenu>([this](const ComPtr<IDataRow>& firm) { AddBranches(firm); });
            Tell(firms.As<IStdDirectoryCustomControllerContainer>(),
                 &IStdDirectoryCustomControllerContainer::RegisterController, menu.As<IUnknown>());
        });
    }

    HRESULT Terminate() override { return S_OK; }

    HRESULT OptionDialog(VARIANT_BOOL* changed) override {
        return ApiResult(changed, [&] {
            constexpr int kLabels = 100;
            const DialogTemplate layout{
                .caption = L"Мои места",
                .width = 150,
                .height = 46,
                .items = {{WC_BUTTON, L"&Подписывать места", kLabels, BS_AUTOCHECKBOX | WS_TABSTOP, 7, 7, 136, 10},
                          {WC_BUTTON, L"ОК", IDOK, BS_DEFPUSHBUTTON | WS_TABSTOP, 39, 25, 50, 14},
                          {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 93, 25, 50, 14}}};
            const auto answer = [&](HWND dialog, UINT message, WPARAM command, LPARAM) -> INT_PTR {
                if (message == WM_INITDIALOG)
                    return CheckDlgButton(dialog, kLabels, layer->style.labels ? BST_CHECKED : BST_UNCHECKED);
                if (message != WM_COMMAND || (command != IDOK && command != IDCANCEL))
                    return FALSE;
                if (command == IDOK)
                    SetLabels(IsDlgButtonChecked(dialog, kLabels) == BST_CHECKED);
                return EndDialog(dialog, command);
            };
            return DialogBoxIndirectW(layout, Ask(frame, &IBaseViewFrame::get_HWindow), answer) == IDOK;
        });
    }

    void AddPlaceOfMenu() {
        const auto click = Ask(frame, &IBaseViewFrame::get_ExecContext).As<IPopupMenuMapViewContext>();
        Add(Ask(click, &IPopupMenuMapViewContext::get_MapPos), L"Место " + std::to_wstring(layer->places.size() + 1));
    }

    void AddBranches(const ComPtr<IDataRow>& firm) {
        const std::wstring name = Ask(firm, &IDataRow::get_Value, L"name").AsText();
        const LONG count = Ask(firm, &IDataRow::get_Value, L"fil_count").As(VT_I4).lVal;
        for (LONG number = 1; number <= count; ++number) {
            const Variant branch = Ask(firm, &IDataRow::get_Value, L"fil_" + std::to_wstring(number));
            const Variant building = Ask(QueryAs<IDataRow>(branch.punkVal), &IDataRow::get_Value, L"addr_feature");
            if (building.vt != VT_EMPTY)
                Add(Ask(QueryAs<IFeature>(building.punkVal), &IFeature::get_CenterPoint), name);
        }
    }

    void Add(const ComPtr<IMapPoint>& point, const std::wstring& name) {
        const LONG number = static_cast<LONG>(layer->places.size()) + 1;
        layer->places.push_back({number, Ask(point, &IMapPoint::get_X), Ask(point, &IMapPoint::get_Y), name});
        Tell(map, &IMap::Invalidate, VARIANT_TRUE);
    }

    static Style MakeStyle(const ComPtr<IVeskObjectFactory2>& factory) {
        const auto fill =
            Ask(factory, &IVeskObjectFactory::CreateSimpleFillSymbol, SimpleFillStyleSolid, kRed, kWhite, nullptr);
        const auto picture = Ask(factory, &IVeskObjectFactory2::CreateRasterSampleOfSymbol,
                                 Ask(factory, &IVeskObjectFactory::CreateDevSize, 10, 10), fill);
        FONTDESC description{};
        description.cbSizeofstruct = sizeof description;
        description.lpstrName = L"Arial";
        description.cySize = {9 * 10000};
        description.sWeight = FW_BOLD;
        ComPtr<IFont> font;
        OleCreateFontIndirect(&description, IFont::kIid, reinterpret_cast<void**>(font.Receive()));

        DWORD labels = TRUE, size = sizeof labels;
        if (HKEY key; RegOpenKeyExW(HKEY_CURRENT_USER, kSettings, 0, KEY_READ, &key) == ERROR_SUCCESS) {
            RegQueryValueExW(key, L"Labels", nullptr, nullptr, reinterpret_cast<BYTE*>(&labels), &size);
            RegCloseKey(key);
        }
        return {.marker = Ask(factory, &IVeskObjectFactory::CreateRasterMarkerSymbol, picture, 1.0),
                .text = Ask(factory, &IVeskObjectFactory::CreateTextSymbol, font, kRed),
                .labels = labels != FALSE};
    }

    void SetLabels(DWORD labels) {
        layer->style.labels = labels != FALSE;
        if (HKEY key; RegCreateKeyExW(HKEY_CURRENT_USER, kSettings, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_WRITE,
                                      nullptr, &key, nullptr) == ERROR_SUCCESS) {
            RegSetValueExW(key, L"Labels", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&labels), sizeof labels);
            RegCloseKey(key);
        }
        Tell(map, &IMap::Invalidate, VARIANT_TRUE);
    }

    ComPtr<IBaseViewFrame> frame;
    ComPtr<IMap> map;
    ComPtr<Layer> layer = MakeObject<Layer>(L"Example.Places", L"Мои места", L"2000Example:0100");
};

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return MakeObject<Places>().As<IUnknown>(); });
}
