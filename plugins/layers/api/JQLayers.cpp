#include "plugins/layers/api/JQLayers.h"

#include <ranges>

using namespace VeskCore;

namespace LumoLayer {

void TJQShape::ReleaseSymbols() {
    LabelAnchor = nullptr;
    TextSymbol = nullptr;
    Symbol = nullptr;
}

void TJQPluginShapeCursor::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* cursor = dynamic_cast<const TJQPluginShapeCursor*>(&source))
        OnNext = cursor->OnNext;
}

void TJQPluginShapeCursor::ClearEvents() {
    TJQImplementor::ClearEvents();
    OnNext = nullptr;
}

HRESULT TJQPluginShapeCursor::Next(IShapeFill* fill, VARIANT_BOOL* found) {
    return ApiResult(found, [&] {
        RequireArgument(fill);
        Current = Adjusted(static_cast<TJQShape*>(nullptr), OnNext, *this);
        if (!Current)
            return false;
        Tell(fill, &IShapeFill::SetOID, Current->OID);
        Tell(fill, &IShapeFill::AddComponent, Current->Kind, Variant());
        for (const TMapPointRec& point : Current->Points)
            Tell(fill, &IShapeFill::AddPoint, point.X, point.Y);
        return true;
    });
}

HRESULT TJQPluginShapeCursor::get_ShapeInfo(BSTR* info) {
    return ApiResult(info, [&]() -> std::optional<std::wstring> {
        if (!Current)
            return std::nullopt;
        Notify(Current->OnGetInfo, *Current);
        return Current->Info.empty() ? std::nullopt : std::optional(Current->Info);
    });
}

HRESULT TJQPluginShapeCursor::get_Label(BSTR* label) {
    return ApiResult(label, [&] {
        const bool hasLabel = Current && Current->LabelVisible && !Current->Label.empty();
        return hasLabel ? std::optional(Current->Label) : std::nullopt;
    });
}

HRESULT TJQPluginShapeCursor::get_LabelAnchor(IMapPoint** anchor) {
    return ApiResult(anchor,
                     [&] { return FalseIfNull(Current && Current->LabelVisible ? Current->LabelAnchor : nullptr); });
}

HRESULT TJQPluginShapeCursor::get_TextSymbol(ITextSymbol** symbol) {
    return ApiResult(symbol,
                     [&] { return FalseIfNull(Current && Current->LabelVisible ? Current->TextSymbol : nullptr); });
}

template <class Symbol>
static HRESULT GiveSymbol(Symbol** symbol, const TJQShape* shape) {
    return ApiResult(symbol, [&] { return FalseIfNull(shape ? shape->Symbol.As<Symbol>() : nullptr); });
}

HRESULT TJQPluginShapeCursor::get_MarkerSymbol(IMarkerSymbol** symbol) {
    return GiveSymbol(symbol, Current);
}

HRESULT TJQPluginShapeCursor::get_LineSymbol(ILineSymbol** symbol) {
    return GiveSymbol(symbol, Current);
}

HRESULT TJQPluginShapeCursor::get_FillSymbol(IFillSymbol** symbol) {
    return GiveSymbol(symbol, Current);
}

void TJQLayer::Terminate() {
    Unregister();
    TJQMapControl::Terminate();
}

HRESULT TJQLayer::Register(const ComPtr<IMap>& map) {
    ComPtr<ILayerCollection> layers;
    if (map)
        map->get_Layers(layers.Receive());
    return m_layers.Add(layers, this);
}

HRESULT TJQLayer::CheckVisible(LONG scale, DeviceType device, VARIANT_BOOL* isVisible) {
    return CheckVisibility(scale, device, isVisible);
}

void TJQPluginShapeLayer::Assign(const TJQImplementor& source) {
    TJQLayer::Assign(source);
    TakeSettings<TJQShapeLayerSettings>(*this, source);
}

void TJQPluginShapeLayer::ClearEvents() {
    TJQLayer::ClearEvents();
    OnQueryShapes = nullptr;
    OnQueryShape = nullptr;
}

