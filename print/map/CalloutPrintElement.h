#pragma once

#include "print/elements/IPrintElement.h"

class PrintElementSet;

namespace jqMap {
class JQCallout;
}

/// Prints an open callout of the map: itself on the map, and its card while only its number stands there. It has
/// IPrintCalloutInt too. The window is the preview's; the set must outlive the element, the callout need not.
PrintElementPtr CreateCalloutPrintElement(PrintElementSet& elements, HWND previewWindow,
                                          const jqMap::JQCallout& callout, bool printingEnabled);
