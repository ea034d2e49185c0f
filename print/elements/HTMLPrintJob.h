#pragma once

#include "print/elements/IPrintElement.h"

class HTMLitePrinter;

/// A pass through a loaded document, which flows on from area to area. With `restartEachCall` every area gets it from
/// its beginning. A document that does not fit declines to begin in a strip that is lower than 30 mm, or than the
/// element at its top that is to stay in one piece. The job keeps the printer, which no other may use meanwhile.
std::shared_ptr<VeskHidden::IElementPrintJob> CreateHTMLPrintJob(std::shared_ptr<HTMLitePrinter> printer,
                                                                 bool restartEachCall);
