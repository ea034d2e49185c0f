#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

using namespace VeskCore;

namespace LumoLayer {

/// Up to which scale the map shows a folder's objects; 0 for no limit.
static LONG MaxScaleOf(const TFolderLook& look) {
    constexpr LONG kMaxScales[] = {200000, 30000, 6000, 1500};
    return look.FAllScales ? 0 : kMaxScales[std::clamp(look.FScaleLevel, 0, 3)];
}

void TUIFolder::MakeLayer() {
    FLayer = Create<TJQStdShapeLayer>();
    FLayer->OnVisibleStateChanged = [this](TJQMapControl&, bool) {
        FDocument.surroundings.onSwitched();
        FDocument.Changed();
    };
    FLayer->OnBeforeCheckVisible = [this](TJQMapControl&) {
        FLayer->PixelSize = Map().DeviceToMapMeasure(1);
        ApplyTimeFilter();
    };
    FLayer->Code = FSavedLayerTag.empty() ? NextLayerNumber() : FSavedLayerNumber;
    FLayer->VisibleState = FSavedLayerVisible && !IsInHiddenGroup(*this);
    FSavedLayerTag.clear();
}

/// A folder without a picture of its own has that of its kind.
static TPicture PictureOf(const TUIFolder& folder) {
    const int number = folder.FIconIndex == kOwnIcon ? static_cast<int>(folder.FKind) : folder.FIconIndex;
    return folder.FTreeIcon ? folder.FTreeIcon : folder.FDocument.surroundings.getIcon(number);
}

void TUIFolder::UpdatePresentation() {
    ForgetLooks();
    if (FLayer)
        FLayer->Terminate();
    else
        MakeLayer();

    FLayer->Caption = LayerCaption(FName);
    FLayer->Description = FDescription;
    FLayer->Raster.SetPicture(PictureOf(*this));
    FLayer->InitRaster(Map().Factory);
    FLayer->ParentControl = FParent ? FParent->FLayer : nullptr;
    FLayer->Visibility.MaxScale = MaxScaleOf(*this);
    AddToMap(*FLayer.Get(), !FReadOnly, [this] {
        FLayer->PlaceCode = L"8990LUMOLAYER:" + IntToHex(FLayer->Code);
        if (FLayer->ParentControl)
            FLayer->PlaceCode += FLayer->ParentControl->PlaceCode;
        return FLayer->Register(Map().Map);
    });
}

const std::shared_ptr<TJQShapeStylePoint>& TUIFolder::MarkerOf(const TIconLook& look) {
    auto& marker = FMarkers[{look.FIcon, look.FHotX, look.FHotY}];
    if (!marker) {
        TPointSettings settings{.Raster = TJQRaster(look.FIcon)};
        settings.Raster.HotX = look.FHotX;
        settings.Raster.HotY = look.FHotY;
        marker = std::make_shared<TJQShapeStylePoint>();
        marker->Assign(settings);
        marker->CreateSymbol(Map().Factory);
    }
    return marker;
}

const ComPtr<ITextSymbol>& TUIFolder::LabelSymbolOf(const TLabelLook& look) {
    ComPtr<ITextSymbol>& symbol = FLabelSymbols[look];
    if (!symbol) {
        TJQShapeStyleText style;
        style.Assign({.Name = look.FFontName,
                      .Size = look.FFontSize,
                      .Color = look.FLabelColor,
                      .Bold = (look.FFontStyle & TLabelLook::kBold) != 0,
                      .Italic = (look.FFontStyle & TLabelLook::kItalic) != 0,
                      .Underline = (look.FFontStyle & TLabelLook::kUnderline) != 0,
                      .StrikeOut = (look.FFontStyle & TLabelLook::kStrikeOut) != 0});
        style.CreateSymbol(Map().Factory);
        symbol = style.GetSymbol().As<ITextSymbol>();
    }
    return symbol;
}

void TUIFolder::ForgetLooks() {
    FMarkers.clear();
    FLabelSymbols.clear();
}

void TUIFolder::ResetPresentation() {
    if (FLayer)
        FLayer->Terminate();
    ForgetLooks();
}

} // namespace LumoLayer
