#include "api/idl/BaseView.h"
#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/api/base64_ansi.h"

#include <gtest/gtest.h>

using namespace LumoLan;
using namespace VeskCore;

namespace {

TEST(Implementors, LastUntilThePluginAndTheProgramHaveBothLetGo) {
    std::wstring destroyed;
    const auto make = [&] {
        const auto command = Create<TJQCommand>();
        command->Caption = L"x";
        command->OnDestroy = [&](TJQImplementor& sender) {
            destroyed += dynamic_cast<TJQCommand&>(sender).Caption;
            const ComPtr<IUnknown> passing(sender.Unk());
            throw std::runtime_error("ignored");
        };
        return command;
    };
    auto command = make();
    auto held = command.As<ICommandAction>();
    command = nullptr;
    EXPECT_EQ(destroyed, L"");
    held = nullptr;
    EXPECT_EQ(destroyed, L"x");

    command = make();
    held = command.As<ICommandAction>();
    ReleaseImplementor(command);
    EXPECT_FALSE(command);
    held = nullptr;
    EXPECT_EQ(destroyed, L"x");
}

TEST(Implementors, HeldByTheProgramDoNothingOnceReleased) {
    int clicks = 0;
    auto command = Create<TJQCommand>();
    command->OnClick = [&](TJQCommand& sender) {
        if (++clicks == 2)
            sender.ClearEvents();
        if (clicks == 1)
            throw std::runtime_error("stays here");
        ++clicks;
    };
    command->Icon = command->PopupControl = Create<TJQCommand>()->Unk();
    const auto action = command.As<ICommandAction>();
    const auto appearance = command.As<IControlAppearance>();
    EXPECT_EQ(action->OnCommand(), E_FAIL);
    EXPECT_EQ(action->OnCommand(), S_OK);
    EXPECT_EQ(clicks, 3);
    ReleaseImplementor(command);
    EXPECT_EQ(action->OnCommand(), S_OK);
    EXPECT_EQ(clicks, 3);
    EXPECT_FALSE(Ask(appearance, &IControlAppearance::get_Icon));
    EXPECT_FALSE(action.As<ICommandPopup>());
}

struct IOwn : IUnknown {
    static constexpr IID kIid{1, 2, 3, {4}};
};

TEST(Implementors, OfferSomeInterfacesOnlyAtTimes) {
    const auto command = Create<TJQCommand>();
    EXPECT_FALSE(command.As<ICommandPopup>());
    command->PopupControl = Create<TJQControl>()->Unk();
    EXPECT_TRUE(command.As<ICommandPopup>());

    const auto cell = Create<TJQDirectoryHTMLCellController>();
    EXPECT_TRUE(cell.As<IDirectoryExpandableViewCellController>() && cell.As<IDirectoryPrintableViewCellController>());
    cell->Expandable = false;
    EXPECT_FALSE(cell.As<IDirectoryExpandableViewCellController>());
    EXPECT_TRUE(cell.As<IDirectoryPrintableViewCellController>());
    cell->Printable = false;
    EXPECT_FALSE(cell.As<IDirectoryPrintableViewCellController>());
    EXPECT_TRUE(cell.As<IDirectoryHTMLViewCellController>() && cell.As<IDirectoryViewCellController>());

    class Plugin : public TJQPlugin {
    public:
        ComPtr<IUnknown> m_own = Create<TJQControl>()->Unk();

    private:
        IUnknown* FindInterface(const IID& iid) override { return iid == IOwn::kIid ? m_own.Get() : nullptr; }
    };
    const auto plugin = Create<Plugin>();
    EXPECT_FALSE(plugin.As<IVeskPluginOptions>());
    plugin->UseOptions = true;
    EXPECT_TRUE(plugin.As<IVeskPluginOptions>());
    EXPECT_EQ(plugin.As<IOwn>().Get(), plugin->m_own.Get());
}

TEST(Controls, AnswerAsTheProgramExpects) {
    const auto block = Create<TJQMapInfoLayerBlock>();
    Bstr caption;
    EXPECT_EQ(block->get_Caption(caption.Receive()), S_OK);
    EXPECT_EQ(caption.View(), std::wstring(1, L'\0'));

    const auto properties = block.As<IPropertySet>();
    Tell(properties, &IPropertySet::put_Property, L"VESK.buttonstyle", L"1");
    EXPECT_EQ(Ask(properties, &IPropertySet::get_Property, L"Vesk.ButtonStyle").lVal, 1);
    Tell(properties, &IPropertySet::put_Property, L"hideLegendItem", 1);
    EXPECT_EQ(Ask(properties, &IPropertySet::get_Property, L"hideLegendItem").boolVal, VARIANT_TRUE);
    Variant value(5);
    EXPECT_EQ(properties->get_Property(Bstr(L"HideLegendItem").Get(), value.Receive()), S_FALSE);
    EXPECT_EQ(value.vt, VT_NULL);
}

class Cell final : public Object<IDirectoryViewCell, IDirectoryHTMLViewCell> {
public:
    HRESULT get_View(IDirectoryView**) override { return E_FAIL; }
    HRESULT Update() override { return ++updates, S_OK; }

