#include "api/idl/Database.h"
#include "api/idl/IRubricatorController.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseQueryCache.h"
#include "app/view/BaseViewThreadContext.h"
#include "feedback/editors/ItemEditors.h"
#include "platform/objects/Object.h"

namespace Feedback {
namespace {

/// Refuses the rubrics that are listed already.
class VeskFeedbackRubricatorControllerCOMObject final : public Object<VeskHidden::IRubricatorController> {
public:
    explicit VeskFeedbackRubricatorControllerCOMObject(std::vector<OrganizationRubric> listed)
        : m_listed(std::move(listed)) {}

    HRESULT IsRubricAvailable(VeskCore::IDataRow* rubric, VARIANT_BOOL* available) override {
        return ApiResult(available, [&] {
            const LONG index = Ask(rubric, &VeskCore::IDataRow::get_Index);
            return index == 0 || std::ranges::find(m_listed, index, &OrganizationRubric::index) == m_listed.end();
        });
    }

private:
    const std::vector<OrganizationRubric> m_listed;
};

} // namespace

std::optional<OrganizationRubric> PickRubric(BaseViewThreadContext& context,
                                             const std::vector<OrganizationRubric>& listed) {
    const auto controller = MakeObject<VeskFeedbackRubricatorControllerCOMObject>(listed);
    const auto row = context.ShowRubricatorDialog({}, controller.Get());
    const LONG index = row ? Ask(row, &VeskCore::IDataRow::get_Index) : 0;
    if (index == 0)
        return std::nullopt;

    auto* ids = context.GetQueryCache().rub3_query_rub3_id();
    return OrganizationRubric{.stable_id = ids ? static_cast<std::int32_t>(ids->id(index)) : 0,
                              .name = Ask(row, &VeskCore::IDataRow::get_Value, L"name").AsText(),
                              .index = index};
}

} // namespace Feedback
