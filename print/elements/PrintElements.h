#pragma once

#include "print/elements/IPrintElement.h"

class BaseViewThreadContext;

// The kinds of elements that a printed document is made of, in their order on paper. The context must outlive them.

/// The document itself, still empty.
PrintElementPtr CreateMainPrintElement(BaseViewThreadContext& context);

/// The city's advert for printouts, at the top of each page; null when the city has none.
PrintElementPtr CreatePrintElementPrintAds(BaseViewThreadContext& context);
/// What was searched for. Nothing is printed when the directory's element is empty.
PrintElementPtr CreateCriteriaLinePrintElement(BaseViewThreadContext& context,
                                               const Private::IPrintElementContainerInt& directory);
PrintElementPtr CreateMapPrintElement(BaseViewThreadContext& context);
PrintElementPtr CreateCommentPrintElement(BaseViewThreadContext& context);
/// The contents of the callouts that only have a number on the map.
PrintElementPtr CreateCalloutSetPrintElement(BaseViewThreadContext& context, PrintElementPtr map);
PrintElementPtr CreateDirectoryPrintElement(BaseViewThreadContext& context);
/// The foot of each page.
PrintElementPtr CreatePrintElementInformation(BaseViewThreadContext& context);
