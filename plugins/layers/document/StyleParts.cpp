#include "plugins/layers/document/StyleParts.h"

#include "platform/system/LetterCase.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

constexpr std::wstring_view kDefaultPin = L"defpin.png";

/// Labels of 10 points have the scale 1.
constexpr double kPointsOfScale = 10;
constexpr double kLargestLabel = 1000;
constexpr int kWidestLine = 1000;

void LoadColour(std::wstring_view text, COLORREF& colour) {
    if (text.starts_with(L'#')) // as in HTML
        text.remove_prefix(1);
    if (!text.empty())
        colour = KMLColorToInt(text) & 0xFFFFFF;
}

std::wstring SaveColour(COLORREF colour) {
    return IntToKMLColor(static_cast<std::int32_t>(0xFF000000 | colour));
}

/// A fraction of the picture, from its lower left corner.
double LoadHotSpot(const std::wstring& value, const std::wstring& units, LONG size) {
    const double number = KMLTextToFloat(value);
    if (Platform::EqualInAnyCase(units, L"pixels") && size > 0)
        return number / size;
    if (Platform::EqualInAnyCase(units, L"insetPixels") && size > 0) // from the upper right one
        return 1 - number / size;
    return number;
}

void ShowPicture(TIconLook& look, const TKMLPicture& picture, const TKMLVec2& hotSpot) {
    look.FIcon = picture.file;
    look.FIconName = picture.name;
    look.FWebPicture = nullptr;
    const bool isDefault = look.FIconName == kDefaultPin;
    look.FHotX = isDefault ? 0 : LoadHotSpot(hotSpot.x, hotSpot.xunits, picture.size.cx);
    look.FHotY = isDefault ? 1 : LoadHotSpot(hotSpot.y, hotSpot.yunits, picture.size.cy);
}

} // namespace

void LoadLabel(const TKMLStyle& style, TLabelLook& look, bool& isHidden) {
    const TKMLLabelStyle* label = style.LabelStyle.get();
    if (!label)
        return;
    const double scale = label->scale.empty() ? 1 : KMLTextToFloat(label->scale);
    look.FFontSize = std::lround(std::clamp(scale * kPointsOfScale, 0.0, kLargestLabel));
    LoadColour(label->color, look.FLabelColor);
    look.FFontStyle = static_cast<BYTE>(HexToInt(label->style));
    if (!label->face.empty() && look.FFontName != label->face)
        look.FFontName = label->face;
    isHidden = !KMLTextIsTrue(label->visible);
}

void LoadLine(const TKMLStyle& style, TLineLook& look) {
    const TKMLLineStyle* line = style.LineStyle.get();
    if (!line)
        return;
    LoadColour(line->color, look.FLineColor);
    if (!line->width.empty())
        look.FLineWidth = std::clamp(HexOrDecimalToInt(line->width), 1, kWidestLine);
}

void LoadFill(const TKMLStyle& style, TFillLook& look) {
    const TKMLPolyStyle* area = style.PolyStyle.get();
    if (!area)
        return;
    LoadColour(area->color, look.FFillColor);
    const bool isFilled = KMLTextIsTrue(area->fill);
    if (KMLTextIsTrue(area->outline))
        look.FPolyMode = isFilled ? TFillLook::kOutlineAndArea : TFillLook::kOutline;
    else if (isFilled)
        look.FPolyMode = TFillLook::kArea;
    else if (area->fill.empty() != area->outline.empty()) // one is off, the other not mentioned
        look.FPolyMode = area->fill.empty() ? TFillLook::kArea : TFillLook::kOutline;
}

void LoadIcon(const TKMLStyle& style, TIconLook& look, bool keepsSame, TKMLParser& parser) {
    const TKMLIconStyle* icon = style.IconStyle.get();
    if (!icon || !icon->Icon)
        return;
    const std::wstring& href = icon->Icon->href;
    if (TKMLFileManager::GetLocationKind(href) == TKMLFileManager::LocationKind::Web) {
        look.FIconHeading = HexOrDecimalToInt(icon->heading);
        look.FWebPicture =
            std::make_shared<const TWebPicture>(TWebPicture{href, parser.IsForeign(*icon->Icon), icon->hotSpot});
        return;
    }
    const bool isSame = keepsSame && !look.FIconName.empty() && ExtractBareFileName(href) == look.FIconName;
    const TKMLPicture* picture = isSame ? nullptr : parser.FindPicture(href);
    if (isSame || picture) {
        look.FIconHeading = HexOrDecimalToInt(icon->heading);
        look.FWebPicture = nullptr;
    }
    if (picture)
        ShowPicture(look, *picture, icon->hotSpot);
}

bool TakeWebPicture(TIconLook& look, const FindWebPicture& find) {
    const auto wanted = look.FWebPicture;
    const TKMLPicture* const picture = wanted ? find(*wanted) : nullptr;
    if (picture)
        ShowPicture(look, *picture, wanted->FHotSpot);
    return picture;
}

void SaveLabel(TKMLStyle& style, const TLabelLook& look, bool isHidden) {
    TKMLLabelStyle& label = style.GetLabelStyle();
    label.color = SaveColour(look.FLabelColor);
    label.scale = FloatToKMLText(look.FFontSize / kPointsOfScale);
    label.face = look.FFontName;
    label.visible = BoolToKMLText(!isHidden);
    label.style = IntToHex(look.FFontStyle);
}

void SaveLine(TKMLStyle& style, const TLineLook& look) {
    TKMLLineStyle& line = style.GetLineStyle();
    line.color = SaveColour(look.FLineColor);
    line.width = IntToKMLColor(std::max<LONG>(look.FLineWidth, 1)); // hexadecimal, like a colour (FROZEN.md)
}

void SaveFill(TKMLStyle& style, const TFillLook& look) {
    TKMLPolyStyle& area = style.GetPolyStyle();
    area.color = SaveColour(look.FFillColor);
    area.fill = BoolToKMLText(look.FPolyMode != TFillLook::kOutline);
    area.outline = BoolToKMLText(look.FPolyMode != TFillLook::kArea);
}

void SaveIcon(TKMLStyle& style, const TIconLook& look, TKMLParser& parser) {
    if (look.FIconName.empty() && !look.FWebPicture)
        return;
    TKMLIconStyle& icon = style.GetIconStyle();
    icon.scale = L"1.0";
    icon.heading = IntToHex(look.FIconHeading);
    if (look.FWebPicture) {
        icon.GetIcon().href = look.FWebPicture->FAddress;
        icon.GetIcon().foreign = look.FWebPicture->FForeign ? L"1" : L"";
        icon.hotSpot = look.FWebPicture->FHotSpot;
        return;
    }
    parser.LinkPicture(icon.GetIcon().href, look.FIconName, look.FIcon);
    icon.hotSpot = {FloatToKMLText(look.FHotX), FloatToKMLText(look.FHotY), L"fraction", L"fraction"};
}

} // namespace LumoLayer
