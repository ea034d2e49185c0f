#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Contexts.h"
#include "api/idl/Database.h"
#include "api/idl/Factory.h"
#include "api/idl/Library.h"
#include "api/idl/Menus.h"
#include "platform/objects/BusServer.h"
#include "platform/objects/GlobalInterfaceTable.h"
#include "platform/objects/Object.h"
#include "platform/objects/Registrar.h"
#include "platform/objects/SafeArray.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/windows/Messages.h"
#include "testing/SessionBus.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

using namespace VeskCore;
using testing::ElementsAre;

constexpr CLSID kShelfClass{0x5E1F, 0, 0, {}};
constexpr const char* kShelfName = "Test.Shelf";
constexpr DWORD kPatience = 300'000;

/// Keeps one value, runs the commands that it is given, and tells of it as a change of the view mode.
class Shelf : public Object<IContextBase, IControlSet, IVeskObjectFactoryDeprecated, ConnectionPointContainer> {
public:
    ~Shelf() override { EXPECT_EQ(GetCurrentThreadId(), m_thread); }

    HRESULT get_CustomInfo(BSTR, VARIANT* value) override {
        EXPECT_EQ(GetCurrentThreadId(), m_thread);
        VariantCopy(value, &m_value);
        return m_value.vt == VT_EMPTY ? S_FALSE : S_OK;
    }

    HRESULT put_CustomInfo(BSTR, VARIANT value) override { return VariantCopy(&m_value, &value); }

    HRESULT AddControl(IUnknown* control) override {
        const auto command = ComPtr<IUnknown>(control).As<ICommandAction>();
        m_events.Fire_OnAfterViewModeChange(BaseFrameViewModePrintPreview);
        return command ? command->OnCommand() : E_INVALIDARG;
    }

    HRESULT RemoveControl(IUnknown* control) override { return dynamic_cast<Shelf*>(control) == this ? S_OK : S_FALSE; }

    HRESULT CreateRasterFromHandle(HBITMAP bitmap, IRaster**) override { return bitmap ? S_FALSE : E_INVALIDARG; }
    HRESULT CreateRasterFromIcon(HICON, IRaster**) override { throw std::runtime_error("no icons"); }
    HRESULT CreateRasterFromImageList(HIMAGELIST, LONG, IRaster**) override { return E_FAIL; }
    HRESULT CreateQuery(BSTR, IQuery**) override {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        return E_FAIL;
    }

private:
    const DWORD m_thread = GetCurrentThreadId();
    Variant m_value;
    CProxy_IBaseViewFrameEvents m_events{*this};
};

struct ShelfFactory : Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown*, const IID& iid, void** result) override {
        return MakeObject<Shelf>()->QueryInterface(iid, result);
    }
};

struct ModeSink : Object<BaseViewFrameEventsSink> {
    void OnAfterViewModeChange(BaseFrameViewMode mode) override { modes.push_back(mode); }
    std::vector<BaseFrameViewMode> modes;
};

/// Reads the shelf while that waits for it.
struct ReadingCommand : Object<ICommandAction> {
    explicit ReadingCommand(ComPtr<IContextBase> shelf) : shelf(std::move(shelf)) {}
    HRESULT OnCommand() override { return shelf->get_CustomInfo(nullptr, read.Receive()); }

    ComPtr<IContextBase> shelf;
    Variant read;
};

enum class Road { Thread, Bus };

/// The shelf's class is served by another thread, which is reached directly or through the bus.
class RemoteObjects : public testing::TestWithParam<Road> {
protected:
    void SetUp() override {
        Platform::AddTypeLibrary(GetTypeLibrary());
        if (GetParam() == Road::Bus) {
            m_bus.emplace();
            ATL::CRegObject().StringRegister(L"HKCR { CLSID { {00005E1F-0000-0000-0000-000000000000} { "
                                             L"VersionIndependentProgID = s Test.Shelf } } }");
        }

        const HANDLE ready = CreateEventW(nullptr, FALSE, FALSE, nullptr);
        m_server = CreateThread([&] { Serve(ready); }, &m_serverId);
        WaitForSingleObject(ready, INFINITE);
        CloseHandle(ready);
        ASSERT_EQ(CoCreateInstance(kShelfClass, nullptr, CLSCTX_LOCAL_SERVER, IContextBase::kIid,
                                   reinterpret_cast<void**>(shelf.Receive())),
                  S_OK);
    }

