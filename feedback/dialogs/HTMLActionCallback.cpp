#include "feedback/dialogs/HTMLActionCallback.h"

#include "api/idl/Geometry.h"
#include "api/idl/HtmlView.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "core/log/Log.h"
#include "strings/FeedbackCardText.h"

using namespace VeskCore;

namespace Feedback {
namespace {

using Type = ControllerActionType;

struct CardAction {
    wchar_t letter;
    Type action;
    const wchar_t* placementCode;
    const wchar_t* tag; ///< None for the deletion, whose tag the page gives.
    UINT caption;
    int icon;
};

/// Those that a menu offers; the others run at once.
constexpr CardAction kCardActionTable[] = {
    {L'f', Type::Edit, L"0100CtrlCmd:0100", L"Feedback.CtrlCmd.Mod.FullMod", FeedbackCardText::kEdit, 969},
    {L'm', Type::ReportError, L"0100CtrlCmd:0200", L"Feedback.CtrlCmd.Mod.Mod", FeedbackCardText::kReportError, 972},
    {L'r', Type::Revert, L"0100CtrlCmd:0300", L"Feedback.CtrlCmd.Mod.Rev", FeedbackCardText::kRevert, 967},
    {L'd', Type::Delete, L"0100CtrlCmd:0400", nullptr, FeedbackCardText::kDelete, 968},
};

/// The action that needs no menu, if there is one.
std::optional<Type> FindOnlyAction(const std::wstring& letters) {
    if (letters.find(L'a') != letters.npos)
        return Type::Add;
    if (letters.find(L'c') != letters.npos)
        return Type::ShowAddMenu;
    const bool isOnlyEdit = letters.find(L'f') != letters.npos && letters.find_first_of(L"mrd") == letters.npos;
    return isOnlyEdit ? std::optional(Type::Edit) : std::nullopt;
}

} // namespace

class HTMLActionCallback::HTMLEventHandler final : public Object<VeskHTMLViewControlEventsSink> {
public:
    HTMLEventHandler(BaseViewThreadContext& context, ComPtr<IVeskHTMLViewControl> view, const wchar_t* deletion,
                     RunAction run)
        : m_context(context), m_view(std::move(view)), m_deletion(deletion), m_run(std::move(run)) {}

    void OnLeftMouseButtonClick(IDevPoint* point, BSTR elementId) override { OnClick(point, elementId); }
    void OnRightMouseButtonClick(IDevPoint* point, BSTR elementId) override { OnClick(point, elementId); }

private:
    void OnClick(IDevPoint* point, BSTR elementId) try {
        const std::wstring id(BstrView(elementId));
        const std::wstring letters =
            id.empty() ? std::wstring() : Ask(m_view, &IVeskHTMLViewControl::GetAttribute, id, L"actions");
        if (letters.empty())
            return;
        if (const auto action = FindOnlyAction(letters))
            m_run(id, *action);
        else
            ShowMenu(Ask(m_view, &IVeskHTMLViewControl::ClientToScreen, point), id, letters);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Feedback") << "a click on the card has failed: " << error.what();
    }

    void ShowMenu(const ComPtr<IDevPoint>& position, const std::wstring& id, const std::wstring& letters) const {
        CardController::MenuCommands commands;
        for (const auto& [letter, action, placementCode, tag, caption, icon] : kCardActionTable) {
            if (letters.find(letter) == letters.npos)
                continue;
            const auto run = [run = m_run, id, chosen = action] { run(id, chosen); };
            commands.push_back(
                VeskUtil::MakeProxyVisibleCommand(run, placementCode, tag ? tag : m_deletion, caption, {},
                                                  GetDefaultRasterLoader().CreateRasterBag({icon}).As<IUnknown>()));
        }
        ShowCardMenu(m_context, commands, position);
    }

    BaseViewThreadContext& m_context;
    ComPtr<IVeskHTMLViewControl> m_view;
    const wchar_t* m_deletion;
    RunAction m_run;
};

HTMLActionCallback::HTMLActionCallback(BaseViewThreadContext& context, ComPtr<IVeskHTMLViewControl> view,
                                       const wchar_t* deletion, RunAction run)
    : m_view(std::move(view)) {
    const auto handler = MakeObject<HTMLEventHandler>(context, m_view, deletion, std::move(run));
    ThrowIfFailed(AtlAdvise(m_view.Get(), handler.Get(), _IVeskHTMLViewControlEvents::kIid, &m_cookie));
}

HTMLActionCallback::~HTMLActionCallback() {
    AtlUnadvise(m_view.Get(), _IVeskHTMLViewControlEvents::kIid, m_cookie);
}

} // namespace Feedback
