#include "plugins/notes/cards/MenuButton.h"

using namespace VeskCore;

namespace LumoNotes {

ComPtr<MenuButton> CreateMenuButton(IBaseViewThread* view, std::weak_ptr<IOnButtonClick> receiver,
                                    Appearance appearance) {
    const auto label = CreateVeskControl(view, VeskControlTypeLabel);
    Tell(label, &IVeskControl::put_Style, VeskControlStyleIconAndCaptionBelow);
    return MakeObject<MenuButton>(label, std::move(appearance), std::move(receiver));
}

} // namespace LumoNotes
