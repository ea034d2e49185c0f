#include "feedback/FeedbackMainMenuCommand.h"

#include "api/util/CommandIdPool.h"
#include "api/util/DelayedAction.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "feedback/FeedbackRepository.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/commands/CommandImageManager.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

namespace Feedback {
namespace {

constexpr int kIcon = 896;

/// Asks for the new organisation once its click has been dealt with.
class FeedbackMainMenuCommand final : public CXTPControlButton, private DelayedAction {
public:
    explicit FeedbackMainMenuCommand(BaseViewThreadContext& context) : m_context(context) {
        SetID(m_commandId);
        SetFlags(GetFlags() | xtpFlagManualUpdate);
        CommandImageManager(context).SetIcon(m_commandId, GetDefaultRasterLoader().CreateRaster(kIcon).Get());
        SetCaption(LoadStringResource(FeedbackText::kAddOrganisation));
        SetDescription(LoadStringResource(FeedbackText::kAddOrganisationTip));
        SetTag(L"Vesk.AppMenu.AddOrganisation");
    }

    ~FeedbackMainMenuCommand() override {
        if (VeskBaseViewFrame* frame = m_context.GetFrame()) {
            frame->CancelPostOnIdle(*this);
            CommandImageManager(m_context).RemoveIcon(m_commandId);
        }
    }

    CXTPControlPtr Clone(bool recursive) const override {
        const CXTPControlPtr clone = MakeControl<FeedbackMainMenuCommand>(m_context);
        const UINT id = clone->GetID();
        clone->Copy(*this, recursive);
        clone->SetID(id);
        return clone;
    }

private:
    void OnExecute() override {
        m_context.GetFrame()->PostOnIdle(*this, 0);
        CXTPControlButton::OnExecute();
    }

    void Run(int) override {
        if (FeedbackRepository* repository = m_context.GetFeedbackRepository())
            repository->OpenNewOrgFeedback();
    }

    BaseViewThreadContext& m_context;
    const ScopedCommandId m_commandId;
};

} // namespace

void AddMainMenuCommand(BaseViewThreadContext& context) {
    if (!context.IsFeedbackEnabled())
        return;
    const auto item = MakeControl<FeedbackMainMenuCommand>(context);
    context.GetMainRibbonBar().GetAppMenu().AddItem(std::make_shared<VeskXTPControlContainer::ItemInternal>(
        item, static_cast<WORD>(item->GetID()), ControlPlacement::FromCode(AppMenuPlace::kAddOrganisation)));
}

} // namespace Feedback
