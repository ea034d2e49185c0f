#include "api/util/commands/Commands.h"

#include "api/util/CommandIdPool.h"
#include "api/util/commands/AcceleratorTable.h"
#include "api/util/commands/ActionContainer.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Contexts.h"
#include "api/util/values/Geometry.h"
#include "core/text/Utf8.h"
#include "platform/Rect.h"
#include "platform/drawing/WinImage.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/menu/Menu.h"
#include "strings/EngineText.h"

#include <gtest/gtest.h>

using namespace VeskCore;
using namespace VeskUtil;

namespace {

constexpr LONG kCtrlF = MakeAccelerator('F', FCONTROL);

class TestCommand final : public VisibleStateCommandBase {
public:
    TestCommand(const wchar_t* placement, const wchar_t* caption, LONG accelerator, ComPtr<IUnknown> icon = nullptr) {
        Init(placement, L"Vesk.Test", caption, {}, std::move(icon), accelerator);
    }

    ComPtr<IUnknown> Unknown() { return QueryAs<IUnknown>(this); }

    bool available = true;
    bool enabled = true;
    bool checked = false;
    int runs = 0;
    std::function<void()> work;
    std::function<void()> onAsked = [] {};

private:
    void Execute() override {
        if (work)
            work();
        ++runs;
    }

    bool IsAvailable() const override { return onAsked(), available; }
    bool IsEnabled() const override { return enabled; }
    bool IsChecked() const override { return checked; }
};

ComPtr<TestCommand> NewCommand(const wchar_t* placement = L"1:1", const wchar_t* caption = L"x", LONG accelerator = 0) {
    return MakeObject<TestCommand>(placement, caption, accelerator);
}

TEST(Commands, AnswerForAnAcceleratorOnlyWhenTheyHaveOne) {
    const auto plain = NewCommand(L"1:2", L"Найти");
    EXPECT_FALSE(plain.As<ICommandAccelerator>());
    EXPECT_TRUE(plain.As<IControlState>() && plain.As<IControlPlacement>());
    EXPECT_EQ(plain.As<ICommandState>().As<IUnknown>(), ComPtr<IUnknown>(plain.As<ICommandAction>()));
    EXPECT_EQ(Ask(plain.As<IControlAppearance>(), &IControlAppearance::get_Description), L"Найти");

    const auto proxy = MakeProxyCommand([] { throw 1; }, L"", EngineText::kProgramName, 0, nullptr, 0x01000000);
    EXPECT_EQ(GetCommandAccelerator(proxy), 0x01000000);
    EXPECT_EQ(Ask(proxy.As<IControlAppearance>(), &IControlAppearance::get_Caption), L"Velm");
    EXPECT_FALSE(proxy.As<IControlPlacement>());
    EXPECT_EQ(proxy->OnCommand(), E_FAIL);
    EXPECT_THROW(MakeProxyVisibleCommand([] {}, L"1:1", L"tag", 0), std::runtime_error);
}

/// A container whose objects and ids must all be gone when the test ends.
class ActionsTest : public testing::Test {
protected:
    void TearDown() override {
        m_container->Close();
        EXPECT_EQ(GetActionIdPool().CountInUse(), 0u);
        EXPECT_EQ(Platform::ModuleLock::Count(), m_objectsBefore);
    }

    void Send(WORD id) { SendMessageW(m_container->Handle(), WM_COMMAND, id, 0); }

    void PassMessage() {
        MSG message{};
        m_loop->PreTranslateMessage(&message);
    }

