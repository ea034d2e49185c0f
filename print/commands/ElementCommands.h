#pragma once

#include "platform/objects/ComPtr.h"

class PrintElementSet;

// The check boxes with which the user composes the printed document. Each follows the set's current elements, and
// belongs to the element that hands it out. The set must outlive them.

ComPtr<IUnknown> MakePrintMapCommand(PrintElementSet& elements);
ComPtr<IUnknown> MakeFullPageMapCommand(PrintElementSet& elements);
/// Switches the printing of all callouts.
ComPtr<IUnknown> MakePrintInfoCardsCommand(PrintElementSet& elements);
ComPtr<IUnknown> MakePrintDirectoryCommand(PrintElementSet& elements);
ComPtr<IUnknown> MakePrintPageNumbersCommand(PrintElementSet& elements);

/// A directory's own command for the preview. It is disabled there while the directory is not printed.
ComPtr<IUnknown> MakeDirectoryCommandWrapper(PrintElementSet& elements, ComPtr<IUnknown> command);
