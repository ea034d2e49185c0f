#pragma once

#include "platform/Types.h"

/// Numbers in resources/strings.
enum CityWindowText : UINT {
    kTextProgramName = 128,
    kTextUsage = 50001,
    kTextCityNotFound,
    kTextCityNotOpened,
    kTextDetails,
    kTextMapNotRead,
    kTextMapIncomplete,
    kTextNoDisplay,
    kTextPictureNotWritten,
    kTextIdentify = 50011,
    kTextZoomFrame,
    kTextMeasure,
    kTextRadius,
    kTextBack,
    kTextForward,
    kTextWholeMap,
};
