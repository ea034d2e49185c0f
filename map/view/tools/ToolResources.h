#pragma once

#include "platform/Types.h"

namespace jqMap {

/// Numbers of the tools' cursors and pictures in resources/files.
enum ToolResource : WORD {
    kCursorIdentify = 2001,
    kCursorPanBottom = 2002,
    kCursorPanLeft = 2003,
    kCursorPanLeftBottom = 2004,
    kCursorPanLeftTop = 2005,
    kCursorPanRight = 2006,
    kCursorPanRightBottom = 2007,
    kCursorPanRightTop = 2008,
    kCursorPan = 2009,
    kCursorPanTop = 2010,
    kCursorZoomIn = 2011,
    kCursorZoomOut = 2012,
    kCursorMeasure = 2016,
    kCursorCross = 2017,
    kPictureMeasurePointer = 2021,
    kPictureVertex = 2022,
    kPictureTitleFrame = 2024,
    kPictureClear = 2025,
    kPictureDeleteVertex = 2026,
    kCursorIdentifyAlt = 2027,
    kCursorBalloon = 2028,
};

} // namespace jqMap
