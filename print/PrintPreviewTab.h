#pragma once

class VeskMainRibbonBar;
class BaseViewThreadContext;

/// Adds the tab of the print preview, which shows in that mode only, and the command in the application menu that
/// opens the preview.
void CreatePrintPreviewTab(BaseViewThreadContext& context, VeskMainRibbonBar& ribbon);
