#include "ui/frame/ribbon/VeskXTPControlContainer.h"

#include "api/idl/Commands.h"
#include "api/util/ApiCall.h"
#include "api/util/PlacementCodes.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "ui/frame/commands/ItemCommandButton.h"
#include "ui/frame/commands/ItemContainedControl.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

using namespace VeskCore;

VeskXTPControlContainer::Item::Item(CXTPControlPtr control, ControlPlacement placement)
    : m_control(std::move(control)), m_placement(std::move(placement)), m_code(m_placement.ToCode()) {}

VeskXTPControlContainer::Item::Item(CXTPControlPtr control, IUnknown* object)
    : m_control(std::move(control)), m_object(ComPtr(object).As<IUnknown>()) {
    const auto placed = m_object.As<IControlPlacement>();
    const std::wstring text = placed ? Ask(placed, &IControlPlacement::get_PlacementCode) : std::wstring();
    m_placement = ControlPlacement::FromText(text);
    m_code = IsXmlText(text) ? m_placement.ToCode() : text;
}

VeskXTPControlContainer::ItemInternal::ItemInternal(CXTPControlPtr control, WORD id, ControlPlacement placement)
    : Item(std::move(control), std::move(placement)) {
    if (GetControl())
        GetControl()->SetID(id);
}

void VeskXTPControlContainer::AddItem(std::shared_ptr<Item> item) {
    if (!item || !item->GetControl())
        throw Tesvil::exception("invalid control");

    const auto next = std::ranges::find_if(m_items, [&](const auto& other) {
        return VeskUtil::PlacementCodeLess(item->GetPlacementCode(), other->GetPlacementCode());
    });
    const CXTPControlPtr control = item->GetControl();
    m_controls.Add(control, next == m_items.end() ? CXTPControls::kAtEnd : m_controls.IndexOf(*(*next)->GetControl()));
    m_items.insert(next, item);
    PlaceAll();
    OnItemAdded(*item);
    if (m_context && m_context->GetFrame())
        m_context->GetMainRibbonBar().RegisterQuickAccessControl(control);
}

CXTPControl& VeskXTPControlContainer::AddItem(IUnknown* object) {
    std::shared_ptr<Item> item = MakeItem(object);
    if (!item && m_context && ItemCommandButton::IsCommand(object))
        item = MakeButton(object);
    AddItem(item);
    return *item->GetControl();
}

std::shared_ptr<VeskXTPControlContainer::Item> VeskXTPControlContainer::MakeItem(IUnknown* object) {
    return m_context ? ItemContainedControl::Make(m_context->GetCommandBars(), object) : nullptr;
}

std::shared_ptr<VeskXTPControlContainer::Item> VeskXTPControlContainer::MakeButton(IUnknown* command) const {
    return std::make_shared<ItemCommandButton>(m_context->GetCommandBars(), command);
}

void VeskXTPControlContainer::RemoveItem(IUnknown* object) {
    const ComPtr<IUnknown> identity = ComPtr(object).As<IUnknown>();
    const auto found = std::ranges::find(m_items, identity.Get(), &Item::GetObject);
    if (!identity || found == m_items.end())
        throw Tesvil::exception("unknown control");

    // The item's end may call back into its object's owner, who must find the container in order.
    const std::shared_ptr<Item> item = *found;
    m_items.erase(found);
    m_controls.Remove(*item->GetControl());
    PlaceAll();
}

void VeskXTPControlContainer::RemoveAllItems() {
    for (const auto& item : std::exchange(m_items, {}))
        m_controls.Remove(*item->GetControl());
}

void VeskXTPControlContainer::Place(const Item& item, const Item* previous) {
    item.GetControl()->SetSeparatorBefore(previous &&
                                          previous->GetPlacement().columnId != item.GetPlacement().columnId);
}

void VeskXTPControlContainer::PlaceAll() {
    const Item* previous = nullptr;
    for (const auto& item : m_items) {
        Place(*item, previous);
        previous = item.get();
    }
}
