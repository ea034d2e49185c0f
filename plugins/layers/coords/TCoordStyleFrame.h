#pragma once

#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/coords/CoordinateField.h"
#include "plugins/layers/coords/TAddressQuery.h"
#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/FocusOrder.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page that shows where an object stands. A point can be placed by an address instead.
class TCoordStyleFrame : public Form {
public:
    /// The page fills its parent. The handler is told when the user chooses between coordinates and address.
    TCoordStyleFrame(TJQBaseView& view, TJQMap& map, HWND parent, std::function<void(bool /*byAddress*/)> onChoice);

    void Load(const TUIProxy& proxy);
    void Store(TUIProxy& proxy) const;

    /// Whether the values name a place in the city.
    bool IsOnMap() const;
    /// Whether the values may be saved. Asks and tells the user. `drawn` is the place of what has several points.
    bool Check(const std::optional<TMapRectRec>& drawn = {});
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
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    void OnCoordinateLeft(int id);
    bool Validate(const CoordinateField& field, int id);
    TMapPointRec Position() const;
    bool Confirm(const wchar_t* question) const;

    void OnChoice();
    void EnableFields();

    // The lists of the address. Each is filled when it is needed for the first time.
    void Fill(int id, const TAddressQuery::List& places);
    std::optional<LONG> IndexOfText(int id) const;
    void SelectText(int id, const std::wstring& text);
    void edCoordCityChange();
    void edCoordStreetChange();
    void edCoordStreetEnter();
    void edCoordHouseEnter();

    TJQMap& m_map;
    const TAddressQuery m_addresses;
    const std::function<void(bool)> m_onChoice;
    CoordinateField m_latitude;
    CoordinateField m_longitude;
    FocusOrder m_focusOrder;
    /// The focus comes back to a field that is incomplete.
    bool m_isReturning = false;
};

} // namespace LumoLayer
