#include "app/shell/cities/FileOpenBaseRibbonCmd.h"

#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/shell/cities/OpenBaseDialog.h"
#include "ui/frame/ribbon/AppMenu.h"

namespace {

constexpr UINT kCaption = 50550;
constexpr UINT kIcon = 50550;

} // namespace

FileOpenBaseRibbonCmd::FileOpenBaseRibbonCmd() {
    Init(AppMenuPlace::kOpenCity, L"Vesk.AppMenu.OpenCity", kCaption, {}, GetDefaultRasterLoader().CreateRaster(kIcon));
}

void FileOpenBaseRibbonCmd::Execute() {
    OpenBaseDialog().DoModal();
}
