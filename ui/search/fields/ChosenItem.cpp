#include "ui/search/fields/ChosenItem.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "ui/search/items/UniSearchItems.h"
#include "ui/search/popup/UniSearchPopupControlBehavior.h"

namespace {

constexpr const wchar_t* kTypedRubricCriterion = L"vesk_rub:autocompl";

} // namespace

std::shared_ptr<IMainSearchGroupItem> GetChosenItem(UniSearchPopupControlBehavior& behavior) {
    return std::dynamic_pointer_cast<IMainSearchGroupItem>(behavior.GetSelectedItem(false));
}

bool FillCriteriaFromItem(UniSearchPopupControlBehavior& behavior, VeskCore::ICriteriaSet* criteria) {
    behavior.RunPendingQuery();
    if (!GetChosenItem(behavior))
        behavior.TakeSelection(false);

    const auto item = GetChosenItem(behavior);
    if (!item || !item->FillCriteria(criteria))
        return false;

    if (behavior.IsAutoCompleted() && dynamic_cast<const UniSearchRubItemBase*>(item.get()))
        Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, kTypedRubricCriterion, behavior.GetTypedText());
    return true;
}
