#pragma once

#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

// The fixed commands of the print preview. All views share the page's parameters, which the drop-downs show and change.
// The view's context must outlive its commands.

ComPtr<IUnknown> MakePrintCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakePrintParamsCommand(BaseViewThreadContext& context);

ComPtr<IUnknown> MakeMarginsButton(BaseViewThreadContext& context);
ComPtr<IUnknown> MakeOrientationButton(BaseViewThreadContext& context);
ComPtr<IUnknown> MakePageSizeButton(BaseViewThreadContext& context);

ComPtr<IUnknown> MakeCommentCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakePrevPageCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakeNextPageCommand(BaseViewThreadContext& context);
ComPtr<IUnknown> MakeCloseCommand(BaseViewThreadContext& context);

/// Opens the preview, or tells the user why it can't: there is no printer, or none with a paper that can be used.
ComPtr<IUnknown> MakePrintMenuCommand(BaseViewThreadContext& context);