    void TearDown() override {
        shelf = nullptr;
        StopServer();
        DrainMessages();
        EXPECT_EQ(Platform::ModuleLock::Count(), m_objectsBefore);
    }

    void StopServer() {
        if (!m_server)
            return;
        PostThreadMessageW(m_serverId, WM_QUIT, 0, 0);
        WaitForSingleObject(m_server, INFINITE);
        CloseHandle(std::exchange(m_server, nullptr));
    }

    Variant Echo(const Variant& value) {
        Variant answer;
        EXPECT_EQ(shelf->put_CustomInfo(nullptr, value), S_OK);
        EXPECT_EQ(shelf->get_CustomInfo(nullptr, answer.Receive()), value.vt == VT_EMPTY ? S_FALSE : S_OK);
        EXPECT_EQ(answer.vt, value.vt);
        return answer;
    }

    ComPtr<IContextBase> shelf;
    std::vector<std::wstring> handedOver;

private:
    static void DrainMessages() {
        for (MSG message{}; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&message);
    }

    void Serve(HANDLE ready) {
        const auto factory = MakeObject<ShelfFactory>();
        const auto take = [this](const std::vector<std::wstring>& words) { return !(handedOver = words).empty(); };
        DWORD cookie = 0;
        std::optional<Platform::BusServer> server;
        if (GetParam() == Road::Bus)
            server.emplace(kShelfName, Platform::BusServer::Service{factory, take});
        else
            CoRegisterClassObject(kShelfClass, factory.Get(), &cookie);

        SetEvent(ready);
        RunMessageLoop();
        CoRevokeClassObject(cookie);
        DrainMessages();
    }

    const ULONG m_objectsBefore = Platform::ModuleLock::Count();
    std::optional<Testing::SessionBus> m_bus;
    HANDLE m_server = nullptr;
    DWORD m_serverId = 0;
};

Variant ArrayOf(VARTYPE type, std::vector<SAFEARRAYBOUND> bounds, const std::vector<Variant>& elements) {
    Variant array;
    array.vt = VT_ARRAY | type;
    array.parray = SafeArrayCreate(type, static_cast<UINT>(bounds.size()), bounds.data());
    for (std::size_t index = 0; index < elements.size(); ++index)
        Platform::PutElement(*array.parray, index, elements[index]);
    return array;
}

