#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {

static LONG lastLayerNumber = 0;

LONG NextLayerNumber() {
    return ++lastLayerNumber;
}

void KeepLayerNumber(LONG number) {
    lastLayerNumber = std::max(lastLayerNumber, number);
}

/// Up to which scale the map shows a folder's objects; 0 for no limit.
static LONG MaxScaleOf(const TFolderLook& look) {
    constexpr LONG kMaxScales[] = {200000, 30000, 6000, 1500};
    return look.FAllScales ? 0 : kMaxScales[std::clamp(look.FScaleLevel, 0, 3)];
}

void TUIFolder::MakeLayer() {
    FLayer = Create<TJQStdShapeLayer>();
    FLayer->OnBeforeCheckVisible = [this](TJQMapControl&) {
        FPixelSize = Map().DeviceToMapMeasure(1);
        ApplyTimeFilter();
    };
    if (FSavedLayerTag.empty())
        return NumberLayer(NextLayerNumber());
    NumberLayer(FSavedLayerNumber);
    FLayer->Tag = std::exchange(FSavedLayerTag, {});
    FLayer->VisibleState = FSavedLayerVisible;
}

void TUIFolder::NumberLayer(LONG number) {
    FLayer->Code = number;
    FLayer->Tag = LayerTag(number);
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
    FLayer->PlaceCode = L"8990LUMOLAYER:" + IntToHex(FLayer->Code);
    if (FLayer->ParentControl)
        FLayer->PlaceCode += FLayer->ParentControl->PlaceCode;
    FLayer->Visibility.MaxScale = MaxScaleOf(*this);

    if (FAILED(FLayer->Register(Map().Map))) {
        // A file has the tag of another layer.
        NumberLayer(NextLayerNumber());
        FLayer->Register(Map().Map);
    }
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
