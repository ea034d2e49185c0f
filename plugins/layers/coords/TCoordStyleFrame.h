#pragma once

#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page that shows where an object stands. A point can be placed by an address instead.
class TCoordStyleFrame : public Form {
public:
    /// The page fills its parent. The handler is told when the user chooses between coordinates and address.
    TCoordStyleFrame(TJQBaseView& view, TJQMap& map, HWND parent, std::function<void(bool /*byAddress*/)> onChoice);

    void Load(const TUIProxy& proxy);
    void Store(TUIProxy& proxy) const;

    /// Whether the values may be saved. Asks and tells the user.
    bool Check();
    /// Whether the coordinates are whole; tells the user when not.
    bool ValidateCoordinates();
    /// From here on nothing is validated, until the next Load.
    void DropMasks();

    bool IsByAddress() const;
    /// Geographic.
    void ShowPosition(const TMapPointRec& point);
    /// Of a building on the map, when an address can be entered.
    void TakeFeatureAddress(VeskCore::IFeature* feature);

private:
    void OnCommand(int id, int event) override;
};

} // namespace LumoLayer