    TestDrive m_drive;
    const ULONG m_objectsBefore = Platform::ModuleLock::Count();
    std::unique_ptr<VeskMessageLoopImitation> m_loop = std::make_unique<VeskMessageLoopImitation>();
    std::shared_ptr<ActionContainer> m_container = std::make_shared<ActionContainer>(m_loop.get());
};

TEST_F(ActionsTest, AnObjectKeepsItsIdUntilItsLastUseEnds) {
    const auto command = NewCommand();
    const WORD id = m_container->AddAction(command.As<ICommandState>());
    EXPECT_EQ(m_container->AddAction(command.As<IControlPlacement>()), id);
    EXPECT_EQ(m_container->RemoveAction(NewCommand()->Unknown()), 0);
    EXPECT_EQ(m_container->RemoveAction(command->Unknown()), 1);
    EXPECT_EQ(m_container->GetAction(id), command->Unknown());

    EXPECT_EQ(m_container->RemoveActionById(id), 0);
    EXPECT_EQ(m_container->FindAction(command->Unknown()), 0);
    EXPECT_EQ(m_container->AddAction(NewCommand()->Unknown()), id);
}

TEST_F(ActionsTest, AFailingHookUndoesTheAdding) {
    struct Refusing : ActionContainer {
        using ActionContainer::ActionContainer;
        void OnActionAdded(const ComPtr<IUnknown>&, WORD) override { throw std::runtime_error("no"); }
    } container(nullptr);
    EXPECT_THROW(container.AddAction(NewCommand()->Unknown()), std::runtime_error);
    EXPECT_EQ(GetActionIdPool().CountInUse(), 0u);
}

TEST_F(ActionsTest, OnlyAnAvailableAndEnabledCommandRuns) {
    const auto command = NewCommand();
    const WORD id = m_container->AddAction(command->Unknown());
    for (const bool available : {false, true})
        for (const bool enabled : {false, true}) {
            command->available = available;
            command->enabled = enabled;
            Send(id);
            EXPECT_EQ(command->runs, available && enabled);
        }

    command->work = [] { throw std::runtime_error("dropped"); };
    EXPECT_NO_THROW(Send(id));
}

TEST_F(ActionsTest, ACommandThatEndsTheViewWhenAskedDoesNotRun) {
    const auto command = NewCommand();
    const WORD id = m_container->AddAction(command->Unknown());
    command->onAsked = [&] { m_container->Close(); };
    m_container->OnCommand(0, id, nullptr);
    EXPECT_EQ(command->runs, 0);
}

TEST_F(ActionsTest, ACommandThatRemovesItselfLivesUntilItReturns) {
    struct Foreign : Object<ICommandAction> {
        explicit Foreign(ActionContainer& container) : container(container) {}

        HRESULT OnCommand() override {
            const ULONG objects = Platform::ModuleLock::Count();
            container.RemoveAction(this);
            EXPECT_EQ(Platform::ModuleLock::Count(), objects);
            return S_OK;
        }

        ActionContainer& container;
    };
    const WORD id = m_container->AddAction(MakeCommand<Foreign>(*m_container));
    Send(id);
    EXPECT_EQ(Platform::ModuleLock::Count(), m_objectsBefore);
}

TEST_F(ActionsTest, TheContextGoesAtTheFirstMessageAfterAnIdleTurnUnlessKept) {
    m_loop->OnIdle();
    const auto context = m_container->GetContext(true);
    PassMessage();
    {
        const ContextHolder::Keeper keeper(*m_container);
        m_loop->OnIdle();
        PassMessage();
        m_loop->OnIdle();
    }
    PassMessage();
    m_loop->OnIdle();
    EXPECT_EQ(m_container->GetContext(false), context);

    PassMessage();
    EXPECT_FALSE(m_container->GetContext(false));
}

TEST_F(ActionsTest, AShortcutRunsItsCommandOnce) {
    // Stands for the frame, whose loop filters each message before a window gets it.
    const CallbackWindow frame(
        [&](HWND window, UINT code, WPARAM wParam, LPARAM lParam) {
            MSG message{window, code, wParam, lParam};
            return m_loop->PreTranslateMessage(&message) ? 0 : DefWindowProcW(window, code, wParam, lParam);
        },
        {.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 100, 100}});
    SetForegroundWindow(frame.Handle());
    const auto command = NewCommand(L"1:1", L"x", kCtrlF);
    const auto runsOf = [&](std::vector<int> modifiers) {
        std::ranges::for_each(modifiers, [&](int key) { m_drive.PressKey(key); });
        m_drive.TapKey('F');
        std::ranges::for_each(modifiers, [&](int key) { m_drive.ReleaseKey(key); });
        return std::exchange(command->runs, 0);
    };

    const auto table = CreateAcceleratorTable(m_container);
    EXPECT_EQ(table->AddControl(NewCommand()->Unknown().Get()), E_INVALIDARG);
    Tell(table, &IControlSet::AddControl, command->Unknown());
    Tell(table, &IControlSet::AddControl, command->Unknown());
    EXPECT_EQ(runsOf({VK_CONTROL}), 1);
    EXPECT_EQ(runsOf({}) + runsOf({VK_CONTROL, VK_SHIFT}), 0);

