#pragma once

#include "api/idl/Commands.h"
#include "api/idl/Geometry.h"
#include "api/idl/Map.h"
#include "api/idl/MapPlugins.h"
#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <functional>
#include <vector>

// A plug-in's layer over a list of shapes.

namespace TestPlugin {

struct Shape {
    VeskCore::ComponentDimension dimension;
    /// In map units.
    std::vector<POINT> points;
    /// Of the kind that the dimension takes.
    ComPtr<VeskCore::ISymbol> symbol;
    /// Its label, and the text of its callout.
    std::wstring text;
};

/// The shapes' ids count from 1.
class ShapeLayer final : public Object<VeskCore::ILayer, VeskCore::IPluginShapeLayer, VeskCore::IControlAppearance,
                                       VeskCore::IControlPlacement> {
public:
    std::wstring tag = L"Test.Shapes";
    std::wstring caption = L"Пробные фигуры";
    std::wstring placementCode = L"2000Test:0100";
    std::vector<Shape> shapes;
    ComPtr<VeskCore::ITextSymbol> textSymbol;
    /// Of every label; null leaves the place to the map.
    ComPtr<VeskCore::IMapPoint> labelAnchor;
    bool visible = true;
    /// Runs before a cursor gives the shape with that id. When it throws, the cursor fails.
    std::function<void(LONG id)> beforeShape;

    HRESULT get_VisibleState(VARIANT_BOOL* state) override {
        return ApiResult(state, [&] { return visible; });
    }
    HRESULT put_VisibleState(VARIANT_BOOL state) override {
        return ApiCall([&] { visible = state != VARIANT_FALSE; });
    }
    HRESULT CheckVisible(LONG, VeskCore::DeviceType, VARIANT_BOOL* shown) override { return Answer(shown, true); }

    HRESULT CheckLabelVisible(LONG, VeskCore::DeviceType, VARIANT_BOOL* shown) override {
        return Answer(shown, bool(textSymbol));
    }
    HRESULT get_Selectable(VARIANT_BOOL* selectable) override { return Answer(selectable, true); }
    HRESULT get_ScalableSymbol(VARIANT_BOOL* scalable) override { return Answer(scalable, false); }
    HRESULT get_ReferenceScale(LONG* scale) override { return Answer(scale, 0); }
    HRESULT QueryShapes(VeskCore::IMapRect*, VeskCore::IPluginShapeCursor** cursor) override { return Walk(cursor); }
    HRESULT QueryShapeById(LONG, VeskCore::IPluginShapeCursor** cursor) override { return Walk(cursor); }

    HRESULT get_Tag(BSTR* text) override { return Answer(text, tag); }
    HRESULT get_Caption(BSTR* text) override { return Answer(text, caption); }
    HRESULT get_Description(BSTR* text) override { return Answer(text, caption); }
    HRESULT get_Icon(IUnknown** icon) override { return Answer(icon, ComPtr<IUnknown>()); }
    HRESULT get_PlacementCode(BSTR* text) override { return Answer(text, placementCode); }

private:
    template <class Out, class Value>
    static HRESULT Answer(Out* out, const Value& value) {
        return ApiResult(out, [&] { return value; });
    }

    class Cursor final : public Object<VeskCore::IPluginShapeCursor> {
    public:
        explicit Cursor(ShapeLayer* layer) : m_layer(layer) {}

        HRESULT Next(VeskCore::IShapeFill* shape, VARIANT_BOOL* found) override {
            return ApiResult(found, [&] {
                if (m_id == std::ssize(m_layer->shapes))
                    return false;
                ++m_id;
                if (m_layer->beforeShape)
                    m_layer->beforeShape(m_id);

                shape->SetOID(m_id);
                shape->AddComponent(Current().dimension, Variant());
                for (const POINT& point : Current().points)
                    shape->AddPoint(point.x, point.y);
                return true;
            });
        }

        HRESULT get_ShapeInfo(BSTR* text) override { return Answer(text, Current().text); }
        HRESULT get_Label(BSTR* text) override { return Answer(text, Current().text); }
        HRESULT get_LabelAnchor(VeskCore::IMapPoint** point) override { return Answer(point, m_layer->labelAnchor); }
        HRESULT get_TextSymbol(VeskCore::ITextSymbol** symbol) override { return Answer(symbol, m_layer->textSymbol); }
        HRESULT get_MarkerSymbol(VeskCore::IMarkerSymbol** symbol) override { return Answer(symbol, Current().symbol); }
        HRESULT get_LineSymbol(VeskCore::ILineSymbol** symbol) override { return Answer(symbol, Current().symbol); }
        HRESULT get_FillSymbol(VeskCore::IFillSymbol** symbol) override { return Answer(symbol, Current().symbol); }

    private:
        const Shape& Current() const { return m_layer->shapes[m_id - 1]; }

        const ComPtr<ShapeLayer> m_layer;
        LONG m_id = 0;
    };

    HRESULT Walk(VeskCore::IPluginShapeCursor** cursor) {
        return ApiResult(cursor, [&] { return MakeObject<Cursor>(this); });
    }
};

} // namespace TestPlugin
