#include "api/idl/Database.h"
#include "plugins/layers/document/Descriptions.h"
#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

using namespace VeskCore;

namespace LumoLayer {
namespace {

constexpr std::wstring_view kEditLink = L"edit_AA00FFLL";

/// The description, which scrolls, over a link that edits the object.
std::wstring InfoTextOf(const std::wstring& description) {
    return L"<table width=\"100%\" height=\"100%\"><tr><td><div style=\"width:100%; height:100%; overflow:auto; "
           L"padding-bottom:10px; margin-left:3px; margin-right:3px;\">" +
           description +
           L"</div></td></tr><tr height=\"1px\"><td width=\"100%\"><hr size=\"1px\">"
           L"<a style=\"color:#0066CC;\" href=\"" +
           std::wstring(kEditLink) + L"\">Редактировать объект</a></td></tr></table>";
}

} // namespace

TUIPoint::~TUIPoint() {
    ReleaseImplementor(FInfoBlock);
}

TMapRectRec TUIPoint::GetExtent() const {
    if (FByAddress && FBuilding)
        return MapRectFromIntf(Ask(FBuilding, &IFeature::get_BoundRect).Get());
    return TUIMapObject::GetExtent();
}

void TUIPoint::ResetPresentation() {
    TUILayerObject::ResetPresentation();
    if (FInfoBlock)
        FInfoBlock->Terminate();
}

std::shared_ptr<TJQShapeStyle> TUIPoint::BuildShapeStyle(TJQShape& shape) {
    if (FIconName == L"defpin.png") {
        FHotX = 0;
        FHotY = 1;
    }
    shape.Kind = ComponentDimensionPoint;
    const std::shared_ptr<TJQShapeStylePoint>& marker = SharedLooks().MarkerOf(*this);
    const SIZE size = marker->GetSettings().Raster.GetSize().value_or(SIZE{});
    const double left = -FHotX * size.cx, top = -FHotY * size.cy;
    shape.Icon = {left, top, left + size.cx, top + size.cy};
    return marker;
}

void TUIPoint::UpdatePresentation() {
    TUILayerObject::UpdatePresentation();
    if (IsDrawnAsShape())
        return ReleaseImplementor(FInfoBlock);

    if (FInfoBlock)
        FInfoBlock->Terminate();
    else
        MakeInfoBlock();
    FInfoBlock->Caption = LayerCaption(FName);
    FInfoBlock->Description = ShownName(FName);
    FInfoBlock->Raster.SetPicture(FIcon);
    FInfoBlock->InitRaster(Map().Factory);
    FInfoBlock->ParentControl = FParent ? FParent->Layer() : nullptr;
    AddToMap(*FInfoBlock.Get(), !FReadOnly, [this] {
        FInfoBlock->PlaceCode = L"8990LUMOLAYER:" + std::to_wstring(FInfoBlock->Code);
        return FInfoBlock->Register(Map().Map);
    });
    FInfoBlock->AddFeature(FBuilding);
}

void TUIPoint::MakeInfoBlock() {
    FInfoBlock = Create<TJQMapInfoLayerBlockEx>();
    FInfoBlock->Code = NextLayerNumber();
    FInfoBlock->VisibleState = !std::exchange(FHidden, false) && !IsInHiddenGroup(*this); // the legend has a switch
    SetVisible(!FOutsideMap);
    FInfoBlock->InfoController->UseShellActions = true;

    // The document's controller does the rest, as for the other objects.
    const ComPtr<TJQMapInfoController> document = FDocument.surroundings.infoController;
    FInfoBlock->OnCheck = [this](TJQImplementor&, IFeature* feature, bool& applies) { OnBlockCheck(feature, applies); };
    FInfoBlock->OnFill = [this, document](TJQImplementor&, IFeature* feature, ICalloutTab* tab) {
        Fire(document->OnFill, *document.Get(), feature, tab);
        const std::wstring text = DescriptionToShow(FDescription);
        tab->put_Text(Bstr(CanChange() ? InfoTextOf(text) : text).Get());
    };
    FInfoBlock->OnAction = [this, document](TJQImplementor&, ICalloutTab* tab, const std::wstring& action,
                                            bool& handled) {
        const bool edits = action.find(kEditLink) != std::wstring::npos;
        Fire(document->OnAction, *document.Get(), tab, edits ? L"editl_" + IntToHex(FHandle) : action, handled);
    };
    FInfoBlock->OnBeforeCheckVisible = [this](TJQMapControl&) { OnBlockVisibleQuery(); };
    FInfoBlock->OnVisibleStateChanged = [this](TJQMapControl&, bool) { FDocument.Changed(); };
}

void TUIPoint::OnBlockCheck(IFeature* feature, bool& applies) {
    applies = !FDocument.FEditing && FBuilding && SameDataRow(feature, FBuilding);
    if (!applies)
        return;
    FDocument.FIdentifiedObject = FHandle;
    const ComPtr<TJQMapInfoController> document = FDocument.surroundings.infoController;
    Fire(document->OnCheck, *document.Get(), feature, applies);
}

void TUIPoint::OnBlockVisibleQuery() {
    bool isVisible = PassesTimeFilter();
    if (!FDocument.FRangeFilter)
        for (const TUIFolder* folder = FParent; folder && isVisible; folder = folder->FParent)
            isVisible = !folder->FHasTimeSpan || (folder->FBegin <= FDocument.FNow && folder->FEnd >= FDocument.FNow);
    FInfoBlock->Visibility.Visible = isVisible;
    const ComPtr<TJQStdShapeLayer> layer = FParent ? FParent->Layer() : nullptr;
    FInfoBlock->Visibility.MaxScale = layer ? layer->Visibility.MaxScale : 0;
}

} // namespace LumoLayer