    Tell(table, &IControlSet::RemoveControl, command->Unknown());
    EXPECT_EQ(runsOf({VK_CONTROL}), 1);
    Tell(table, &IControlSet::RemoveControl, command->Unknown());
    EXPECT_EQ(runsOf({VK_CONTROL}), 0);
    EXPECT_EQ(table->RemoveControl(command->Unknown().Get()), E_INVALIDARG);
    EXPECT_EQ(GetActionIdPool().CountInUse(), 0u);
}

TEST_F(ActionsTest, APluginMayHoldMenusAndShortcutsBeyondTheView) {
    const auto command = NewCommand(L"1:1", L"x", kCtrlF)->Unknown();
    const ComPtr<IControlSet> sets[] = {CreateAcceleratorTable(m_container), VeskCOMPopupMenu::Create(*m_container)};
    for (const auto& set : sets)
        Tell(set, &IControlSet::AddControl, command);

    m_container->Close();
    m_loop.reset();
    EXPECT_EQ(GetActionIdPool().CountInUse(), 0u);
    for (const auto& set : sets)
        EXPECT_EQ(set->AddControl(command.Get()), E_FAIL);
}

/// "a|-|(grey)|*checked|key=Ctrl+F|sub[b]"
std::string Describe(HMENU menu) {
    std::string text;
    for (const Platform::MenuItem& item : Platform::MenuItems(menu)) {
        const std::string label = WideToUtf8(item.shortcut.empty() ? item.label : item.label + L'=' + item.shortcut);
        text += text.empty() ? "" : "|";
        if (item.SubMenu())
            text += label + '[' + Describe(item.SubMenu()) + ']';
        else if (item.flags & MF_SEPARATOR)
            text += '-';
        else
            text += (item.flags & MF_CHECKED ? "*" : "") + (item.flags & MF_GRAYED ? '(' + label + ')' : label);
    }
    return text;
}

std::string Describe(const ComPtr<IPopupMenu>& menu) {
    const UniqueMenu built = menu.As<::Private::IPopupMenuInternal>()->BuildMenu();
    return built ? Describe(built.get()) : "no menu";
}

ComPtr<TestCommand> AddTo(const ComPtr<IControlSet>& menu, const wchar_t* placement, const wchar_t* caption,
                          LONG accelerator = 0) {
    const auto command = NewCommand(placement, caption, accelerator);
    Tell(menu, &IControlSet::AddControl, command->Unknown());
    return command;
}

TEST_F(ActionsTest, AMenuIsSortedAndSeparatedByGroups) {
    const auto menu = VeskCOMPopupMenu::Create(*m_container);
    AddTo(menu, L"2000B:1", L"key", kCtrlF);
    AddTo(menu, L"1000A:2", L"checked")->checked = true;
    const auto grey = AddTo(menu, L"1000A:2", L"grey");
    grey->enabled = false;
    grey->checked = true;
    const auto twice = AddTo(menu, L"1000A:1", L"a");
    Tell(menu, &IControlSet::AddControl, twice->Unknown());
    AddTo(menu, L"1500Hidden:1", L"hidden")->available = false;
    AddTo(Ask(menu, &IMenu::AddSubMenu, L"3000C:1", L"sub"), L"1:1", L"b");
    AddTo(Ask(menu, &IMenu::AddSubMenu, L"4000D:1", L"empty"), L"1:1", L"hidden")->available = false;
    EXPECT_EQ(Describe(menu), "a|a|*checked|(grey)|-|key=Ctrl+F|-|sub[b]");

    Tell(menu, &IControlSet::RemoveControl, twice->Unknown());
    Tell(menu, &IControlSet::RemoveControl, grey->Unknown());
    EXPECT_EQ(Describe(menu), "a|*checked|-|key=Ctrl+F|-|sub[b]");
    EXPECT_EQ(menu->RemoveControl(grey->Unknown().Get()), E_INVALIDARG);
    EXPECT_EQ(menu->AddControl(MakeProxyCommand([] {}, L"", L"has no place").Get()), E_INVALIDARG);
}

