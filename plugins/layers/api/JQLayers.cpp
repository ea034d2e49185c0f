#include "plugins/layers/api/JQLayers.h"

#include <algorithm>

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
        Current = GetNext();
        if (!Current)
            return false;
        Tell(fill, &IShapeFill::SetOID, Current->OID);
        ThrowIfFailed(fill->AddComponent(Current->Kind, VARIANT{}));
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
        // One that isn't drawn still names the shape.
        return Current && !Current->Label.empty() ? std::optional(Current->Label) : std::nullopt;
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
    return ApiCall(symbol, [&] {
        if (shape)
            *symbol = shape->Symbol.As<Symbol>().Detach();
        return *symbol ? S_OK : S_FALSE;
    });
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
        m_removed = layer->m_removed;
        m_lastId = std::max(m_lastId, layer->m_lastId);
    }
}

void TJQStdShapeLayer::Abandon() {
    m_shapes.clear();
    m_removed = 0;
    TJQPluginShapeLayer::Abandon();
}

void TJQStdShapeLayer::AddShape(TJQShape& shape) {
    RemoveShape(shape);
    shape.OID = ++m_lastId;
    m_shapes.push_back({shape.OID, &shape});
}

void TJQStdShapeLayer::RemoveShape(const TJQShape& shape) {
    if (!HasShape(shape))
        return;
    std::ranges::lower_bound(m_shapes, shape.OID, {}, &Entry::id)->shape = nullptr;
    // All may go one by one.
    if (++m_removed > m_shapes.size() / 2) {
        std::erase_if(m_shapes, [](const Entry& entry) { return !entry.shape; });
        m_removed = 0;
    }
}

bool TJQStdShapeLayer::HasShape(const TJQShape& shape) const {
    return Find(shape.OID) == &shape;
}

TJQShape* TJQStdShapeLayer::Find(LONG id) const {
    const auto found = std::ranges::lower_bound(m_shapes, id, {}, &Entry::id);
    return found != m_shapes.end() && found->id == id ? found->shape : nullptr;
}

bool TJQStdShapeLayer::IsShown(TJQShape& shape, const TMapRectRec& area) const {
    if (shape.Icon && !shape.Points.empty()) {
        const auto [x, y] = shape.Points.front();
        shape.Bounds = {x + shape.Icon->MinX * PixelSize, y + shape.Icon->MinY * PixelSize,
                        x + shape.Icon->MaxX * PixelSize, y + shape.Icon->MaxY * PixelSize};
    }
    return MapRectIntersects(shape.Bounds, area) &&
           (shape.OnGetVisible ? Adjusted(true, shape.OnGetVisible, shape) : shape.Visible);
}

/// Gives the shapes that an area shows, or one. It goes by their numbers, for they may come and go meanwhile.
class TJQStdShapeLayer::Walk : public TJQPluginShapeCursor {
public:
    Walk(ComPtr<TJQStdShapeLayer> layer, const TMapRectRec& area) : m_layer(std::move(layer)), m_area(area) {}
    Walk(ComPtr<TJQStdShapeLayer> layer, LONG id) : m_layer(std::move(layer)), m_last(id - 1), m_end(id) {}

    bool IsAtEnd() const { return FindNext() == m_layer->m_shapes.end(); }

protected:
    ~Walk() override = default;

    TJQShape* GetNext() override {
        const auto next = FindNext();
        if (next == m_layer->m_shapes.end())
            return nullptr;
        m_last = next->id;
        m_place = next - m_layer->m_shapes.begin();
        return next->shape;
    }

private:
    std::vector<Entry>::const_iterator FindNext() const {
        const std::vector<Entry>& shapes = m_layer->m_shapes;
        const bool stands = m_place < shapes.size() && shapes[m_place].id == m_last;
        auto next = stands ? shapes.begin() + m_place + 1 : std::ranges::upper_bound(shapes, m_last, {}, &Entry::id);
        const auto isWanted = [&](const Entry& entry) {
            return entry.shape && (!m_area || m_layer->IsShown(*entry.shape, *m_area));
        };
        while (next != shapes.end() && next->id <= m_end && !isWanted(*next))
            ++next;
        return next != shapes.end() && next->id <= m_end ? next : shapes.end();
    }

    const ComPtr<TJQStdShapeLayer> m_layer;
    const std::optional<TMapRectRec> m_area;
    /// The number of the last that was given, and where that stood.
    LONG m_last = 0;
    std::size_t m_place = 0;
    const LONG m_end = std::numeric_limits<LONG>::max();
};

HRESULT TJQStdShapeLayer::QueryShapes(IMapRect* rect, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] {
        RequireArgument(rect);
        const auto walk = Create<Walk>(ComPtr(this), MapRectFromIntf(rect));
        return FalseIfNull(walk->IsAtEnd() ? nullptr : walk);
    });
}

HRESULT TJQStdShapeLayer::QueryShapeById(LONG id, IPluginShapeCursor** cursor) {
    return ApiResult(cursor, [&] {
        TJQShape* const shape = Find(id);
        const auto walk = shape ? Create<Walk>(ComPtr(this), id) : nullptr;
        if (walk)
            walk->Current = shape;
        return FalseIfNull(walk);
    });
}

} // namespace LumoLayer
