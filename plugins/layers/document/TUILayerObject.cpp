#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/TUIDocument.h"

using namespace VeskCore;

namespace LumoLayer {

TUILayerObject::~TUILayerObject() {
    RemoveShape();
}

void TUILayerObject::RemoveShape() {
    if (FShape && FParent && FParent->Layer())
        FParent->Layer()->RemoveShape(*FShape);
    FShape = nullptr;
}

TMapRectRec TUILayerObject::GetExtent() const {
    return FShape ? FShape->Bounds : TUIMapObject::GetExtent();
}

void TUILayerObject::SetVisible(bool visible) {
    FVisible = visible;
    if (FShape)
        FShape->Visible = visible;
}

void TUILayerObject::HideOnMap() {
    if (!FShape)
        return;
    FShape->Visible = false;
    Map().Invalidate(true);
}

void TUILayerObject::ShowOnMap() {
    if (FShape)
        FShape->Visible = FVisible;
}

void TUILayerObject::ResetPresentation() {
    TUIMapObject::ResetPresentation();
    if (FShape)
        FShape->ReleaseSymbols();
}

TJQShape& TUILayerObject::ShapeInLayer() {
    if (!FShape) {
        FShape = std::make_unique<TJQShape>();
        FShape->OnGetInfo = [this](TJQShape&) { OnShapeInfoQuery(); };
    }
    JoinLayer();
    return *FShape;
}

void TUILayerObject::JoinLayer() {
    const auto layer = FShape && FParent ? FParent->Layer() : nullptr;
    if (layer && !layer->HasShape(*FShape))
        layer->AddShape(*FShape);
}

void TUILayerObject::UpdatePresentation() {
    std::vector<TMapPointRec> points = FindPlace();
    if (!IsDrawnAsShape())
        return RemoveShape();

    TJQShape& shape = ShapeInLayer();
    shape.Visible = FVisible;
    shape.OnGetVisible = nullptr;
    if (FHasTimeSpan)
        shape.OnGetVisible = [this](TJQShape& asked, bool& visible) { visible = asked.Visible && PassesTimeFilter(); };
    shape.LabelVisible = !FHideLabel;
    shape.Label = ShownName(FName);
    shape.TextSymbol = FHideLabel ? nullptr : SharedLooks().LabelSymbolOf(*this);
    shape.Points = std::move(points);

    const auto style = BuildShapeStyle(shape);
    shape.Symbol = style->GetSymbol();
    shape.Bounds = style->GetBounds(Map().Device, shape.Points);
}

TUIFolder& TUILayerObject::SharedLooks() const {
    return FParent ? *FParent : FDocument;
}

void TUILayerObject::OnShapeInfoQuery() {
    FDocument.FIdentifiedObject = FHandle;
}

ComPtr<IFeature> TUILayerObject::Feature() const {
    if (!FShape || !FParent)
        return FBuilding;
    return Ask(Map().Factory.As<IVeskObjectFactory2>(), &IVeskObjectFactory2::CreateFeature, FParent->Layer(),
               FShape->OID);
}

void TUILayerObject::SetCardTab(const ComPtr<ICalloutTab>& tab) {
    if (FCardOpening)
        FCardTab = tab;
}

void TUILayerObject::ShowInfoCard() {
    const auto feature = Feature();
    if (!feature)
        return;
    if (const auto selection = FDocument.FSelection) {
        selection->RemoveAllFeatures();
        selection->AddFeature(feature.Get());
    }

    FCardOpening = true;
    ComPtr<ICallout> card;
    Map().Map.As<IMap2>()->CreateInfoCard(feature.Get(), card.Receive());
    FCardOpening = false;
    const auto tab = std::exchange(FCardTab, nullptr);
    if (!card)
        return;
    Map().Graphics->AddGraphic(card.Get());
    if (tab)
        card->putref_ActiveTab(tab.Get());
}

std::shared_ptr<TJQShapeStyle> TUILine::BuildShapeStyle(TJQShape& shape) {
    shape.Kind = ComponentDimensionLine;
    const auto style = std::make_shared<TJQShapeStyleLine>();
    style->Assign({.Color = FLineColor, .Width = FLineWidth});
    style->CreateSymbol(Map().Factory);
    return style;
}

std::shared_ptr<TJQShapeStyle> TUIPolygon::BuildShapeStyle(TJQShape& shape) {
    shape.Kind = ComponentDimensionPolygon;
    const auto style = std::make_shared<TJQShapeStylePolygon>();
    style->Assign({.Style = FPolyMode == kOutline ? SimpleFillStyleNull : SimpleFillStyleSolid,
                   .ColorFg = FFillColor,
                   .ColorBg = FFillColor,
                   .Outline = {.Style = FPolyMode == kArea ? SimpleLineStyleNull : SimpleLineStyleSolid,
                               .Color = FLineColor,
                               .Width = FLineWidth}});
    style->CreateSymbol(Map().Factory);
    return style;
}

} // namespace LumoLayer
