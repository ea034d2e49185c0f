#include "ui/search/groups/SearchControlClasses.h"

#include "platform/ribbon/ControlClasses.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/search/combo/ContactCombos.h"
#include "ui/search/fields/OrgNameSearch.h"
#include "ui/search/fields/WhatWhereSearch.h"
#include "ui/search/groups/StaticControlImage.h"
#include "ui/search/routes/RibbonRouteStopSearchCtrl.h"
#include "ui/search/rubrictree/ComboBoxTreePopupBar.h"
#include "ui/search/rubrictree/MainSearchRub.h"

void RegisterSearchControlClasses() {
    RegisterControlClass<RibbonControlCloneController<WhatSearch>>(L"WhatSearch");
    RegisterControlClass<RibbonControlCloneController<WhereSearch>>(L"WhereSearch");
    RegisterControlClass<RibbonControlCloneController<OrgNameSearch>>(L"OrgNameSearch");
    RegisterControlClass<RibbonControlCloneController<RibbonRouteStopSearchCtrl>>(L"RibbonRouteStopSearchCtrl");
    RegisterControlClass<RibbonControlCloneController<SearchComboBox>>(L"SearchComboBox");
    RegisterControlClass<RibbonControlCloneController<MainSearchSite>>(L"MainSearchSite");
    RegisterControlClass<RibbonControlCloneController<SearchPhone>>(L"SearchPhone");
    RegisterControlClass<RibbonControlCloneController<MainSearchRub>>(L"MainSearchRub");
    RegisterControlClass<TreePopupControl>(L"TreePopupControl");
    RegisterControlClass<StaticControlImage>(L"StaticControlImage");
}
