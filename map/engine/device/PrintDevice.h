#pragma once

#include "map/engine/device/JQMapDevice.h"

/// A map device whose bitmap has a resolution of the caller's choice, for pictures that go onto paper.
class PrintDevice final : public jqMap::JQMapDevice {
public:
    /// `extent` is fitted into `rect`. Without a reference there is nothing to draw on.
    PrintDevice(int dotsPerInch, const RECT& rect, const jqMap::GeoRect& extent, HDC reference,
                const jqMap::IJQMapProject* project);
};

/// A size in the pixels of another resolution. It goes through whole tenths of a millimetre.
SIZE ConvertDeviceSize(SIZE size, int fromDotsPerInch, int toDotsPerInch);
