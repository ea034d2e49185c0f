// The context's ways to its main search group.

#include "app/view/BaseViewThreadContext.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"

VeskMainSearchRibbonGroup* BaseViewThreadContext::GetMainSearchGroup() const {
    const VeskRibbonTab* tab = GetFrame() ? GetMainRibbonBar().TabByTag(VeskMainRibbonBar::kSearchTabTag) : nullptr;
    return tab ? dynamic_cast<VeskMainSearchRibbonGroup*>(tab->GroupByTag(ISearchingGroup::kMainGroupTag)) : nullptr;
}

void BaseViewThreadContext::ShowRubricator(bool show) const {
    if (VeskMainSearchRibbonGroup* group = GetMainSearchGroup())
        group->ShowRubricator(show);
}
