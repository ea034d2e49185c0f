#include "api/idl/Criteria.h"
#include "plugins/notes/search/CommonSearchControl.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

class EditBoxSearchByNode final : public CommonSearchControl<> {
public:
    using CommonSearchControl::CommonSearchControl;

    HRESULT get_SearchEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [&] {
            RequireCore();
            m_currentValue = Ask(GetField(), &IVeskControlEditTextHolder::get_EditText);
            return !m_currentValue.empty();
        });
    }

    HRESULT FillCriteriaSet(ICriteriaSet* criteria, VARIANT_BOOL* filled) override {
        return ApiResult(filled, [&] {
            RequireArgument(criteria);
            RequireCore();
            Tell(criteria, &ICriteriaSet::put_Criterion, CriterionName(CriterionKind::Text), m_currentValue);
            return true;
        });
    }

    HRESULT Clear() override {
        return ApiCall([&] {
            RequireCore();
            m_currentValue.clear();
            Tell(GetField(), &IVeskControlEditTextHolder::put_EditText, L"");
        });
    }

private:
    ComPtr<IVeskControlEditTextHolder> GetField() const { return InternalControl().As<IVeskControlEditTextHolder>(); }
};

} // namespace

ComPtr<ISearchGroupControl> CreateEditBoxSearchByNode(IBaseViewThread* view, Appearance appearance, SearchTexts texts,
                                                      std::weak_ptr<ISearchAndImageManager> categories) {
    auto field = CreateVeskControl(view, VeskControlTypeEdit);
    Tell(field.As<IVeskControlEditHintHolder>(), &IVeskControlEditHintHolder::put_EditHint, texts.editHint);
    return MakeObject<EditBoxSearchByNode>(std::move(field), std::move(appearance), std::move(texts),
                                           std::move(categories));
}

} // namespace LumoNotes
