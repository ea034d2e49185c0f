#include "map/ui/callouts/MapCallouts.h"

#include "api/idl/Commands.h"
#include "api/map/CalloutInternal.h"
#include "api/map/MapCOMObject.h"
#include "api/map/MapInfoControllers.h"
#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/place_dictionaries.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/ui/MapView.h"
#include "map/ui/actions/RowValues.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"
#include "search/interpreter/TableTranslators.h"

using namespace VeskCore;
using jqMap::JQCallout;

namespace {

constexpr std::wstring_view kKeyPrefix = L"i_";

/// Empty for a feature whose layer does not tell, or has been removed.
std::wstring LayerTagOf(const ComPtr<IFeature>& feature) try {
    const auto layer = Ask(feature, &IFeature::get_Layer).As<IControlAppearance>();
    return layer ? Ask(layer, &IControlAppearance::get_Tag) : std::wstring();
} catch (const _com_error&) {
    return {};
}

std::wstring HouseTitleOf(IDataRow& house, const std::wstring& ownCity) {
    if (Ask(&house, &IDataRow::get_Value, L"addr_count").As(VT_I4).lVal <= 0)
        return {};

    const std::wstring city = TextValueOf(house, L"city"), street = TextValueOf(house, L"street_1");
    const std::wstring address = UniSearch::Interpreter::AddressTitle(street, TextValueOf(house, L"number_1"));
    return city.empty() || city == ownCity || city == street ? address : city + L", " + address;
}

ComPtr<ICalloutTab> TabWithId(const Private::ICalloutInternal& callout, int id) {
    const auto& tabs = callout.GetTabList();
    const auto found = std::ranges::find(tabs, id, &CalloutTabEntry::id);
    return found == tabs.end() ? nullptr : found->tab;
}

} // namespace

std::wstring MakeCalloutKey(IFeature* feature) try {
    const auto row = QueryAs<IDataRow>(feature);
    if (!row || !QueryAs<IVeskCOMFeatureInternal>(feature))
        return {};
    const std::wstring tag = LayerTagOf(feature);
    return tag.empty() ? tag : std::wstring(kKeyPrefix) + std::to_wstring(Ask(row, &IDataRow::get_Index)) + tag;
} catch (const std::exception&) {
    return {};
}

const jqMap::GeoObject* FindCalloutObject(const JQCallout& callout, jqMap::IJQMapLayer& layer) {
    const std::wstring key = AnsiToWide(callout.GetName());
    const std::size_t tag = key.find_first_not_of(L"0123456789", kKeyPrefix.size());
    if (!key.starts_with(kKeyPrefix) || tag == key.npos || key.substr(tag) != ProjectLayerTag(layer))
        return nullptr;
    return layer.GetObject(static_cast<std::uint32_t>(std::wcstoul(&key[kKeyPrefix.size()], nullptr, 10)));
}

void CalloutSizeKeeper::RememberCalloutSize(ICallout* callout) {
    const Variant data = Ask(callout, &ICallout::get_CustomData);
    const auto feature = data.vt == VT_UNKNOWN ? QueryAs<IFeature>(data.punkVal) : nullptr;
    if (const std::wstring tag = feature ? LayerTagOf(feature) : std::wstring(); !tag.empty())
        m_sizes[tag] = VeskUtil::ReadDevSize(Ask(callout, &ICallout::GetSize));
}

std::optional<SIZE> CalloutSizeKeeper::GetCalloutSize(IFeature* feature) const {
    const auto found = m_sizes.find(LayerTagOf(feature));
    return found == m_sizes.end() ? std::nullopt : std::optional(found->second);
}

MapCallouts::MapCallouts(MapView& map) : m_map(map), m_controllers(CreateMapInfoControllersObject(map.GetContext())) {
    Tell(m_controllers, &IMapInfoControllers::AddController, CreateMapInfoDefaultController(map.GetContext()));
}

void MapCallouts::AddSightController() {
    if (m_map.GetCity().GetDataFile().get_tables().get<VeskData::tbl_sight>())
        Tell(m_controllers, &IMapInfoControllers::AddController, CreateMapInfoControllerSight(m_map.GetContext()));
}

void MapCallouts::Close() {
    m_controllers.As<Private::IMapInfoControllersInternal>()->Clear();
}

