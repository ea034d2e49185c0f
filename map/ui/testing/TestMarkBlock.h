#pragma once

#include "api/idl/Callouts.h"
#include "api/idl/MapInfo.h"
#include "api/idl/MapInfoLayer.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/Rasters.h"
#include "platform/drawing/testing/PlainPicture.h"

// All inline, so that the tests of the folders above can use it too.

/// An opaque picture of one colour.
inline ComPtr<VeskCore::IRaster> MakePlainRaster(COLORREF colour, int width = 16, int height = 16) {
    const fipWinImage image = Testing::PlainPicture({width, height}, colour);
    return VeskUtil::CreateRasterFromImage(std::make_shared<fipWinImage>(image));
}

/// A plug-in's controller, whose tab says nothing but its title.
class TestTabController final : public Object<VeskCore::IMapInfoController> {
public:
    explicit TestTabController(std::wstring title) : m_title(std::move(title)) {}

    HRESULT Check(VeskCore::IFeature*, VARIANT_BOOL* accepted) override {
        return ApiResult(accepted, [] { return true; });
    }
    HRESULT get_Title(BSTR* title) override {
        return ApiResult(title, [&] { return m_title; });
    }
    HRESULT Fill(VeskCore::IFeature*, VeskCore::ICalloutTab* tab) override {
        return tab->put_Text(Bstr(m_title).Get());
    }
    HRESULT OnTabAction(VeskCore::ICalloutTab*, BSTR) override { return S_OK; }

private:
    std::wstring m_title;
};

/// A plug-in's block of marks, whose icon is a square of one colour, and whose tab is titled with its name.
class TestMarkBlock : public Object<VeskCore::IMapInfoLayerBlock, VeskCore::IMapInfoLayerBlockProp,
                                    VeskUtil::ControlAppearanceImpl, VeskCore::IControlPlacement> {
public:
    TestMarkBlock(const std::wstring& name, COLORREF colour) : controller(MakeObject<TestTabController>(name)) {
        Set(L"Test." + name, name, {}, MakePlainRaster(colour));
    }

    HRESULT SetFiller(VeskCore::IMapInfoLayerFiller* given) override {
        filler = QueryAs<VeskCore::IMapInfoLayerFiller3>(given);
        return S_OK;
    }
    HRESULT get_MapInfoController(VeskCore::IMapInfoController** result) override {
        return ApiResult(result, [&] { return controller; });
    }
    HRESULT get_VisibleState(VARIANT_BOOL* result) override {
        return ApiResult(result, [&] { return visible; });
    }
    HRESULT put_VisibleState(VARIANT_BOOL state) override {
        visible = state != VARIANT_FALSE;
        return S_OK;
    }
    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType, VARIANT_BOOL* result) override {
        ++drawings;
        return ApiResult(result, [&] { return farthestScale == 0 || scale <= farthestScale; });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return placementCode; });
    }

    ComPtr<VeskCore::IMapInfoController> controller;
    ComPtr<VeskCore::IMapInfoLayerFiller3> filler;
    std::wstring placementCode = L"2000Tests:0100";
    int farthestScale = 0;
    bool visible = true;
    int drawings = 0;
};
