#pragma once

#include "plugins/lan/api/JQDirWork.h"
#include "plugins/lan/directory/LentControllers.h"
#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// Gives the cells of firms that are networks a link to the network's card.
class TOrgCtr : public TJQStdDirectoryController {
public:
    /// The networks must last until Terminate. `onLink` gets the network whose link was clicked.
    TOrgCtr(TLansFileRec& lans, ComPtr<VeskCore::IRasterSet> images, std::function<void(TCardRec&)> onLink);
    void Terminate() override { m_cells.reset(); }

protected:
    ~TOrgCtr() override = default;

private:
    std::optional<LentControllers> m_cells;
};

} // namespace LumoLan
