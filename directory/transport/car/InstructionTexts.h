#pragma once

#include "routing/car/directions/IDrivingDirection.h"

#include <string>

class BaseQueryCache;

// The words for an item of a car route; empty for a stop. The item keeps the name of its street once that has been
// read. They throw Tesvil::exception for a turn or a bearing that does not exist.

/// Plain text: "Поворот налево на улицу Мира".
std::wstring MakeInstructionText(BaseQueryCache& data, VeskRouting::IDirectionItem& item);
/// The same as HTML.
std::wstring MakeInstructionScreenText(BaseQueryCache& data, VeskRouting::IDirectionItem& item);
/// HTML that speaks to the driver: "Поверните налево на <b>улицу Мира</b>". One who `continues` is already on the way.
std::wstring MakeInstructionPrintText(BaseQueryCache& data, VeskRouting::IDirectionItem& item, bool continues);
