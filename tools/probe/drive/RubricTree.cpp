#include "tools/probe/drive/RubricTree.h"

#include "api/idl/IRubricatorController.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "core/system/PostponedExec.h"
#include "core/text/Characters.h"
#include "core/text/Utf8.h"
#include "platform/objects/Object.h"
#include "platform/windows/ClipboardText.h"

namespace Probe::Drive {
namespace {

/// As the tree shows it: the row of a popular rubric has a space before it.
std::wstring NameOf(VeskCore::IDataRow* rubric) {
    return std::wstring(TrimmedLeft(Ask(rubric, &VeskCore::IDataRow::get_Value, std::wstring(L"name")).AsText()));
}

class RefusingController : public Object<VeskHidden::IRubricatorController> {
public:
    explicit RefusingController(std::vector<std::string> names) : m_names(std::move(names)) {}

    HRESULT IsRubricAvailable(VeskCore::IDataRow* rubric, VARIANT_BOOL* available) override {
        return ApiResult(available, [&] { return std::ranges::count(m_names, WideToUtf8(NameOf(rubric))) == 0; });
    }

private:
    std::vector<std::string> m_names;
};

} // namespace

void OpenRubricTree(const std::string& initialText, const std::vector<std::string>& refusedNames) {
    const CommonFrame* frame = OpenFrames::Instance().GetMainFrame();
    BaseViewThreadContext* view = frame ? frame->GetViewContext() : nullptr;
    if (!view)
        throw std::runtime_error("no city is open");

    view->GetPostponedExec()->Post([=] {
        const auto controller = MakeObject<RefusingController>(refusedNames);
        const auto rubric = view->ShowRubricatorDialog(Utf8ToWide(initialText), controller.Get());
        WriteClipboardText(nullptr, rubric ? NameOf(rubric.Get()) : L"(none)");
    });
}

} // namespace Probe::Drive
