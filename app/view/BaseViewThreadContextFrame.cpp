// The context's ways into its frame.

#include "app/view/BaseViewThreadContext.h"
#include "ui/frame/VeskBaseViewFrame.h"

XTPExt::VeskCommandBars& BaseViewThreadContext::GetCommandBars() const {
    return RequireFrame().GetCommandBars();
}

CXTPImageManager& BaseViewThreadContext::GetImageManager() const {
    return RequireFrame().GetImageManager();
}

VeskMainRibbonBar& BaseViewThreadContext::GetMainRibbonBar() const {
    return RequireFrame().GetRibbonBar();
}
