#include "ui/search/fields/OrgNameSearch.h"

#include "ui/search/fields/ChosenItem.h"
#include "ui/search/items/MainGroupItems.h"

namespace {

/// It is never shown, so it needs no string.
std::shared_ptr<IMainSearchGroupItem> MakeNameItem(std::wstring text) {
    return std::make_shared<MainGroupStringItem>(0, std::move(text));
}

} // namespace

void OrgNameSearch::Initialize(const SearchControlSetup& setup) {
    RibbonSearchControl::Initialize(setup);
    GetBehavior()->SetOptions(kFirmNameField);
}

void OrgNameSearch::RegisterResultKinds() {
    RegisterKind<MainGroupOrgItem>("org");
}

bool OrgNameSearch::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (!GetBehavior())
        return false;

    // The row of an earlier text must not stand beside the new one.
    GetBehavior()->RunPendingQuery();
    const auto chosen = GetChosenItem(*GetBehavior());
    const bool wroteFirm = chosen && chosen->FillCriteria(criteria);
    return MakeNameItem(GetPopupCtrl().GetText())->FillCriteria(criteria) || wroteFirm;
}

std::wstring OrgNameSearch::SearchCaption() const {
    return GetDescribedItem()->GetCaption();
}

std::wstring OrgNameSearch::SearchDescription() const {
    return GetDescribedItem()->GetCriterionText();
}

std::shared_ptr<IMainSearchGroupItem> OrgNameSearch::GetDescribedItem() const {
    const auto chosen = GetBehavior() ? GetChosenItem(*GetBehavior()) : nullptr;
    return chosen ? chosen : MakeNameItem(GetPopupCtrl().GetText());
}
