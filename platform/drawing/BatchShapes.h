#pragma once

#include "platform/Types.h"

/// While it is on, polygons and lines on a memory context may wait, to be drawn together by all cores. Whatever else
/// uses the context sees them drawn; only who looks at the bits of its bitmap, or selects another, has to call this
/// first. Each call draws what waits.
void BatchShapes(HDC dc, bool on);