    int updates = 0;
};

TEST(CellControllers, SurviveALossOfTheirCellWhileTheyExpand) {
    const auto cell = MakeObject<Cell>();
    std::wstring events;
    auto controller = Create<TJQDirectoryHTMLCellController>();
    controller->OnAttach = [&](auto&, IDirectoryViewCell*) { events += L'a'; };
    controller->OnDetach = [&](auto& sender) { events += sender.Cell ? L'd' : L'?'; };
    controller->OnDestroy = [&](auto&) { events += L'.'; };
    auto calls = controller.As<IDirectoryViewCellController>();
    auto* const expandable = controller.As<IDirectoryExpandableViewCellController>().Get();
    calls->OnAttach(cell.Get());
    calls->OnAttach(cell.Get());
    expandable->Expand();
    EXPECT_EQ(cell->updates, 1);

    controller->OnCollapse = [](auto&, bool& repaint) { repaint = false; };
    expandable->Collapse();
    EXPECT_EQ(cell->updates, 1);
    EXPECT_FALSE(controller->Expanded());

    controller->OnExpand = [&](auto& sender, bool&) {
        calls->OnDetach();
        calls = nullptr;
        EXPECT_FALSE(sender.Cell);
    };
    controller = nullptr;
    EXPECT_EQ(expandable->Expand(), S_OK);
    EXPECT_EQ(events, L"ad.");
    EXPECT_EQ(cell->updates, 1);
}

TEST(CellControllers, GiveAnEmptyTextAsOneZero) {
    const auto controller = Create<TJQDirectoryHTMLCellController>();
    Bstr text;
    EXPECT_EQ(controller->MakePrintContent(text.Receive()), S_FALSE);
    EXPECT_EQ(text.View(), std::wstring(1, L'\0'));
    EXPECT_EQ(controller->MakeContent(text.Receive()), S_FALSE);
    controller->OnGetContent = [](auto&, std::wstring& html) { html = L"<b>"; };
    EXPECT_EQ(Ask(controller.As<IDirectoryHTMLViewCellController>(), &IDirectoryHTMLViewCellController::MakeContent),
              L"<b>");
}

TEST(MapVisibility, DependsOnDeviceAndScale) {
    const TMapVisibility limited{.MinScale = 1000, .MaxScale = 5000};
    for (const auto& [scale, isVisible] : {std::pair(999, false), {1000, true}, {5000, true}, {5001, false}, {0, true}})
        EXPECT_EQ(limited.Check(DeviceTypeWindow, scale), isVisible) << scale;
    EXPECT_TRUE(TMapVisibility{.MinScale = 1000}.Check(DeviceTypePrinter, 1'000'000));
    EXPECT_FALSE(TMapVisibility{}.Check(DeviceTypeOverview, 0));
    EXPECT_FALSE(TMapVisibility{.Visible = false}.Check(DeviceTypeWindow, 0));
}

TEST(Rectangles, StayAsTheyAreSet) {
    const auto rect = MapRectToIntf({5, 1, 2, 4});
    EXPECT_EQ(Ask(rect, &IMapRect::get_Width), -3);
    const auto corner = Ask(rect, &IMapRect::get_Min);
    rect->put_MinX(9);
    EXPECT_EQ(MapPointFromIntf(corner.Get()), (TMapPointRec{5, 1}));
    EXPECT_EQ(MapRectFromIntf(rect.Get()), (TMapRectRec{9, 1, 2, 4}));
    EXPECT_EQ(DevSizeFromIntf(DevPointToIntf({3, 4}).As<IDevSize>().Get()), (TDevPointRec{3, 4}));

    EXPECT_EQ(MapRectOfPoints({}), TMapRectRec());
    const TMapPointRec points[] = {{3, -1}, {-2, 5}, {0, 0}};
    EXPECT_EQ(MapRectOfPoints(points), (TMapRectRec{-2, -1, 3, 5}));
    EXPECT_FALSE(MapRectIntersects({0, 0, 1, 1}, {1, 0, 2, 1}));
}

TEST(Base64, NothingIsFourCharacters) {
    EXPECT_EQ(StrToBase64(""), "A===");
    for (const char* bytes : {"", "a", "ab", "abc", "abcd"})
        EXPECT_EQ(Base64ToStr(StrToBase64(bytes)), bytes);
    for (const char* text : {"", "QUI", "QUJDR"})
        EXPECT_THROW(Base64ToStr(text), std::runtime_error) << text;
}

class Frame final : public Object<ConnectionPointContainer> {
public:
    CProxy_IBaseViewFrameEvents events{*this};
};

class Listener final : public TJQClassWrapper {
public:
    explicit Listener(IUnknown* source) : TJQClassWrapper(source, &_IBaseViewFrameEvents::kIid) {}
    ComPtr<IUnknown> GetUnk() const override { return {}; }
    void ClearEvents() override {}
    HRESULT DispatchEvent(LONG member, std::span<const VARIANT> arguments) override {
        received.push_back(member * 10 + Platform::EventArgument(arguments, 0, VT_I4).lVal);
        return S_OK;
    }

