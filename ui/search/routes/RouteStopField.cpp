#include "ui/search/routes/RouteStopField.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "map/ui/RouteStopList.h"
#include "ui/search/fields/FieldClient.h"
#include "ui/search/routes/RoutePointItems.h"

std::shared_ptr<UniSearchClientCustomized> CreateRouteStopSearchClient(const UniSearchData& data) {
    return CreateFieldClient(data, TablesOfPlaces(), false);
}

void RegisterRouteStopResultKinds(UniSearchControlCallbackBase& field) {
    field.RegisterKind<UniSearchRouteSettingsStationItem>("ctr_station");
    field.RegisterKind<UniSearchRouteSettingsRoadNameItem>("road_name");
    for (const std::string_view table : TablesOfPlaces())
        field.RegisterKind<UniSearchRouteSettingsMapItem>(table);
}

PopupCtrlItemPtr MakeCoordinatesItem(BaseViewThreadContext& context, const std::wstring& text) try {
    return jqMap::IsDMSText(text) ? std::make_shared<UniSearchRouteSettingsGeoCoordDd>(context.GetCity(), text)
                                  : nullptr;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::TRACE>(L"MakeCoordinatesItem") << error.what();
    return nullptr;
}

void ShowStop(VeskPopupCtrl& control, UniSearchPopupControlBehavior& behavior, const RouteStopList& list, int index) {
    const std::wstring shown = control.GetText();
    const std::wstring text = list.GetStopTitle(index);
    if (shown.empty() && text.empty())
        return;

    behavior.CancelQuery(text == shown ? behavior.GetTypedText() : std::wstring());
    control.ShowPopup(false);
    control.ClearItems();
    if (text != shown)
        control.SetTextAndSelect(text);

    if (text.empty() || !list.IsStopEmpty(index))
        control.SelectItem(control.AddItem(std::make_shared<OurTextCtrlItem>(text)));
    else
        behavior.TakeSelection(false); // without a row, it says that the text was not found
}

void PassSearchKey(const VeskPopupCtrl& control, UniSearchPopupControlBehavior& behavior, bool canSearch) {
    const std::wstring text = control.GetText();
    const PopupCtrlItemPtr row = control.GetItem(control.GetSelectedIndex());
    const bool showsPointAsItIs =
        text.empty() || (dynamic_cast<const OurTextCtrlItem*>(row.get()) && row->GetText() == text);

    canSearch&& showsPointAsItIs ? behavior.SearchAtOnce() : behavior.OnSearchKey();
}

void ChosenStopWriter::Write(const VeskPopupCtrl& control, RouteStopList& list, int index) {
    const PopupCtrlItemPtr row = control.GetItem(control.GetSelectedIndex());
    const PopupCtrlItemPtr before = std::exchange(m_written, row).lock();

    const auto* item = dynamic_cast<const IUniSearchRouteSettingsItem*>(row.get());
    if (!item)
        list.ClearStop(index, control.GetNote().empty() ? std::wstring() : control.GetText());
    else if (row != before)
        item->Apply(list, index, row->GetText());
}
