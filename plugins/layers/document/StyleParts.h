#pragma once

#include "plugins/layers/document/ObjectValues.h"
#include "plugins/layers/kml/TKMLParser.h"

// The parts of a look in a KML style. What the style lacks leaves the look as it was.

namespace LumoLayer {

/// Whether a picture that isn't there may be later: it lies on the web, or only the user's layers have been copied so
/// far.
bool MayStillCome(const std::wstring& address, const TKMLParser& parser);
/// Has the link name a picture that is still to come. False when there is none, or only the user's own files may name
/// it.
bool LinkAwaited(std::wstring& href, const TWebPicture* picture, TKMLParser& parser);

void LoadLabel(const TKMLStyle& style, TLabelLook& look, bool& isHidden);
void LoadLine(const TKMLStyle& style, TLineLook& look);
void LoadFill(const TKMLStyle& style, TFillLook& look, TKMLParser& parser);
/// An icon that can't be shown counts as none. One of the name that the look has is not read again when `keepsSame`.
void LoadIcon(const TKMLStyle& style, TIconLook& look, bool keepsSame, TKMLParser& parser);

/// Shows the picture from the web that the look is waiting for. Whether there is one.
bool TakeWebPicture(TIconLook& look, const FindWebPicture& find);

void SaveLabel(TKMLStyle& style, const TLabelLook& look, bool isHidden);
void SaveLine(TKMLStyle& style, const TLineLook& look, const TKMLParser& parser);
void SaveFill(TKMLStyle& style, const TFillLook& look);
void SaveIcon(TKMLStyle& style, const TIconLook& look, TKMLParser& parser);

} // namespace LumoLayer