TEST_P(RemoteObjects, ValuesArriveAsTheyWereSent) {
    const VARIANT date{.vt = VT_DATE, .date = 40876.5};
    for (const Variant& value : {Variant(), Variant(SHORT{-7}), Variant(-70000), Variant(ULONG{4'000'000'000}),
                                 Variant(0.25), Variant(true), Variant(date), Variant(L"Вельск \xD83D\xDE00")})
        EXPECT_EQ(Echo(value).AsText(), value.AsText());
    Echo(VARIANT{.vt = VT_NULL});
    EXPECT_EQ(Echo(VARIANT{.vt = VT_ERROR, .scode = DISP_E_PARAMNOTFOUND}).scode, DISP_E_PARAMNOTFOUND);

    const std::wstring withZero(L"a\0b", 3);
    EXPECT_EQ(Echo(withZero).AsText(), GetParam() == Road::Bus ? L"a\xFFFD"
                                                                 L"b"
                                                               : withZero);

    const Variant table = Echo(ArrayOf(VT_DATE, {{3, 0}, {2, 0}}, {{}, {}, {}, {}, date}));
    LONG last = 0;
    SafeArrayGetUBound(table.parray, 1, &last);
    EXPECT_EQ(last, 2);
    EXPECT_EQ(Platform::PeekElement(*table.parray, 4).date, date.date);
}

TEST_P(RemoteObjects, ObjectsKeepTheirIdentityAndComeHome) {
    const auto controls = shelf.As<IControlSet>();
    ASSERT_TRUE(controls);
    EXPECT_EQ(controls.As<IUnknown>(), shelf.As<IUnknown>());
    EXPECT_FALSE(shelf.As<ICommandAction>());
    EXPECT_EQ(controls->RemoveControl(shelf.Get()), S_OK);

    const auto own = MakeObject<ModeSink>().As<IUnknown>();
    const Variant both = Echo(ArrayOf(VT_VARIANT, {{2, 0}}, {own.Get(), shelf.Get()}));
    EXPECT_EQ(Platform::PeekElement(*both.parray, 0).punkVal, own.Get());
    EXPECT_EQ(Platform::PeekElement(*both.parray, 1).punkVal, shelf.As<IUnknown>().Get());
    Echo({});
}

TEST_P(RemoteObjects, CallsAndEventsComeInWhileACallWaits) {
    const auto sink = MakeObject<ModeSink>();
    const auto command = MakeObject<ReadingCommand>(shelf);
    const auto controls = shelf.As<IControlSet>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(shelf.Get(), sink.Get(), _IBaseViewFrameEvents::kIid, &cookie), S_OK);
    EXPECT_EQ(AtlAdvise(shelf.Get(), sink.Get(), IControlSet::kIid, &cookie), CONNECT_E_NOCONNECTION);

    Echo(7);
    EXPECT_EQ(controls->AddControl(command.Get()), S_OK);
    EXPECT_EQ(command->read.AsText(), L"7");

    EXPECT_EQ(AtlUnadvise(shelf.Get(), _IBaseViewFrameEvents::kIid, cookie), S_OK);
    EXPECT_EQ(controls->AddControl(sink.Get()), E_INVALIDARG);
    EXPECT_THAT(sink->modes, ElementsAre(BaseFrameViewModePrintPreview));
    command->shelf = nullptr;
}

TEST_P(RemoteObjects, FailuresAreResultCodes) {
    const auto handles = shelf.As<IVeskObjectFactoryDeprecated>();
    const bool crossesProcesses = GetParam() == Road::Bus;
    auto* raster = reinterpret_cast<IRaster*>(1);
    EXPECT_EQ(handles->CreateRasterFromHandle(reinterpret_cast<HBITMAP>(1), &raster),
              crossesProcesses ? E_NOTIMPL : S_FALSE);
    EXPECT_EQ(raster, nullptr);
    EXPECT_EQ(handles->CreateRasterFromIcon(nullptr, &raster), crossesProcesses ? E_NOTIMPL : E_FAIL);
    EXPECT_EQ(shelf->get_CustomInfo(nullptr, nullptr), E_POINTER);
}

class BusServers : public RemoteObjects {};

TEST_P(BusServers, OneHasTheNameUntilItEnds) {
    try {
        const Platform::BusServer second(kShelfName, {});
        ADD_FAILURE();
    } catch (const _com_error& error) {
        EXPECT_EQ(error.Error(), CO_E_OBJISREG);
    }
    EXPECT_EQ(Platform::HandOverArguments(kShelfName, {}, kPatience), S_FALSE);
    EXPECT_EQ(Platform::HandOverArguments(kShelfName, {L"два слова", L""}, kPatience), S_OK);

    StopServer();
    EXPECT_THAT(handedOver, ElementsAre(L"два слова", L""));
    EXPECT_EQ(shelf->put_CustomInfo(nullptr, {}), RPC_E_DISCONNECTED);
    EXPECT_EQ(Platform::HandOverArguments(kShelfName, {L"late"}, kPatience), RPC_E_DISCONNECTED);
    EXPECT_NO_THROW(Platform::BusServer(kShelfName, {}));
}

TEST_P(BusServers, ASilentOneLosesItsNameToWhoSeizesItAndAnEndingOneToWhoWaits) {
    const HANDLE isServing = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    const HANDLE end = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    const HANDLE silent = CreateThread([&] {
        const Platform::BusServer server("Test.Silent", {});
        SetEvent(isServing);
        WaitForSingleObject(end, INFINITE);
    });
    WaitForSingleObject(isServing, INFINITE);
    const auto handOver = [](DWORD patience) { return Platform::HandOverArguments("Test.Silent", {}, patience); };
    EXPECT_EQ(handOver(50), Platform::RPC_E_TIMEOUT);

    using Names = Platform::BusServer::Names;
    std::optional<Platform::BusServer> next(std::in_place, Names{"Test.Silent", kShelfName, /*fromSilent*/ true},
                                            Platform::BusServer::Service{});
    EXPECT_EQ(handOver(kPatience), S_FALSE);
    EXPECT_EQ(Platform::HandOverArguments(kShelfName, {L"one"}, kPatience), S_OK);
    StopServer();
    EXPECT_EQ(Platform::HandOverArguments(kShelfName, {L"one"}, kPatience), S_FALSE);

    next.reset();
    SetEvent(end);
    WaitForSingleObject(silent, INFINITE);
    for (const HANDLE object : {isServing, end, silent})
        CloseHandle(object);
}

TEST_P(BusServers, LoseTheirPatienceWithOneThatAlwaysAnswersLate) {
    const Platform::BusServer impatient("Test.Impatient", {.patience = std::chrono::milliseconds(500)});
    const auto late = shelf.As<IVeskObjectFactoryDeprecated>();
    HRESULT result = E_FAIL;
    for (int call = 0; call < 10 && result == E_FAIL; ++call) {
        ComPtr<IQuery> query;
        result = late->CreateQuery(nullptr, query.Receive());
    }
    EXPECT_EQ(result, static_cast<HRESULT>(0x8001011F));
}

INSTANTIATE_TEST_SUITE_P(Roads, RemoteObjects, testing::Values(Road::Thread, Road::Bus));
INSTANTIATE_TEST_SUITE_P(Roads, BusServers, testing::Values(Road::Bus));

TEST(ThreadProxy, AnswersDisconnectedOnceItsThreadHasEnded) {
    Platform::AddTypeLibrary(GetTypeLibrary());
    IGlobalInterfaceTable& table = Platform::GlobalInterfaceTable();
    DWORD cookie = 0;
    ComPtr<ICommandAction> command;
    const auto share = [&] {
        table.RegisterInterfaceInGlobal(MakeObject<ReadingCommand>(nullptr).Get(), ICommandAction::kIid, &cookie);
    };
    const auto take = [&] {
        return table.GetInterfaceFromGlobal(cookie, ICommandAction::kIid, reinterpret_cast<void**>(command.Receive()));
    };

    share();
    EXPECT_EQ(take(), S_OK);
    EXPECT_TRUE(dynamic_cast<ReadingCommand*>(command.Get()));
    EXPECT_EQ(table.RevokeInterfaceFromGlobal(cookie), S_OK);
    EXPECT_EQ(take(), E_INVALIDARG);

    std::thread(share).join();
    EXPECT_EQ(take(), RPC_E_DISCONNECTED);
    table.RevokeInterfaceFromGlobal(cookie);
}

TEST(Events, SinksMayLeaveAndComeWhileTheyAreCalled) {
    struct Sink : Object<BaseViewFrameEventsSink> {
        explicit Sink(std::function<void()> act) : act(std::move(act)) {}
        void OnAfterViewModeChange(BaseFrameViewMode) override { act(); }
        std::function<void()> act;
    };
    const auto shelf = MakeObject<Shelf>();
    ComPtr<IConnectionPoint> point;
    shelf->FindConnectionPoint(_IBaseViewFrameEvents::kIid, point.Receive());

    std::string heard;
    DWORD first = 0, second = 0, other = 0;
    const auto reshuffle = [&] {
        point->Unadvise(first);
        point->Unadvise(second);
        point->Advise(MakeObject<Sink>([&] { heard += 'd'; }).Get(), &other);
        heard += 'a';
        throw std::runtime_error("nobody minds");
    };
    point->Advise(MakeObject<Sink>(reshuffle).Get(), &first);
    point->Advise(MakeObject<Sink>([&] { heard += 'b'; }).Get(), &second);
    point->Advise(MakeObject<Sink>([&] { heard += 'c'; }).Get(), &other);
    shelf->AddControl(nullptr);
    shelf->AddControl(nullptr);
    EXPECT_EQ(heard, "accd");

    EXPECT_EQ(point->Unadvise(first), CONNECT_E_NOCONNECTION);
    EXPECT_EQ(point->Advise(point.Get(), &other), CONNECT_E_CANNOTCONNECT);
}

TEST(Declarations, MembersAreNumberedByDepthAndSlot) {
    Platform::AddTypeLibrary(GetTypeLibrary());
    const std::tuple<const char*, const char*, DISPID> cases[] = {
        {"VeskCore.IMapPoint", "put_Y", 0x60010002},
        {"VeskCore.IMapPoint", "Set", 0x60010004},
        {"VeskCore.IMapTools", "get_CurrentTool", 0x60010002},
        {"VeskCore.IBaseViewFrame2", "get_ViewMode", 0x60010007},
        {"VeskCore.IBaseViewFrame2", "get_Legend", 0x60020001},
        {"VeskCore._IBaseViewFrameEvents", "OnAfterViewModeChange", 4}};
    for (const auto& [type, member, id] : cases)
        EXPECT_EQ(FindMember(*Platform::FindInterface(type), member)->id, id) << member;
}

} // namespace
