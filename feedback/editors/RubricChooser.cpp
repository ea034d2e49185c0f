#include "api/idl/Database.h"
#include "api/idl/IRubricatorController.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "feedback/editors/ItemEditors.h"
#include "platform/objects/Object.h"

namespace Feedback {
namespace {

/// 0 in a city whose rubrics have none.
std::int32_t StableIdOf(City& city, LONG rubric) {
    auto* ids = city.GetQueryCache().rub3_query_rub3_id();
    return ids ? static_cast<std::int32_t>(ids->id(rubric)) : 0;
}

/// Refuses the rubrics that are listed already. A draft may have listed them in another edition of the city, with other
/// rows.
class VeskFeedbackRubricatorControllerCOMObject final : public Object<VeskHidden::IRubricatorController> {
public:
    VeskFeedbackRubricatorControllerCOMObject(BaseViewThreadContext& context, std::vector<OrganizationRubric> listed)
        : m_context(context), m_listed(std::move(listed)) {}

    HRESULT IsRubricAvailable(VeskCore::IDataRow* rubric, VARIANT_BOOL* available) override {
        return ApiResult(available, [&] {
            const LONG index = Ask(rubric, &VeskCore::IDataRow::get_Index);
            return index == 0 || std::ranges::none_of(m_listed, [&](const OrganizationRubric& listed) {
                       return listed.stable_id ? listed.stable_id == StableIdOf(m_context.GetCity(), index)
                                               : listed.index == index;
                   });
        });
    }

private:
    BaseViewThreadContext& m_context;
    const std::vector<OrganizationRubric> m_listed;
};

} // namespace

std::optional<OrganizationRubric> PickRubric(BaseViewThreadContext& context,
                                             const std::vector<OrganizationRubric>& listed) {
    const auto controller = MakeObject<VeskFeedbackRubricatorControllerCOMObject>(context, listed);
    const auto row = context.ShowRubricatorDialog({}, controller.Get());
    const LONG index = row ? Ask(row, &VeskCore::IDataRow::get_Index) : 0;
    if (index == 0)
        return std::nullopt;

    return OrganizationRubric{.stable_id = StableIdOf(context.GetCity(), index),
                              .name = Ask(row, &VeskCore::IDataRow::get_Value, L"name").AsText(),
                              .index = index};
}

} // namespace Feedback
