#include "app/shell/UpdateCommand.h"

#include "api/util/CommandIdPool.h"
#include "api/util/DelayedAction.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "stat/counting/UiElementsCounter.h"
#include "strings/UpdateText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/commands/CommandImageManager.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

namespace {

constexpr int kSmallIcon = 1038;
constexpr int kLargeIcon = 652;

// The statistics know the two by these names.
constexpr const wchar_t* kRibbonName = L"Кнопка запуска центра обновлений на панели";
constexpr const wchar_t* kMenuName = L"Кнопка запуска центра обновлений в главном меню";

/// Shows the update centre once its click has been dealt with.
class UpdateCommand final : public CXTPControlButton, private DelayedAction, private ExtStat::IUiStatisticsCountable {
public:
    UpdateCommand(BaseViewThreadContext& context, std::wstring statisticsName, bool singleImage)
        : m_context(context), m_statisticsName(std::move(statisticsName)), m_singleImage(singleImage) {
        SetID(m_commandId);
        SetFlags(GetFlags() | xtpFlagManualUpdate);
        CommandImageManager(context).SetIcon(m_commandId, MakeIcon().Get());
        SetCaption(LoadStringResource(UpdateText::kCentre));
        SetTooltip(LoadStringResource(UpdateText::kCentre));
        SetDescription(LoadStringResource(UpdateText::kCentreTip));
    }

    ~UpdateCommand() override {
        if (VeskBaseViewFrame* frame = m_context.GetFrame()) {
            frame->CancelPostOnIdle(*this);
            CommandImageManager(m_context).RemoveIcon(m_commandId);
        }
    }

    CXTPControlPtr Clone(bool recursive) const override {
        const CXTPControlPtr clone = MakeControl<UpdateCommand>(m_context, m_statisticsName, m_singleImage);
        const UINT id = clone->GetID();
        clone->Copy(*this, recursive);
        clone->SetID(id);
        return clone;
    }

private:
    ComPtr<IUnknown> MakeIcon() const {
        if (m_singleImage)
            return GetDefaultRasterLoader().CreateRaster(kSmallIcon);
        return GetDefaultRasterLoader().CreateRasterBag({kLargeIcon, kSmallIcon});
    }

    void OnIdleUpdate() override {
        const OwnUpdates& updates = VeskApp::Instance().GetUpdates();
        SetEnabled(updates.HasUpdateClient() && !updates.IsUpdateThreadRunning());
    }

    void OnExecute() override {
        m_context.GetUiElementsCounter().Count(*this);
        m_context.GetFrame()->PostOnIdle(*this, 0);
        CXTPControlButton::OnExecute();
    }

    void Run(int) override {
        if (!VeskApp::Instance().GetUpdates().IsUpdateThreadRunning())
            OwnUpdates::RequestUpdateCentre();
    }

    std::wstring GetStatisticsId() const override { return m_statisticsName; }

    BaseViewThreadContext& m_context;
    const ScopedCommandId m_commandId;
    const std::wstring m_statisticsName;
    const bool m_singleImage;
};

} // namespace

void AddUpdateCommands(BaseViewThreadContext& context) {
    VeskMainRibbonBar& ribbon = context.GetMainRibbonBar();
    if (VeskApp::Instance().GetUpdates().HasUpdateClient()) {
        const auto button = MakeControl<UpdateCommand>(context, kRibbonName, /*singleImage*/ true);
        button->SetStyle(ButtonStyle::IconAndCaption);
        button->SetRightAligned(true);
        ribbon.GetControls().Add(button);
    }

    const auto item = MakeControl<UpdateCommand>(context, kMenuName, /*singleImage*/ false);
    item->SetTag(L"Vesk.AppMenu.UpdateCentre");
    ribbon.GetAppMenu().AddItem(std::make_shared<VeskXTPControlContainer::ItemInternal>(
        item, static_cast<WORD>(item->GetID()), ControlPlacement::FromCode(AppMenuPlace::kUpdateCentre)));
}
