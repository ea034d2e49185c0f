#pragma once

#include "platform/Types.h"

// Drawings that are recorded once and played at any size. Lines and letters stay vectors.

using HENHMETAFILE = struct EnhancedMetafileHandle*;

/// A context that records what is drawn within `frame`, which is in hundredths of a millimetre from the context's
/// origin. GetDeviceCaps answers as for `reference`, or for the screen when that is null.
HDC CreateEnhMetaFileW(HDC reference, const RECT* frame);

/// Deletes the context and returns what it recorded.
HENHMETAFILE CloseEnhMetaFile(HDC dc);

/// Stretches the frame over a logical rectangle. Where nothing was recorded, the target stays as it is.
BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rect);

BOOL DeleteEnhMetaFile(HENHMETAFILE metafile);
