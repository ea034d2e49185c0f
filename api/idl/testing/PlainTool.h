#pragma once

#include "api/idl/Map.h"
#include "api/idl/MapPlugins.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <functional>

// A plug-in's tool and graphic that do what they are given to do.

namespace TestPlugin {

/// It handles nothing, so it gets clicks, and a drag moves the map.
class PlainTool final : public Object<VeskCore::ITool> {
public:
    std::wstring tag = L"Test.Tool";
    std::function<void(bool active)> onActivate = [](bool) {};
    std::function<void(POINT point)> onClick = [](POINT) {};
    std::function<void(VeskCore::IMapDevice* device)> onDraw = [](VeskCore::IMapDevice*) {};

    HRESULT get_Tag(BSTR* text) override {
        return ApiResult(text, [&] { return tag; });
    }
    HRESULT Activate(VARIANT_BOOL active, VARIANT_BOOL* done) override {
        return ApiResult(done, [&] { return onActivate(active), true; });
    }
    HRESULT OnClick(LONG x, LONG y) override {
        return ApiCall([&] { onClick({x, y}); });
    }

    HRESULT get_Cursor(HCURSOR*) override { return E_NOTIMPL; }
    HRESULT OnKeyDown(LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnKeyUp(LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnMouseDown(VeskCore::MouseButton, LONG, LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnMouseDblClk(VeskCore::MouseButton, LONG, LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnMouseUp(VeskCore::MouseButton, LONG, LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnMouseMove(LONG, LONG, LONG, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnDraw(VeskCore::IMapDevice* device) override {
        return ApiCall([&] { onDraw(device); });
    }
};

/// It counts as lying everywhere.
class PlainGraphic final : public Object<VeskCore::IGraphicCustom> {
public:
    std::wstring tag = L"Test.Graphic";
    std::function<void(VeskCore::IMapDevice* device)> onDraw = [](VeskCore::IMapDevice*) {};
    int removals = 0;

    HRESULT get_Tag(BSTR* text) override {
        return ApiResult(text, [&] { return tag; });
    }
    HRESULT put_Tag(BSTR text) override {
        return ApiCall([&] { tag = BstrView(text); });
    }
    HRESULT OnRemove() override {
        return ApiCall([&] { ++removals; });
    }
    HRESULT Draw(VeskCore::IMapDevice* device) override {
        return ApiCall([&] { onDraw(device); });
    }
    HRESULT GetBoundRect(VeskCore::IMapDevice* device, VeskCore::IDevRect** rect) override {
        return device->get_DeviceRect(rect);
    }
    HRESULT IsMapPointInside(VeskCore::IMapPoint*, VARIANT_BOOL* inside) override {
        return ApiResult(inside, [] { return true; });
    }
};

} // namespace TestPlugin
