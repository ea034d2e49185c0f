#include "api/host/factory/VeskObjectFactory.h"

#include "api/controls/IWindowedControl.h"
#include "api/idl/Database.h"
#include "api/idl/HtmlView.h"
#include "api/idl/Menus.h"
#include "api/util/CommandIdPool.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Geometry.h"
#include "app/shell/VeskApp.h"
#include "app/view/OpenFrames.h"
#include "app/view/actions/VeskActionContainer.h"
#include "platform/objects/SafeArray.h"
#include "platform/windows/Input.h"
#include "stat/files/testing/StatisticsFolder.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/testing/FrameFixture.h"

using namespace VeskCore;

namespace {

struct VeskObjectFactoryTest : FrameFixture {
    VeskObjectFactoryTest() { OpenFrames::Instance().RegisterFrame(Frame()); }

    const ComPtr<IVeskObjectFactory> factory =
        VeskObjectFactory::ForBaseView(*context, std::make_shared<COMClientInternal>());
};

Variant ArrayOf(VARTYPE type, std::span<const BYTE> bytes) {
    Variant array;
    array.vt = VT_ARRAY | type;
    array.parray = SafeArrayCreateVector(type, 1, bytes.size());
    void* data = nullptr;
    SafeArrayAccessData(array.parray, &data);
    std::ranges::copy(bytes, static_cast<BYTE*>(data));
    return array;
}

std::vector<BYTE> FileOf(const ComPtr<IRaster>& raster) {
    const auto picture = VeskUtil::ReadRaster(raster);
    return {picture->GetData(), picture->GetData() + picture->GetDataSize()};
}

TEST_F(VeskObjectFactoryTest, MakesPicturesFromArraysOfBytesOnly) {
    constexpr int kMarker = 947;
    const std::vector<BYTE> png = FileOf(GetDefaultRasterLoader().CreateRaster(kMarker));
    const auto raster = Ask(factory, &IVeskObjectFactory::CreateRasterFromMemory, ArrayOf(VT_UI1, png).parray);
    EXPECT_NE(FileOf(Ask(factory, &IVeskObjectFactory::MakeHighlightedRaster, raster, RGB(255, 0, 0))), png);
    EXPECT_EQ(FileOf(raster), png);

    ComPtr<IRaster> refused;
    const Variant garbage = ArrayOf(VT_UI1, std::vector<BYTE>(100, 'x'));
    EXPECT_EQ(factory->CreateRasterFromMemory(ArrayOf(VT_I2, png).parray, refused.Receive()), E_INVALIDARG);
    EXPECT_EQ(factory->CreateRasterFromMemory(nullptr, refused.Receive()), E_INVALIDARG);
    EXPECT_EQ(factory->CreateRasterFromMemory(garbage.parray, refused.Receive()), E_FAIL);
    EXPECT_FALSE(
        Ask(factory.As<IVeskObjectFactory2>(), &IVeskObjectFactory2::CreateRasterBagFromMemory, garbage.parray));
}

TEST_F(VeskObjectFactoryTest, AShortcutReachesItsCommandThroughTheFrameOnce) {
    constexpr int kKey = VK_F1 + 6;
    int runs = 0;
    const auto command = VeskUtil::MakeProxyCommand([&] { ++runs; }, L"Vesk.Test", L"Проба", {}, nullptr,
                                                    VeskUtil::MakeAccelerator(kKey));
    Tell(&context->GetAcceleratorTable(), &IControlSet::AddControl, command);

    PostMessageW(Frame().Handle(), WM_KEYDOWN, kKey, 0);
    PostMessageW(Frame().Handle(), WM_KEYUP, kKey, 0);
    VeskApp::Instance().RunUntilIdle();
    EXPECT_EQ(runs, 1);
}

TEST_F(VeskObjectFactoryTest, AnHtmlViewShowsTipsThroughTheFrameAndOutlivesIt) {
    const auto view = Ask(factory.As<IVeskObjectFactory2>(), &IVeskObjectFactory2::CreateVeskHTMLViewControl);
    Tell(view, &IVeskHTMLViewControl::put_Content, L"<div tooltip_caption=Tip style='height:50px'></div>");
    WindowObject parent;
    parent.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 400, 500, 500}});
    HWND window = nullptr;
    const auto makeWindow = [&] {
        return view.As<IWindowedControl>()->CreateControlWindow(parent.Handle(), {0, 0, 100, 100}, &window);
    };
    ASSERT_EQ(makeWindow(), S_OK);

    for (const auto& [y, shown] : {std::pair{420, true}, {490, false}, {430, true}}) {
        drive.MoveMouse({450, y});
        drive.Advance(600);
        EXPECT_EQ(context->GetCommandBars().GetToolTipContext().IsTipShown(), shown) << y;
    }

    context.reset();
    drive.MoveMouse({440, 430});
    EXPECT_EQ(makeWindow(), S_OK);
}

TEST_F(VeskObjectFactoryTest, APlugInsCountsAreWrittenWhenTheViewClosesThoughItHoldsThem) {
    using namespace VeskHStat;
    Testing::ClearStatistics();
    const auto statistics = factory.As<IVeskStatObjectFactory>();
    const Bstr schema(L"<data_structure><record_content><field type='uint' tag='n' agg='sum'>A & B</field>"
                      L"</record_content></data_structure>");
    const auto collector = Ask(statistics, &IVeskStatObjectFactory::CreateStatCollector, L"Plug.in", schema.Get());
    const auto table = Ask(collector, &IStatCollector::GetTable, Ask(collector, &IStatCollector::NewTableKey));
    const auto record = Ask(table, &IStatTable::NewRecord);
    Tell(record, &IFieldSet::SetValue, L"n", 2);
    Tell(table, &IStatTable::AddRecord, record);
    Tell(table, &IStatTable::Flush);
    Tell(table, &IStatTable::AddRecord, record);

    context.reset();
    EXPECT_THAT(Testing::ReadStatistics(), testing::Contains("Plug.in n=4"));
    ComPtr<IStatCollector> refused;
    EXPECT_EQ(statistics->CreateStatCollector(Bstr(L"Late").Get(), schema.Get(), refused.Receive()), E_FAIL);
}

TEST_F(VeskObjectFactoryTest, OutlivesItsViewWithoutHoldingCommandIds) {
    const auto deprecated = factory.As<IVeskObjectFactoryDeprecated>();
    EXPECT_TRUE(Ask(deprecated, &IVeskObjectFactoryDeprecated::CreateQuery, L"map_building"));
    const auto menu = Ask(factory, &IVeskObjectFactory::CreatePopupMenu);
    Tell(menu, &IControlSet::AddControl, VeskUtil::MakeProxyVisibleCommand([] {}, L"1:1", L"Vesk.Test", L"Проба"));

    context.reset();
    EXPECT_EQ(GetActionIdPool().CountInUse(), 0u);
    EXPECT_EQ(menu->Show(VeskUtil::MakeDevPoint(0, 0).Get(), nullptr, nullptr), E_FAIL);
    EXPECT_EQ(factory->CreatePopupMenu(ComPtr<IPopupMenu>().Receive()), E_FAIL);
    EXPECT_EQ(deprecated->CreateQuery(Bstr(L"map_building").Get(), ComPtr<IQuery>().Receive()), E_FAIL);
    EXPECT_EQ(Ask(Ask(factory, &IVeskObjectFactory::CreateMapRect, 1, 2, 4, 8), &IMapRect::get_Height), 6);
}

} // namespace