    std::vector<LONG> received;
};

TEST(ClassWrappers, ReceiveEventsWhileTheyExist) {
    const auto frame = MakeObject<Frame>();
    {
        Listener listener(frame.As<IUnknown>().Get());
        frame->events.Fire_OnActivate();
        frame->events.Fire_OnAfterViewModeChange(BaseFrameViewModePrintPreview);
        EXPECT_EQ(listener.received, std::vector<LONG>{42});
    }
    frame->events.Fire_OnAfterViewModeChange(BaseFrameViewModeStandard);
    EXPECT_THROW(Listener(Create<TJQControl>()->Unk()), std::runtime_error);
}

TEST(Plugin, AnswersFalseWhenItsStartFails) {
    const auto plugin = Create<TJQPlugin>();
    EXPECT_EQ(plugin->Initialize(nullptr, nullptr), S_OK);
    plugin->OnInitialize = [](auto&, IBaseViewThread*) { throw 1; };
    EXPECT_EQ(plugin->Initialize(nullptr, nullptr), S_FALSE);
    plugin->OnTerminate = [](auto&) { throw 1; };
    EXPECT_EQ(plugin.As<IVeskPlugin>()->Terminate(), E_FAIL);

    plugin->Tag = L"T";
    plugin->PluginTag = L"P";
    EXPECT_EQ(Ask(plugin.As<IVeskPluginInfo>(), &IVeskPluginInfo::get_XMLInfo),
              L"<vesk_plugin_info><tag>T</tag><requirements><requirement_api>API-1.1</requirement_api>"
              L"<requirement_plugin>P</requirement_plugin></requirements></vesk_plugin_info>");
}

TEST(Names, AreTakenFromPathsAndTransliterated) {
    EXPECT_EQ(Transliterate(L"Щёлково-2 Объект Ъ Ямы"), L"Shchelkovo-2 Obekt  Yamy");
    EXPECT_EQ(ExtractName(L"/a.b\\Town.x.dat", true), L"Town.x.dat");
    EXPECT_EQ(ExtractName(L"/a.b/Town.x.dat", false), L"Town.x");
    EXPECT_EQ(ExtractName(L"/a.b/Town", false), L"Town");
}

} // namespace
