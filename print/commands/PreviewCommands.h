#pragma once

#include "platform/objects/ComPtr.h"

class FrameModeSwitcher;
class VeskActionContainer;
class VeskPrintPreview;

// The fixed commands of the print preview. All views share the page's parameters, which the drop-downs show and change.
// What the commands are given must outlive them.

ComPtr<IUnknown> MakePrintCommand(VeskPrintPreview& preview);
ComPtr<IUnknown> MakePrintParamsCommand(VeskPrintPreview& preview);

ComPtr<IUnknown> MakeMarginsButton(VeskActionContainer& actions, VeskPrintPreview& preview);
ComPtr<IUnknown> MakeOrientationButton(VeskActionContainer& actions);
ComPtr<IUnknown> MakePageSizeButton(VeskActionContainer& actions);

ComPtr<IUnknown> MakeCommentCommand(VeskPrintPreview& preview);
ComPtr<IUnknown> MakePrevPageCommand(VeskPrintPreview& preview);
ComPtr<IUnknown> MakeNextPageCommand(VeskPrintPreview& preview);
ComPtr<IUnknown> MakeCloseCommand(FrameModeSwitcher& modes);

/// Opens the preview, or tells the user why it can't: there is no printer, or none with a paper that can be used.
ComPtr<IUnknown> MakePrintMenuCommand(FrameModeSwitcher& modes);
