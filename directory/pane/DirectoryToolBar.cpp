#include "directory/pane/DirectoryToolBar.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Hotkeys.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/windows/Input.h"
#include "strings/DirectoryText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/commands/VeskCommandBars.h"

using namespace VeskCore;
using Platform::Ribbon::MeasuringDC;

namespace {

constexpr int kArrowWidth = 18;
constexpr int kNamePadding = 10;
constexpr int kBackIcon = 51051;
constexpr int kForwardIcon = 51053;

struct HistoryMove {
    int direction;
    const wchar_t* tag;
    UINT caption;
    UINT description;
    int icon;
    int key;
    const wchar_t* shortcut;
};

constexpr HistoryMove kHistoryMoves[] = {
    {-1, L"Vesk.Dir.Back", DirectoryText::kBack, DirectoryText::kBackTip, kBackIcon, VK_LEFT, L"Alt+←"},
    {1, L"Vesk.Dir.Forward", DirectoryText::kForward, DirectoryText::kForwardTip, kForwardIcon, VK_RIGHT, L"Alt+→"},
};

class HistoryCommand final : public VeskUtil::VisibleStateCommandBase {
public:
    HistoryCommand(DirectoryPane& pane, const HistoryMove& move) : m_pane(pane), m_direction(move.direction) {
        Init({}, move.tag, move.caption, move.description, pane.GetContext().GetRasterLoader().CreateRaster(move.icon),
             VeskUtil::MakeAccelerator(move.key, FALT));
    }

private:
    void Execute() override { m_pane.GetSearch().Move(m_direction); }
    bool IsEnabled() const override {
        const bool isVisible = m_pane.GetContext().GetViewModeSwitch().GetMode() == BaseFrameViewModeStandard;
        return isVisible && m_pane.GetSearch().CanMove(m_direction);
    }

    DirectoryPane& m_pane;
    int m_direction;
};

std::unique_ptr<ItemCommandButton> MakeButton(DirectoryPane& pane, const ComPtr<ICommandAction>& command) {
    return std::make_unique<ItemCommandButton>(pane.GetContext().GetCommandBars(), command.Get(),
                                               MakeControl<CXTPControlButton>());
}

} // namespace

DirectoryToolBar::DirectoryToolBar(DirectoryPane& pane) : m_pane(pane) {
    if (!Create(pane.GetContext().GetCommandBars(), pane.Handle()))
        throw std::runtime_error("can't create directory tool bar");

    for (const HistoryMove& move : kHistoryMoves)
        AddHistoryButton(VeskUtil::MakeCommand<HistoryCommand>(pane, move)).SetShortcutText(move.shortcut);
    m_list.emplace(pane, AddListButton());
}

CXTPControl& DirectoryToolBar::AddHistoryButton(const ComPtr<ICommandAction>& command) {
    const auto& button = m_historyButtons.emplace_back(MakeButton(m_pane, command));
    Tell(&m_pane.GetContext().GetAcceleratorTable(), &IControlSet::AddControl, command);
    button->GetControl()->SetWidth(kArrowWidth);
    return GetControls().Add(button->GetControl());
}

CXTPControlPopup& DirectoryToolBar::AddListButton() {
    CXTPControlPopup& button = GetControls().Add(MakeControl<CXTPControlPopup>());
    button.SetTag(L"Vesk.Dir.List");
    button.SetTooltip(LoadStringResource(DirectoryText::kDirectories));
    button.SetDescription(LoadStringResource(DirectoryText::kDirectoriesTip));
    button.SetRightAligned(true);
    button.SetWidth(kArrowWidth);
    return button;
}

void DirectoryToolBar::Close() {
    if (BaseViewThreadContext& context = m_pane.GetContext(); context.GetFrame())
        for (const auto& button : m_historyButtons)
            context.GetAcceleratorTable().RemoveControl(button->GetObject());

    m_list.reset();
    GetControls().RemoveAll();
    m_pageButtons.clear();
    m_historyButtons.clear();
    Shut();
}

