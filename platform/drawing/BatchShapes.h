#pragma once

#include "platform/drawing/Fineness.h"

/// While it is on, shapes and letters on a memory context may wait, to be drawn together by all cores. Whatever else
/// uses the context sees them drawn; only who looks at the bits of its bitmap, or selects another, has to call this
/// first. Each call draws what waits.
void BatchShapes(HDC dc, bool on);

namespace Platform {

/// For a picture that is drawn in its pixels and then shown finer than plain: thin lines, hatches and patterns are as
/// wide as if it were so fine already, or they would be too faint.
void SetFinenessOfStrokes(HDC dc, Fineness fineness);

} // namespace Platform
