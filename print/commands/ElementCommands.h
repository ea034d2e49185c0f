#pragma once

#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

// The check boxes with which the user composes the printed document. Each follows the elements of the view's current
// document, and belongs to the element that hands it out. The view's context must outlive them.

ComPtr<IUnknown> MakePrintMapCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakeFullPageMapCommand(BaseViewThreadContext& context);
/// Switches the printing of all callouts.
ComPtr<IUnknown> MakePrintInfoCardsCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakePrintDirectoryCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakePrintPageNumbersCommand(BaseViewThreadContext& context);

/// A directory's own command for the preview. It is disabled there while the directory is not printed.
ComPtr<IUnknown> MakeDirectoryCommandWrapper(BaseViewThreadContext& context, ComPtr<IUnknown> command);
