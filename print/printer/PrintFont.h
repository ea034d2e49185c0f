#pragma once

#include "platform/Types.h"

/// Puts the font of plain text on paper, 12 points at the context's resolution, into `slot` and deletes the font that
/// was there. The last one is the caller's to delete.
void CreatePrintFont(HDC dc, HFONT& slot);
