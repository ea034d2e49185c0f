#pragma once

#include "api/idl/MapInfo.h"
#include "api/map/CalloutInternal.h"
#include "api/rows/Features.h"
#include "city/City.h"
#include "map/ui/testing/MapCities.h"
#include "map/ui/testing/MapWindowFixture.h"

/// The sample town's map window, for tests of what callouts tell.
class MapInfoFixture : public MapWindowFixture {
protected:
    static constexpr std::uint32_t kHouseWithSights = 130;
    static constexpr std::uint32_t kHouseWithManyFirms = 190;
    static constexpr std::uint32_t kCornerHouse = 1149;

    using Callout = ComPtr<VeskCore::ICallout>;
    using Tab = ComPtr<VeskCore::ICalloutTab>;

    /// In place of the town: its map, with these tables only.
    void OpenTownMapWith(VeskData::table_set_content tables) {
        const Tesvil::file_view part = context->GetCity().GetDataFile().get_map_part();
        std::vector<std::uint8_t> map(part.size());
        part.read(0, map.data(), part.size());

        context.reset();
        context = Testing::OpenCity(Testing::WriteCity("Другой город", std::move(map), std::move(tables)));
    }

    ComPtr<VeskCore::IMapInfoControllers2> Controllers() const {
        return Map().GetMapInfoControllers().As<VeskCore::IMapInfoControllers2>();
    }

    ComPtr<VeskCore::IMapInfoController> Controller(const wchar_t* tag) const {
        return Ask(Controllers(), &VeskCore::IMapInfoControllers2::FindMapInfoController, tag);
    }

    ComPtr<VeskCore::IFeature> Feature(std::string_view layerTag, std::uint32_t mapObject) const {
        return CreateMapFeature(context->GetCOMDatabase(), Map().GetLayerId(layerTag), mapObject);
    }

    /// Null when no controller has a tab for the object.
    Callout OpenCallout(std::string_view layerTag, std::uint32_t mapObject) const {
        Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
        return Map().ShowObjectCallout(layerTag, mapObject);
    }

    static std::vector<std::wstring> TitlesOf(const Callout& callout) {
        std::vector<std::wstring> titles;
        for (const CalloutTabEntry& entry : callout.As<::Private::ICalloutInternal>()->GetTabList())
            titles.push_back(Ask(entry.tab, &VeskCore::ICalloutTab::get_Title));
        return titles;
    }

    static Tab ActiveTab(const Callout& callout) { return Ask(callout, &VeskCore::ICallout::get_ActiveTab); }
    static std::wstring HtmlOf(const Tab& tab) { return tab.As<::Private::ICalloutTabInternal>()->GetBodyHtml(); }
};
