#pragma once

#include "api/idl/Commands.h"
#include "platform/objects/ComPtr.h"
#include "print/map/IPrintCalloutInt.h"

class PrintElementSet;

// What the preview's context menu offers. A command is made for one menu, and holds the state of the moment at which
// that opens. The set must outlive it.

/// Lays the element out in so many columns, from then on too. The current one is checked.
ComPtr<VeskCore::ICommandAction>
MakeColumnLayoutCommand(PrintElementSet& elements, std::shared_ptr<Private::IPrintElementLayoutManagerInt> element,
                        int count, int currentCount);

/// Shows the callout whole, or as a number with a card below the map.
ComPtr<VeskCore::ICommandAction> MakeCalloutViewSwitch(PrintElementSet& elements,
                                                       std::shared_ptr<Private::IPrintCalloutInt> callout,
                                                       Private::IPrintCalloutInt::ViewMode mode);

ComPtr<VeskCore::ICommandAction>
MakeCalloutPrintingSwitch(PrintElementSet& elements, std::shared_ptr<Private::IPrintCalloutInt> callout, bool enable);
