#include "ui/frame/ribbon/VeskRibbonGroup.h"

#include "api/idl/Commands.h"
#include "core/Exceptions.h"
#include "platform/ribbon/CXTPImageManager.h"
#include "ui/frame/commands/CommandImageManager.h"

using namespace VeskCore;

VeskRibbonGroup::VeskRibbonGroup() : VeskXTPControlContainer(GetControls()) {
    SetID(m_id);
}

VeskRibbonGroup::~VeskRibbonGroup() {
    if (GetContext())
        CommandImageManager(*GetContext()).RemoveIcon(m_id);
}

void VeskRibbonGroup::Init(BaseViewThreadContext& context, std::wstring caption, std::wstring tag,
                           std::wstring placementCode) {
    SetContext(context);
    SetCaption(std::move(caption));
    SetTag(std::move(tag));
    m_placementCode = std::move(placementCode);
}

void VeskRibbonGroup::SetIcon(IUnknown* icon) {
    CommandImageManager(*GetContext()).SetIcon(m_id, icon);
}

void VeskRibbonGroup::AddIconResource(UINT resource) {
    CommandImageManager(*GetContext()).AddIconResource(m_id, resource);
}

void VeskRibbonGroup::SetOptionsCommand(IUnknown* command) {
    std::shared_ptr<Item> item;
    if (command) {
        const auto appearance = ComPtr(command).As<IControlAppearance>();
        if (!appearance || !ComPtr(command).As<ICommandAction>())
            throw Tesvil::exception("Invalid command for options button");
        ComPtr<IUnknown> icon;
        if (FAILED(appearance->get_Icon(icon.Receive())) || ImagesOf(icon.Get()).empty())
            throw Tesvil::exception("Icon is required for options button");
        item = MakeButton(command);
    }
    SetOptionsButton(item ? item->GetControl() : nullptr);
    m_options = std::move(item);
}

void VeskRibbonGroup::Place(const Item& item, const Item*) {
    item.GetControl()->SetCell({.column = item.GetPlacement().columnId});
}

void VeskRibbonGroupInfoPositioning::Place(const Item& item, const Item*) {
    const ControlPlacement& placement = item.GetPlacement();
    CXTPControl& control = *item.GetControl();
    const std::wstring& caption = placement.caption.empty() ? control.GetCaption() : placement.caption;
    control.SetCell({.column = placement.columnId,
                     .row = placement.rowId,
                     .outerCaption = placement.drawExternalCaption ? caption : std::wstring(),
                     .fullHeight = placement.takeFullHeight,
                     .heightInRows = placement.heightInRows,
                     .minWidth = placement.minWidth,
                     .maxWidth = placement.maxWidth});
}
