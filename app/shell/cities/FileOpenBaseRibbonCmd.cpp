#include "app/shell/cities/FileOpenBaseRibbonCmd.h"

#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/shell/cities/OpenBaseDialog.h"
#include "strings/OptionsText.h"
#include "ui/frame/ribbon/AppMenu.h"

namespace {

constexpr UINT kIcon = 50550;

} // namespace

FileOpenBaseRibbonCmd::FileOpenBaseRibbonCmd() {
    Init(AppMenuPlace::kOpenCity, L"Vesk.AppMenu.OpenCity", OptionsText::kOpenCity, {},
         GetDefaultRasterLoader().CreateRaster(kIcon));
}

void FileOpenBaseRibbonCmd::Execute() {
    OpenBaseDialog().DoModal();
}
