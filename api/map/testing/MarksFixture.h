#pragma once

#include "api/map/MapCOMObject.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/ui/testing/TestMarkBlock.h"
#include "platform/Rect.h"

/// The sample town's map with its info layer. All is inline, so that the tests of the folders above can use it too.
class MarksFixture : public MapWindowFixture {
protected:
    MarksFixture() { Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false); }

    VeskCore::ILayerCollection* Layers() const { return &Map().GetMapCOMObject(); }
    ComPtr<VeskCore::ILayer> FindLayer(const wchar_t* tag) const {
        return Ask(Layers(), &VeskCore::ILayerCollection::FindLayer, tag);
    }
    ComPtr<VeskCore::IMapInfoLayer> InfoLayer() const {
        return Ask(Layers(), &VeskCore::ILayerCollection::get_MapInfoLayer,
                   FindLayer(L"Vesk_Map_UMLRHOUS").As<VeskCore::IVeskLayer>());
    }

    jqMap::tagGeoPoint PointOf(std::uint32_t building) const {
        return context->GetCity()
            .GetCentroidCache()
            .GetByTag(MapView::m_cstrLayNameHouse)
            ->FindCentroid(building)
            .value();
    }

    /// On the screen: the bounds of the map's pixels that have exactly this colour.
    RECT FindColour(COLORREF colour) {
        Idle();
        const ScreenPicture screen = CaptureScreen();
        const RECT map = RectOf(Map().Handle());
        RECT bounds{};
        for (int y = map.top; y < map.bottom; ++y)
            for (int x = map.left; x < map.right; ++x)
                if (screen.At(x, y) == colour)
                    bounds = jqMap::Joined(bounds, {x, y, x + 1, y + 1});
        return bounds;
    }

    /// What logos leave free in the window as it will be there, and as it then is.
    void ExpectForeseenPlaces(jqMap::tagGeoPoint centre, int scale, std::size_t count) {
        const jqMap::IJQMapView& view = View();
        jqMap::JQTransformationDevice target(view.GetProject(), jqMap::DeviceRectOf(*jqMap::TransformOf(view)));
        target.SetPixelsPerMillimetre(jqMap::GetPixelsPerMillimetre(nullptr));
        target.SetMapBounds(view.GetRectForScale(centre, scale));
        const std::vector<RECT> foreseen = Map().GetProject().GetReservedPlaces(target);
        EXPECT_EQ(foreseen.size(), count);
        Show(centre, scale);
        EXPECT_EQ(Map().GetProject().GetReservedPlaces(*view.GetTransformationDevice()), foreseen);
    }

    /// What the pointer's tool does after a click at this point of the screen, as a new action of the user.
    void ClickMap(POINT point) {
        drive.MoveMouse(point);
        context->GetActionContainer().SetContext(nullptr);
        ScreenToClient(Map().Handle(), &point);
        View().IdentifyAt(jqMap::DeviceToMap(*jqMap::TransformOf(View()), point), jqMap::SelectMode::Identify);
        Idle();
    }

    /// Of the callout on top; null without one.
    ComPtr<VeskCore::ICalloutTab> ActiveTab() const {
        using namespace VeskCore;
        IMapGraphics* const graphics = &Map().GetMapCOMObject();
        for (LONG index = Ask(graphics, &IMapGraphics::get_GraphicCount); index-- > 0;)
            if (const auto callout = Ask(graphics, &IMapGraphics::get_GraphicByIndex, index).As<ICallout>())
                return Ask(callout, &ICallout::get_ActiveTab);
        return nullptr;
    }

    std::wstring ActiveTabTitle() const {
        const auto tab = ActiveTab();
        return tab ? Ask(tab, &VeskCore::ICalloutTab::get_Title) : std::wstring();
    }
};