TEST_F(ActionsTest, AnEntryThatFailsCostsOnlyItself) {
    struct Failing : Object<ICommandAction, IControlAppearance, IControlPlacement, ICommandState> {
        explicit Failing(int question) : fails(question) {}

        HRESULT Answer(int question, const std::function<HRESULT()>& give) const {
            if (question == fails)
                throw 1;
            return question == -fails ? E_FAIL : give();
        }

        HRESULT OnCommand() override { return S_OK; }
        HRESULT get_Tag(BSTR* tag) override {
            return ApiResult(tag, [] { return L"tag"; });
        }
        HRESULT get_Caption(BSTR* caption) override {
            return Answer(1, [&] { return ApiResult(caption, [] { return L"failing"; }); });
        }
        HRESULT get_Description(BSTR* description) override { return get_Tag(description); }
        HRESULT get_Icon(IUnknown**) override { return S_FALSE; }
        HRESULT get_PlacementCode(BSTR* code) override {
            return Answer(2, [&] { return ApiResult(code, [&] { return fails == 5 ? L"<faulty" : L"1:1"; }); });
        }
        HRESULT get_Available(VARIANT_BOOL* available) override {
            return ApiResult(available, [] { return true; });
        }
        HRESULT get_Enabled(VARIANT_BOOL* enabled) override {
            return Answer(3, [&] { return get_Available(enabled); });
        }
        HRESULT get_Checked(VARIANT_BOOL* checked) override {
            return Answer(4, [&] { return get_Available(checked); });
        }

        int fails;
    };
    const auto menu = VeskCOMPopupMenu::Create(*m_container);
    AddTo(menu, L"1:0", L"first");
    for (const int question : {1, -1, 2, -2, 3, -3, 4, -4, 5})
        Tell(menu, &IControlSet::AddControl, MakeObject<Failing>(question).As<IUnknown>());
    AddTo(menu, L"1:2", L"last");
    EXPECT_EQ(Describe(menu), "first|last");
}

TEST_F(ActionsTest, AMenuShowsTheIconsOfItsCommandsInOneSize) {
    const auto menu = VeskCOMPopupMenu::Create(*m_container);
    const auto large = CreateRasterFromImage(std::make_shared<fipWinImage>(32, 32, 24));
    Tell(menu, &IControlSet::AddControl, MakeObject<TestCommand>(L"1:1", L"with", 0, large)->Unknown());
    AddTo(menu, L"1:2", L"without");

    const UniqueMenu built = menu.As<::Private::IPopupMenuInternal>()->BuildMenu();
    const auto items = Platform::MenuItems(built.get());
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(Platform::IconSize(items[0].icon).cx, 16);
    EXPECT_FALSE(items[1].icon);
}

TEST_F(ActionsTest, AMenuWithoutAGroupShowsNothing) {
    const auto menu = VeskCOMPopupMenu::Create(*m_container);
    AddTo(menu, L"1:1", L"hidden")->available = false;
    AddTo(menu, L"plain", L"a");
    EXPECT_EQ(menu->Show(MakeDevPoint(0, 0).Get(), nullptr, nullptr), S_FALSE);
    EXPECT_EQ(menu->Show(nullptr, nullptr, nullptr), E_INVALIDARG);
}

TEST_F(ActionsTest, TheChosenCommandRunsInTheMenusContextAfterTheMenuWasLetGo) {
    WindowThread thread;
    std::shared_ptr<ActionContainer> container;
    const auto context = CreateContextBase();
    const RECT button{100, 100, 200, 124};
    ComPtr<TestCommand> grey, chosen;
    thread.Start([&] {
        container = std::make_shared<ActionContainer>(nullptr);
        const auto menu = VeskCOMPopupMenu::Create(*container);
        grey = AddTo(menu, L"1:1", L"Недоступно");
        grey->enabled = false;
        chosen = AddTo(menu, L"2:1", L"Найти", kCtrlF);
        chosen->work = [&] { EXPECT_EQ(container->GetContext(false), context); };
        EXPECT_EQ(menu->Show(MakeDevPoint(110, 110).Get(), context.Get(), MakeDevRect(button).Get()), S_OK);

        // Another menu follows before the message loop has its turn.
        const auto next = VeskCOMPopupMenu::Create(*container);
        AddTo(next, L"1:1", L"Следующее");
        EXPECT_EQ(next->Show(MakeDevPoint(110, 110).Get(), nullptr, nullptr), S_OK);
    });

    RECT shown{}, covered{};
    ASSERT_TRUE(GetWindowRect(FindWindowW(WC_MENU, nullptr), &shown));
    EXPECT_FALSE(IntersectRect(&covered, &shown, &button));
    m_drive.Click({shown.left + 40, shown.top + 12});
    m_drive.Click({shown.left + 40, shown.bottom - 12});
    EXPECT_EQ(grey->runs, 0);
    EXPECT_EQ(chosen->runs, 1);
    m_drive.TapKey(VK_ESCAPE);
    thread.Run([&] { container->Close(); });
}

} // namespace