HRESULT TJQPluginShapeLayer::CheckLabelVisible(LONG scale, DeviceType device, VARIANT_BOOL* isVisible) {
    return ApiResult(isVisible, [&] { return LabelVisibility.Check(scale, device); });
}

HRESULT TJQPluginShapeLayer::get_Selectable(VARIANT_BOOL* isSelectable) {
    return ApiResult(isSelectable, [&] { return Selectable; });
}

HRESULT TJQPluginShapeLayer::get_ScalableSymbol(VARIANT_BOOL* isScalable) {
    return ApiResult(isScalable, [&] { return ScalableSymbol; });
}

HRESULT TJQPluginShapeLayer::get_ReferenceScale(LONG* scale) {
    return ApiResult(scale, [&] { return ReferenceScale; });
}

template <class Event, class Argument>
static auto CursorFrom(const Event& event, TJQPluginShapeLayer& layer, Argument argument) {
    if (!event)
        RefuseCall(E_NOTIMPL);
    return FalseIfNull(Adjusted(ComPtr<IPluginShapeCursor>(), event, layer, argument));
}

HRESULT TJQPluginShapeLayer::QueryShapes(IMapRect* rect, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] {
        RequireArgument(rect);
        return CursorFrom(OnQueryShapes, *this, rect);
    });
}

HRESULT TJQPluginShapeLayer::QueryShapeById(LONG id, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] { return CursorFrom(OnQueryShape, *this, id); });
}

void TJQStdShapeLayer::Assign(const TJQImplementor& source) {
    TJQPluginShapeLayer::Assign(source);
    if (const auto* layer = dynamic_cast<const TJQStdShapeLayer*>(&source)) {
        m_shapes = layer->m_shapes;
        m_lastId = std::max(m_lastId, layer->m_lastId);
    }
}

void TJQStdShapeLayer::Abandon() {
    m_shapes.clear();
    TJQPluginShapeLayer::Abandon();
}

void TJQStdShapeLayer::AddShape(TJQShape& shape) {
    RemoveShape(shape);
    shape.OID = ++m_lastId;
    m_shapes.emplace(shape.OID, &shape);
}

void TJQStdShapeLayer::RemoveShape(const TJQShape& shape) {
    if (HasShape(shape))
        m_shapes.erase(shape.OID);
}

bool TJQStdShapeLayer::HasShape(const TJQShape& shape) const {
    return Find(shape.OID) == &shape;
}

TJQShape* TJQStdShapeLayer::Find(LONG id) const {
    const auto found = m_shapes.find(id);
    return found == m_shapes.end() ? nullptr : found->second;
}

ComPtr<TJQPluginShapeCursor> TJQStdShapeLayer::Walk(std::vector<LONG> ids) {
    if (ids.empty())
        return nullptr;
    const auto cursor = Create<TJQPluginShapeCursor>();
    // By their numbers, for a shape may be removed before its turn comes.
    cursor->OnNext = [layer = ComPtr(this), left = std::make_shared<std::vector<LONG>>(std::move(ids))](
                         TJQPluginShapeCursor&, TJQShape*& shape) {
        for (; !shape && !left->empty(); left->pop_back())
            shape = layer->Find(left->back());
    };
    return cursor;
}

HRESULT TJQStdShapeLayer::QueryShapes(IMapRect* rect, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] {
        RequireArgument(rect);
        const TMapRectRec area = MapRectFromIntf(rect);
        std::vector<LONG> ids;
        for (const auto& [id, shape] : m_shapes | std::views::reverse) {
            const bool isVisible = shape->OnGetVisible ? Adjusted(true, shape->OnGetVisible, *shape) : shape->Visible;
            if (isVisible && MapRectIntersects(shape->Bounds, area))
                ids.push_back(id);
        }
        return FalseIfNull(Walk(std::move(ids)));
    });
}

HRESULT TJQStdShapeLayer::QueryShapeById(LONG id, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] {
        TJQShape* const shape = Find(id);
        const auto found = shape ? Walk({id}) : nullptr;
        if (found)
            found->Current = shape;
        return FalseIfNull(found);
    });
}

} // namespace LumoLayer