IMapGraphics* MapCallouts::GetGraphics() const {
    return &m_map.GetMapCOMObject();
}

ComPtr<ICallout> MapCallouts::ShowFeatureCallout(IFeature* feature, IMapPoint* anchor, bool toggle) {
    jqMap::IJQMapView& view = m_map.GetView();
    if (!view.HasWindow())
        return nullptr;

    const std::wstring key = MakeCalloutKey(feature);
    const std::string name = WideToAnsi(key);
    const auto* older = dynamic_cast<const JQCallout*>(view.FindGraphic(name));
    const auto controllers = m_controllers.As<Private::IMapInfoControllersInternal>();
    const bool closes = toggle && older && older->IsTransient() && older->IsVisible();
    if (closes && !key.empty())
        controllers->TellClick(feature);
    if (closes || key.empty()) {
        view.CloseCallouts();
        return nullptr;
    }

    const Inheritance inherited = older ? InheritFrom(*older) : InheritFromLayerOf(feature);
    const ComPtr<ICallout> callout = MakeCallout(feature, anchor, inherited);
    const auto label = [&] {
        Tell(callout, &ICallout::put_Tag, key);
        SetHouseTitle(feature, callout.Get());
    };
    label();
    controllers->FillCallout(feature, callout.Get());

    const auto internal = callout.As<Private::ICalloutInternal>();
    if (internal->GetTabList().empty())
        return nullptr;
    if (const ComPtr<ICalloutTab> kept = TabWithId(*internal.Get(), inherited.activeTab))
        Tell(callout, &ICallout::putref_ActiveTab, kept);
    // Again, for a plug-in's controller may have changed both.
    label();

    view.CloseCallouts();
    view.CloseCalloutsByName(name.c_str(), true, true);
    Tell(GetGraphics(), &IMapGraphics::AddGraphic, callout);
    return callout;
}

MapCallouts::Inheritance MapCallouts::InheritFrom(const JQCallout& older) {
    const RECT page = older.GetContentRect();
    return {older.IsTransient(), SIZE{Width(page), Height(page)}, older.GetActiveTab()};
}

MapCallouts::Inheritance MapCallouts::InheritFromLayerOf(IFeature* feature) {
    RuntimeOptions* options = m_map.GetContext().GetRuntimeOptions();
    if (!options || options->GetCalloutAutoSize()->Get())
        return {};

    // Those that will close for the new one count already.
    for (LONG index = 0; index < Ask(GetGraphics(), &IMapGraphics::get_GraphicCount); ++index) {
        const auto open = Ask(GetGraphics(), &IMapGraphics::get_GraphicByIndex, index).As<ICallout>();
        if (open && Ask(open, &ICallout::get_AutoClose))
            m_sizes.RememberCalloutSize(open.Get());
    }
    return {.size = m_sizes.GetCalloutSize(feature)};
}

ComPtr<ICallout> MapCallouts::MakeCallout(IFeature* feature, IMapPoint* anchor, const Inheritance& inherited) {
    const auto size = inherited.size ? VeskUtil::MakeDevSize(*inherited.size) : nullptr;
    const ComPtr<ICallout> callout =
        Ask(GetGraphics(), &IMapGraphics::CreateCallout, anchor, ToVariantBool(inherited.autoClose), nullptr, size);

    Tell(callout, &ICallout::put_CustomData, static_cast<IUnknown*>(feature));
    callout.As<Private::ICalloutInternal>()->LockCustomData();
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeClose);
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeLock);
    return callout;
}

void MapCallouts::SetHouseTitle(IFeature* feature, ICallout* callout) const {
    ComPtr<IFeature> described = feature;
    GetBuildingFeatureOfSight(m_map.GetContext().GetCOMDatabase(), described);
    const auto row = described.As<IDataRow>();
    const std::wstring tag = LayerTagOf(described);
    // A plug-in may give its own objects a title.
    if (!row || !IsProjectLayerTag(tag))
        return;

    const bool isHouse = tag == ProjectLayerTag(MapView::m_cstrLayNameHouse);
    Tell(callout, &ICallout::put_Title,
         isHouse ? HouseTitleOf(*row.Get(), m_map.GetCity().GetDataFile().get_header().name) : std::wstring());
}
