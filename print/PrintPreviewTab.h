#pragma once

class VeskMainRibbonBar;
class BaseViewThreadContext;

constexpr const wchar_t* kPrintPreviewTabTag = L"Vesk.PrintPreviewTab";
/// The group to which the document's elements add their commands.
constexpr const wchar_t* kPrintAreasGroupTag = L"Vesk.PrintPreview.Areas";

/// Adds the tab of the print preview, which shows in that mode only, and the command in the application menu that
/// opens the preview.
void CreatePrintPreviewTab(BaseViewThreadContext& context, VeskMainRibbonBar& ribbon);
