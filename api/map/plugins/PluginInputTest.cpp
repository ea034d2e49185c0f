#include "api/idl/MapPlugins.h"
#include "api/idl/testing/PlainTool.h"
#include "api/map/testing/MarksFixture.h"
#include "api/symbols/Symbols.h"
#include "api/util/values/Geometry.h"
#include "map/view/PointedThing.h"
#include "platform/windows/Cursors.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskUtil;
using testing::ElementsAre;
using testing::IsEmpty;
using VeskCore::IMapDevice;
using Words = std::vector<std::string>;

constexpr COLORREF kPurple = RGB(111, 1, 222);
constexpr jqMap::tagGeoPoint kPlace{549000, 574300};

/// It handles every key and button, and draws a marker at kPlace.
class GreedyTool final : public Object<VeskCore::ITool> {
public:
    Words heard;
    std::function<void()> beforeCursor = [] {};

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [] { return std::wstring(L"Test.Greedy"); });
    }
    HRESULT get_Cursor(HCURSOR* cursor) override {
        return ApiResult(cursor, [&] {
            beforeCursor();
            return LoadCursorW(nullptr, IDC_HELP);
        });
    }
    HRESULT OnDraw(IMapDevice* device) override {
        const auto marker = CreateRasterMarkerSymbol(MakePlainRaster(kPurple, 20, 20).Get(), 1);
        return marker->Draw(device, Variant(MakeMapPoint(kPlace).Get()), {}, {});
    }

    HRESULT Activate(VARIANT_BOOL, VARIANT_BOOL*) override { return S_OK; }
    HRESULT OnMouseMove(LONG, LONG, LONG, VARIANT_BOOL*) override { return S_OK; }
    HRESULT OnClick(LONG, LONG) override { return Hear("click ", 0, nullptr); }
    HRESULT OnKeyDown(LONG key, LONG, VARIANT_BOOL* handled) override { return Hear("key down ", key, handled); }
    HRESULT OnKeyUp(LONG key, LONG, VARIANT_BOOL* handled) override { return Hear("key up ", key, handled); }
    HRESULT OnMouseDown(VeskCore::MouseButton button, LONG, LONG, LONG, VARIANT_BOOL* handled) override {
        return Hear("down ", button, handled);
    }
    HRESULT OnMouseDblClk(VeskCore::MouseButton button, LONG, LONG, LONG, VARIANT_BOOL* handled) override {
        return Hear("double ", button, handled);
    }
    HRESULT OnMouseUp(VeskCore::MouseButton button, LONG, LONG, LONG, VARIANT_BOOL* handled) override {
        return Hear("up ", button, handled);
    }

private:
    HRESULT Hear(const std::string& event, LONG number, VARIANT_BOOL* handled) {
        heard.push_back(event + std::to_string(number));
        return ApiResult(handled, [] { return true; });
    }
};

/// It takes the presses of the left button until it is told to fail.
class ActiveGraphic final : public Object<VeskCore::IGraphicCustom, VeskCore::IActiveElement> {
public:
    POINT pressed{};
    bool fails = false;
    bool liesEverywhere = false;

    HRESULT ProcessMessage(LONG message, LONG, LONG lParam, VARIANT_BOOL* processed) override {
        if (message == WM_LBUTTONDOWN)
            pressed = PointFromLParam(lParam);
        *processed = ToVariantBool(message == WM_LBUTTONDOWN);
        return fails ? E_FAIL : S_OK;
    }

    HRESULT get_Tag(BSTR*) override { return E_NOTIMPL; }
    HRESULT put_Tag(BSTR) override { return E_NOTIMPL; }
    HRESULT OnRemove() override { return E_NOTIMPL; }
    HRESULT Draw(IMapDevice*) override { return E_NOTIMPL; }
    HRESULT GetBoundRect(IMapDevice*, VeskCore::IDevRect**) override { return E_NOTIMPL; }
    HRESULT IsMapPointInside(VeskCore::IMapPoint*, VARIANT_BOOL* inside) override {
        *inside = ToVariantBool(liesEverywhere);
        return S_OK;
    }
};

class PluginInput : public MarksFixture {
protected:
    PluginInput() {
        Show(kPlace, 2000);
        Map().GetMapCOMObject().putref_CurrentTool(tool.Get());
        Idle();
        drive.MoveMouse(OnScreen(kPlace));
        SetFocus(Map().Handle());
    }

    Words Heard() const { return std::exchange(tool->heard, {}); }

    const ComPtr<GreedyTool> tool = MakeObject<GreedyTool>();
};

TEST_F(PluginInput, AToolThatHandlesThemGetsKeysAndButtonsAndNoClick) {
    drive.TapKey('Q');
    EXPECT_THAT(Heard(), ElementsAre("key down 81", "key up 81"));

    drive.Click(OnScreen(kPlace));
    drive.Click(OnScreen(kPlace));
    EXPECT_THAT(Heard(), ElementsAre("down 1", "up 1", "double 1", "up 1"));

    drive.Click(OnScreen(kPlace), MouseButton::Middle);
    drive.PressButton(MouseButton::Right);
    EXPECT_THAT(Heard(), ElementsAre("down 1", "up 1", "down 2"));
}

TEST_F(PluginInput, OnlyTheCurrentToolDrawsAndShowsItsCursor) {
    const RECT drawn = FindColour(kPurple);
    EXPECT_TRUE(PtInRect(&drawn, OnScreen(kPlace)));
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_HELP));

    Map().GetMapCOMObject().SetDefaultTool();
    EXPECT_EQ(Width(FindColour(kPurple)), 0);
    EXPECT_NE(drive.ShownCursor(), LoadCursorW(nullptr, IDC_HELP));
}

TEST_F(PluginInput, AToolThatLeavesWhenAskedForItsCursorDoesNotGetTheKey) {
    tool->beforeCursor = [&] { Map().GetMapCOMObject().RemoveTool(tool.Get()); };
    drive.TapKey(VK_SHIFT);

    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_EQ(Map().GetMapCOMObject().RemoveTool(tool.Get()), E_FAIL);
}

TEST_F(PluginInput, AnActiveGraphicGoesBeforeTheToolUnlessItFails) {
    const auto graphic = MakeObject<ActiveGraphic>();
    Map().GetMapCOMObject().AddGraphic(graphic.Get());
    drive.Click(OnScreen(kPlace));
    ClientToScreen(Map().Handle(), &graphic->pressed);
    EXPECT_EQ(graphic->pressed, OnScreen(kPlace));
    EXPECT_THAT(Heard(), ElementsAre("up 1"));

    graphic->fails = true;
    drive.Click(OnScreen({kPlace.x + 5000, kPlace.y}));
    EXPECT_THAT(Heard(), ElementsAre("down 1", "up 1"));
}

TEST_F(PluginInput, WhatLiesUnderAGraphicIsMeantUnlessThatTakesInput) {
    const auto beneath = View().FindThingAt(kPlace).object;
    ASSERT_TRUE(beneath);
    const auto picture = MakeObject<TestPlugin::PlainGraphic>();
    Map().GetMapCOMObject().AddGraphic(picture.Get());
    EXPECT_EQ(View().FindThingAt(kPlace).object, beneath);

    const auto button = MakeObject<ActiveGraphic>();
    Map().GetMapCOMObject().AddGraphic(button.Get());
    EXPECT_EQ(View().FindThingAt(kPlace).object, beneath);
    button->liesEverywhere = true;
    EXPECT_FALSE(View().FindThingAt(kPlace).object);
}

} // namespace
