#include "ui/frame/commands/ItemContainedControl.h"

#include "api/idl/Commands.h"
#include "api/idl/Controls.h"
#include "api/util/ApiCall.h"
#include "core/Exceptions.h"

using namespace VeskCore;
using Private::IVeskXTPControlInternal;

namespace {

ComPtr<IUnknown> InternalControlOf(IUnknown* object) {
    if (const auto control = QueryAs<IRibbonGroupControl>(object))
        return Ask(control, &IRibbonGroupControl::get_InternalControl);
    if (const auto container = QueryAs<IContainerControl>(object))
        return Ask(container, &IContainerControl::get_InternalControl);
    return nullptr;
}

} // namespace

std::shared_ptr<VeskXTPControlContainer::Item>
VeskXTPControlContainer::ItemContainedControl::Make(XTPExt::VeskCommandBars& commandBars, IUnknown* object) {
    const ComPtr<IUnknown> internal = InternalControlOf(object);
    if (!internal)
        return nullptr;

    // Only its item gives a control an id.
    const auto contained = internal.As<IVeskXTPControlInternal>();
    if (!contained || contained->GetControl()->GetID() != 0)
        throw Tesvil::exception("invalid control");
    return std::make_shared<ItemContainedControl>(commandBars, object, contained);
}

VeskXTPControlContainer::ItemContainedControl::ItemContainedControl(XTPExt::VeskCommandBars& commandBars,
                                                                    IUnknown* object,
                                                                    ComPtr<IVeskXTPControlInternal> contained)
    : ItemCommandButton(commandBars, object, contained->GetControl()), m_contained(std::move(contained)) {}

VeskXTPControlContainer::ItemContainedControl::~ItemContainedControl() {
    m_contained->OnControlReleased(*GetControl());
}
