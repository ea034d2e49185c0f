#include "api/controls/fields/FieldCOMBase.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Contexts.h"
#include "platform/ribbon/CXTPControlEdit.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

using namespace VeskCore;

HRESULT FieldCOMBase::get_EditText(BSTR* text) {
    return ApiResult(text, [&] { return GetControlAs<CXTPControlEdit>()->GetEditText(); });
}

HRESULT FieldCOMBase::put_EditText(BSTR text) {
    return ApiCall([&] { SetEditText(std::wstring(BstrView(text))); });
}

HRESULT FieldCOMBase::get_EditHint(BSTR* hint) {
    return ApiResult(hint, [&] { return GetControlAs<CXTPControlEdit>()->GetEditHint(); });
}

HRESULT FieldCOMBase::put_EditHint(BSTR hint) {
    return ApiCall([&] {
        ForEachClone(*GetControlAs<CXTPControlEdit>(), &CXTPControlEdit::SetEditHint, std::wstring(BstrView(hint)));
    });
}

void FieldCOMBase::SetEditText(const std::wstring& text) {
    ForEachClone(*GetControlAs<CXTPControlEdit>(), &CXTPControlEdit::SetEditText, text);
}

bool FieldCOMBase::IsHandled(const std::function<void(IStatusFeedback*)>& fire) try {
    const ComPtr<IStatusFeedback> feedback = VeskUtil::CreateStatusFeedback();
    fire(feedback.Get());
    return Ask(feedback, &IStatusFeedback::get_Done) != VARIANT_FALSE;
} catch (...) {
    return false;
}
