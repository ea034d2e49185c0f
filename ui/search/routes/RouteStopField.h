#pragma once

#include "ui/search/fields/UniSearchControlCallbackBase.h"

// What the route's fields on the ribbon and in the dialog share.

class RouteStopList;
class UniSearchData;

/// Null for a city that has no table of places.
std::shared_ptr<UniSearchClientCustomized> CreateRouteStopSearchClient(const UniSearchData& data);

void RegisterRouteStopResultKinds(UniSearchControlCallbackBase& field);

/// Null unless the text is a latitude and a longitude.
PopupCtrlItemPtr MakeCoordinatesItem(BaseViewThreadContext& context, const std::wstring& text);

/// Puts a point's text into the field, with one row that stands for the point. What was typed there is forgotten.
void ShowStop(VeskPopupCtrl& control, UniSearchPopupControlBehavior& behavior, const RouteStopList& list, int index);

/// For OnSearchKey. One Enter searches when it can only mean that: the field has no row to take, nor one to show on the
/// map.
void PassSearchKey(const VeskPopupCtrl& control, UniSearchPopupControlBehavior& behavior, bool canSearch);

/// Writes the current row of a field into a point of the route.
class ChosenStopWriter {
public:
    /// Without a current row the point is cleared, and keeps only a text that was not found. A row is reported again
    /// whenever its field is left; it is written only once, so that the point stays the one that the drawn route knows.
    void Write(const VeskPopupCtrl& control, RouteStopList& list, int index);

private:
    std::weak_ptr<IPopupCtrlItem> m_written;
};
