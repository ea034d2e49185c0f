#pragma once

#include "print/elements/IPrintElement.h"

#include <string>

class IImageMap;

/// A card of the directory. One of `wholeWidth` takes all that is available. The images may be null.
PrintElementPtr CreateDirectoryCellPrintElement(const std::wstring& html, std::shared_ptr<IImageMap> images,
                                                bool wholeWidth);
