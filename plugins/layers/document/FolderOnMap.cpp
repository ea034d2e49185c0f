#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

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
        FDocument.surroundings.onChanged();
    };
    FLayer->OnBeforeCheckVisible = [this](TJQMapControl&) {
        FPixelSize = Map().DeviceToMapMeasure(1);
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

const TJQRaster& TUIFolder::MarkerRaster(const TPicture& icon) {
    if (FMarkerRaster.GetPicture() != icon)
        FMarkerRaster = TJQRaster(icon);
    FMarkerRaster.Initialize(Map().Factory);
    return FMarkerRaster;
}

void TUIFolder::ResetPresentation() {
    if (FLayer)
        FLayer->Terminate();
    FMarkerRaster.Terminate();
}

} // namespace LumoLayer
