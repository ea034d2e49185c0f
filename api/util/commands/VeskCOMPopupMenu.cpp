#include "api/util/commands/VeskCOMPopupMenu.h"

#include "api/util/ApiCall.h"
#include "api/util/commands/ActionContainer.h"
#include "api/util/values/Geometry.h"

using namespace VeskCore;

namespace {

constexpr const wchar_t* kPreserveKey = L"Vesk.PopupMenuPreserve";

} // namespace

ComPtr<IPopupMenu> VeskCOMPopupMenu::Create(VeskUtil::ActionContainer& container) {
    return MakeObject<VeskCOMPopupMenu>(container.shared_from_this());
}

HRESULT VeskCOMPopupMenu::Show(IDevPoint* position, IContextBase* context, IDevRect* excluded) {
    const ComPtr<IPopupMenu> self = this;
    return ApiCall([&] {
        RequireArgument(position);
        const POINT point = VeskUtil::ReadDevPoint(position);
        const TPMPARAMS keptClear{sizeof(TPMPARAMS), excluded ? VeskUtil::ReadDevRect(excluded) : RECT{}};
        VeskUtil::ActionContainer& container = *GetContainer();
        if (container.IsClosed())
            return E_FAIL;

        const ContextHolder::Keeper keeper(container);
        container.SetContext(context);
        Tell(container.GetContext(), &IContextBase::put_CustomInfo, kPreserveKey, self);

        const VeskUtil::UniqueMenu menu = BuildMenu();
        if (!menu)
            return S_FALSE;
        if (const int chosen = TrackPopupMenuEx(menu.get(), TPM_LEFTALIGN | TPM_RETURNCMD, point.x, point.y,
                                                container.Handle(), &keptClear);
            chosen && !container.IsClosed())
            container.RunChosen(static_cast<WORD>(chosen), self);
        return S_OK;
    });
}
