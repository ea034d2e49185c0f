#pragma once

#include "print/elements/IPrintElement.h"

class BaseViewThreadContext;
class City;
class DirectoryCollection;
class PrintElementSet;
class VeskPrintPreview;

// The kinds of elements that a printed document is made of. What they are given must outlive them.

/// The document itself, still empty.
PrintElementPtr CreateMainPrintElement(PrintElementSet& elements);

/// The city's advert for printouts, at the top of each page; null when the city has none.
PrintElementPtr CreatePrintElementPrintAds(City& city);
/// What was searched for. Nothing is printed when the directory's element is empty.
PrintElementPtr CreateCriteriaLinePrintElement(const DirectoryCollection& directories,
                                               const Private::IPrintElementContainerInt& directory);
PrintElementPtr CreateMapPrintElement(BaseViewThreadContext& context);
PrintElementPtr CreateCommentPrintElement(VeskPrintPreview& preview);
/// The contents of the callouts that only have a number on the map.
PrintElementPtr CreateCalloutSetPrintElement(PrintElementSet& elements, PrintElementPtr map);
PrintElementPtr CreateDirectoryPrintElement(PrintElementSet& elements, DirectoryCollection& directories);
/// The foot of each page.
PrintElementPtr CreatePrintElementInformation(BaseViewThreadContext& context);
