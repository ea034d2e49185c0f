#pragma once

#include "platform/Types.h"

/// Between px (1/96 inch) and the units of a device context, by way of hundredths of a millimetre.
SIZE PxToDevice(HDC dc, SIZE px);
SIZE DeviceToPx(HDC dc, SIZE device);
