#pragma once

#include "print/elements/IPrintElement.h"

class HTMLitePrinter;

/// A pass through a loaded document, which flows on from area to area. With `restartEachCall` every area gets it from
/// its beginning. A document that is higher than 30 mm does not begin in a strip that is lower than that: the job then
/// takes the strip, and has more. It keeps the printer, which no other job may use meanwhile.
std::shared_ptr<VeskHidden::IElementPrintJob> CreateHTMLPrintJob(std::shared_ptr<HTMLitePrinter> printer,
                                                                 bool restartEachCall);