std::unique_ptr<ItemCommandButton> DirectoryToolBar::MakePageButton(const PanePage& page) const {
    return MakeButton(m_pane, page.GetActivationCommand());
}

void DirectoryToolBar::AddPage(PanePage& page, std::unique_ptr<ItemCommandButton> item, int position) {
    const auto button = m_pageButtons.insert(m_pageButtons.begin() + position, {&page, std::move(item)});
    GetControls().Add(button->item->GetControl(), static_cast<int>(m_historyButtons.size()) + position);

    const auto isDirectory = [](const PageButton& other) { return dynamic_cast<DirectoryPage*>(other.page); };
    if (DirectoryPage* directory = isDirectory(*button))
        m_list->AddPage(*directory, static_cast<int>(std::count_if(m_pageButtons.begin(), button, isDirectory)));
}

void DirectoryToolBar::RemovePage(const PanePage& page) {
    const auto button = std::ranges::find(m_pageButtons, &page, &PageButton::page);
    GetControls().Remove(*button->item->GetControl());
    m_pageButtons.erase(button);
    m_list->RemovePage(page);
}

int DirectoryToolBar::FitInto(int width) {
    int spare = ShowAsInactive(width, true);
    if (!HasRoomForNames(spare))
        spare = ShowAsInactive(width, false);

    const auto active = std::ranges::find(m_pageButtons, m_pane.GetActivePage(), &PageButton::page);
    if (spare < 0)
        ShareEvenly(spare);
    else if (active != m_pageButtons.end())
        ShowAsActive(*active, WidthOf(*active) + spare);
    return CalcSize(width).cy;
}

int DirectoryToolBar::ShowAsInactive(int width, bool withCounts) {
    for (const PageButton& button : m_pageButtons) {
        CXTPControl& control = *button.item->GetControl();
        SetText(button, {}, withCounts);
        control.SetTooltip(button.page->GetCaption());
        control.SetWidth(0);
    }
    return width - CalcSize(std::numeric_limits<int>::max()).cx;
}

bool DirectoryToolBar::HasRoomForNames(int spare) const {
    return std::ranges::all_of(m_pageButtons, [&](const PageButton& button) {
        const int name = GetPaintManager().MeasureLine(MeasuringDC(), button.page->GetCaption());
        return !button.page->IsSwitchedOn() || name + kNamePadding <= WidthOf(button) + spare;
    });
}

void DirectoryToolBar::ShowAsActive(const PageButton& button, int width) const {
    CXTPControl& control = *button.item->GetControl();
    const auto fits = [&] { return WidthOf(button) <= width; };
    SetText(button, button.page->GetCaption(), true);
    if (!fits())
        control.SetStyle(ButtonStyle::Caption);
    if (!fits()) {
        SetText(button, button.page->GetCaption(), false); // the line above the cards has the number too
        control.SetStyle(ButtonStyle::Caption);
    }
    control.SetWidth(width);
}

void DirectoryToolBar::ShareEvenly(int spare) const {
    const auto isShown = [](const PageButton& button) { return button.page->IsSwitchedOn(); };
    const int count = static_cast<int>(std::ranges::count_if(m_pageButtons, isShown));
    for (const PageButton& button : m_pageButtons)
        if (isShown(button))
            spare += WidthOf(button);
    for (const PageButton& button : m_pageButtons)
        button.item->GetControl()->SetWidth(std::max(spare / std::max(count, 1), 1));
}

int DirectoryToolBar::WidthOf(const PageButton& button) const {
    return button.item->GetControl()->GetSize(MeasuringDC()).cx;
}

void DirectoryToolBar::SetText(const PageButton& button, const std::wstring& caption, bool withCount) const {
    std::wstring text = EscapeMnemonics(caption);
    if (const int count = button.page->GetCount(); count > 0 && withCount)
        text += (text.empty() ? L"" : L" ") + std::to_wstring(count);
    CXTPControl& control = *button.item->GetControl();
    control.SetCaption(text);
    control.SetStyle(text.empty() ? ButtonStyle::Icon : ButtonStyle::IconAndCaption);
}
