#include "map/ui/marks/BlockChoiceControl.h"

#include "api/util/PlacementCodes.h"
#include "api/util/commands/Commands.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/values/Contexts.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/text/Hotkeys.h"
#include "map/ui/marks/VeskMapInfoLayer.h"

using namespace VeskCore;

namespace {

class MapInfoLayerPopupMenuAction final : public VeskUtil::VisibleCommandBase {
public:
    MapInfoLayerPopupMenuAction(VeskMapInfoLayer& layer, const ComPtr<IControlAppearance>& block, int serial, int id)
        : m_layer(layer), m_serial(serial), m_id(id) {
        Init(VeskUtil::NumberedPlacementCode(serial), std::to_wstring(serial),
             EscapeMnemonics(Ask(block, &IControlAppearance::get_Caption)), {},
             Ask(block, &IControlAppearance::get_Icon));
    }

private:
    void Execute() override { m_layer.OpenInfoCard(m_serial, m_id); }

    VeskMapInfoLayer& m_layer;
    const int m_serial;
    const int m_id;
};

} // namespace

ComPtr<ICommandPopup> BuildBlockChoiceControl(VeskActionContainer& actions, VeskMapInfoLayer& layer,
                                              std::span<const int> serials, int id) {
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(actions);
    for (const int serial : serials)
        if (const auto block = layer.GetBlock(serial).As<IControlAppearance>())
            Tell(menu, &IControlSet::AddControl,
                 VeskUtil::MakeCommand<MapInfoLayerPopupMenuAction>(layer, block, serial, id));
    return VeskUtil::CreateCommandPopup(menu);
}
