#include "ui/frame/commands/ItemCommandButton.h"

#include "api/util/AskOrNothing.h"
#include "api/util/commands/Commands.h"
#include "core/text/Hotkeys.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/commands/VeskControlPopupWrapper.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

using namespace VeskCore;

namespace {

std::optional<ButtonStyle> ReadStyle(IPropertySet& properties) {
    Variant value;
    if (properties.get_Property(Bstr(L"Vesk.ButtonStyle").Get(), value.Receive()) != S_OK)
        return std::nullopt;
    const bool isNumber = value.vt == VT_I4 || value.vt == VT_INT;
    if (!isNumber || value.lVal < 0 || value.lVal > static_cast<LONG>(ButtonStyle::IconAndCaptionBelow))
        return std::nullopt;
    return static_cast<ButtonStyle>(value.lVal);
}

CXTPControlPtr MakeControlFor(IUnknown* command) {
    if (ComPtr(command).As<ICommandPopup>())
        return MakeControl<RibbonControlCloneController<CXTPControlPopup>>();
    return MakeControl<RibbonControlCloneController<CXTPControlButton>>();
}

} // namespace

void DescribeCommand(CXTPControl& control, IUnknown* object) {
    const ComPtr command(object);
    if (const auto appearance = command.As<IControlAppearance>()) {
        control.SetTag(Ask(appearance, &IControlAppearance::get_Tag));
        control.SetCaption(Ask(appearance, &IControlAppearance::get_Caption));
        control.SetDescription(AskOrNothing(appearance, &IControlAppearance::get_Description));
    }

    control.SetShortcutText(HotkeyText(VeskUtil::GetCommandAccelerator(command)));

    if (const auto properties = command.As<IPropertySet>())
        control.SetStyle(ReadStyle(*properties.Get()).value_or(control.GetStyle()));
}

bool ItemCommandButton::IsCommand(IUnknown* object) {
    return ComPtr(object).As<ICommandAction>() || ComPtr(object).As<ICommandPopup>();
}

ItemCommandButton::ItemCommandButton(XTPExt::VeskCommandBars& commandBars, IUnknown* command, CXTPControlPtr control)
    : Item(control ? std::move(control) : MakeControlFor(command), command), m_commandBars(commandBars.GetWeak()) {
    DescribeCommand(*GetControl(), command);
    const auto popup = ComPtr(command).As<ICommandPopup>();
    if (auto* button = dynamic_cast<CXTPControlPopup*>(GetControl().get()); button && popup)
        button->SetCommandBar(std::make_shared<VeskControlPopupWrapper>(commandBars, popup.Get()));

    m_actionId = commandBars.AddAction(command);
    GetControl()->SetID(m_actionId);
}

ItemCommandButton::~ItemCommandButton() {
    if (const auto bars = m_commandBars.lock())
        bars->RemoveAction(m_actionId);
}
