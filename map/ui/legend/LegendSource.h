#pragma once

#include "map/ui/legend/VeskLegendItem.h"

// What an object of the plug-in API says of itself as an entry of the legend. Failing calls throw _com_error.

LegendId LegendIdOf(const ComPtr<IUnknown>& object);

/// The parent control that it names, if that has an appearance; else null.
ComPtr<IUnknown> LegendParentOf(const ComPtr<IUnknown>& object);

/// Whether its chain of parents returns to itself, is longer than 99, or cannot be read.
bool HasCyclicParents(const ComPtr<IUnknown>& object);

/// All but the parent. Throws Tesvil::exception for an object without appearance, placement or caption.
VeskLegendItem::Fields DescribeLegendSource(const ComPtr<IUnknown>& object);
