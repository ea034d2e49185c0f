#include "api/host/RootObject.h"

#include "api/host/BaseCollection.h"
#include "api/host/CommandLine.h"
#include "api/host/MarkerWindow.h"
#include "api/host/testing/TestBases.h"
#include "api/idl/BaseView.h"
#include "api/idl/Database.h"
#include "api/idl/Factory.h"
#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "api/util/CommandIdPool.h"
#include "api/util/values/Geometry.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "core/system/PostponedExec.h"
#include "core/text/Conversion.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"
#include "platform/objects/SafeArray.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <cstring>

namespace {

using namespace VeskCore;
using testing::HasSubstr;

/// Nobody answers message boxes here, so their texts go to the standard error stream.
struct RootObjectTest : BasesTest {
    ~RootObjectTest() override {
        frames.ForEachFrame([](CommonFrame& frame) { SendMessageW(frame.Handle(), WM_CLOSE, 0, 0); });
        app.RunUntilIdle();
    }

    ComPtr<IBaseReference> Find(const std::wstring& path) const {
        return Ask(Ask(root, &IVesk::get_BaseCollection), &IBaseCollection::FindBase, path);
    }

    ComPtr<IBaseViewThread> Open(const std::wstring& path) const {
        return Ask(root, &IVesk::GetBaseView, Find(path), VARIANT_TRUE, VARIANT_FALSE);
    }

    static HWND WindowOf(const ComPtr<IBaseViewThread>& view) {
        return Ask(view.As<IBaseViewFrame>(), &IBaseViewFrame::get_HWindow);
    }

    void Close(const ComPtr<IBaseViewThread>& view) const {
        PostMessageW(WindowOf(view), WM_CLOSE, 0, 0);
        app.RunUntilIdle();
    }

    /// Sets `found` and `shown`.
    HRESULT Execute(const ComPtr<ICommandLine>& line) {
        testing::internal::CaptureStderr();
        const HRESULT result = root->ExecuteCommandLine(line.Get(), found.Receive());
        shown = testing::internal::GetCapturedStderr();
        return result;
    }

    HRESULT Execute(const std::wstring& line) { return Execute(CreateCommandLineObject(line)); }

    static std::wstring Quoted(const std::wstring& text) { return L'"' + text + L'"'; }

    std::wstring OpenPath() const { return Ask(Context().GetBaseReference(), &IBaseReference::get_FullPath); }
    BaseViewThreadContext& Context() const { return *frames.GetMainFrame()->GetViewContext(); }

    VeskApp& app = VeskApp::Instance();
    OpenFrames& frames = OpenFrames::Instance();
    const ComPtr<IVesk> root = CreateInternalRoot();
    const std::wstring town = CopySampleTown("town.jqdat");
    Variant found;
    std::string shown;
};

TEST_F(RootObjectTest, EachCityHasOneWindowAndEachClientItsOwnObject) {
    ComPtr<IBaseViewThread> none;
    EXPECT_EQ(root->GetBaseView(Find(town).Get(), VARIANT_FALSE, VARIANT_FALSE, none.Receive()), S_FALSE);
    EXPECT_EQ(root->GetBaseView(nullptr, VARIANT_TRUE, VARIANT_FALSE, none.Receive()), E_INVALIDARG);

    const auto first = Open(town), second = Open(CopySampleTown("second.jqdat"));
    const auto strangers = Ask(CreateInternalRoot(), &IVesk::GetBaseView, Find(town), VARIANT_FALSE, VARIANT_FALSE);
    EXPECT_EQ(Open(town), first);
    EXPECT_NE(strangers, first);
    EXPECT_EQ(WindowOf(strangers), WindowOf(first));
    EXPECT_NE(WindowOf(second), WindowOf(first));
    EXPECT_TRUE(IsWindowVisible(WindowOf(first)));
    EXPECT_TRUE(frames.IsBaseOpen(Ask(Find(town), &IBaseReference::get_FullName)));

    const auto factory = Ask(first, &IBaseViewThread::get_Factory);
    EXPECT_EQ(Ask(first, &IBaseViewThread::get_Factory), factory);
    EXPECT_NE(Ask(strangers, &IBaseViewThread::get_Factory), factory);

    const HWND window = WindowOf(first);
    Close(first);
    EXPECT_FALSE(IsWindow(window));
    EXPECT_EQ(first->Activate(0), E_FAIL);
    EXPECT_EQ(strangers->get_Database(ComPtr<IDatabase>().Receive()), E_FAIL);
    EXPECT_EQ(second->Activate(0), S_OK);
    EXPECT_NE(Open(town), first);
}

TEST_F(RootObjectTest, ASinkHearsOfActivationAndCannotOpenACityWhileTheLastOneCloses) {
    struct Sink : Object<BaseViewFrameEventsSink> {
        void OnActivate() override { heard += "+"; }
        void OnDeactivate() override { heard += "-"; }
        std::string heard;
    };
    const auto first = Open(town);
    const auto sink = MakeObject<Sink>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(first.Get(), sink.Get(), _IBaseViewFrameEvents::kIid, &cookie), S_OK);
    Close(Open(CopySampleTown("second.jqdat")));
    first->Activate(0);
    EXPECT_EQ(sink->heard, "-+");

    HRESULT whileClosing = S_OK;
    SendMessageW(WindowOf(first), WM_CLOSE, 0, 0);
    Context().GetPostponedExec()->Post([&] { whileClosing = Execute(Quoted(town)); });
    app.RunUntilIdle();
    EXPECT_EQ(whileClosing, E_FAIL);
    EXPECT_FALSE(frames.HasFrames());
}

TEST_F(RootObjectTest, ALineWithoutACityOpensTheOneUsedLastElseAKnownOne) {
    EXPECT_EQ(Execute(L""), S_FALSE);
    EXPECT_TRUE(frames.IsRunningWithoutCityData());

    const std::wstring second = CopySampleTown("second.jqdat");
    Find(town);
    Close(Open(second));
    EXPECT_EQ(Execute(L"/NOSKIN"), S_OK);
    EXPECT_EQ(OpenPath(), second);
    EXPECT_FALSE(frames.IsRunningWithoutCityData());

    EXPECT_EQ(Execute(L"!clear"), S_OK);
    EXPECT_EQ(Execute(L"!clear !show:selection"), E_FAIL);
    EXPECT_EQ(Execute(L"-log:"), S_FALSE);
    EXPECT_EQ(OpenPath(), second);
}

TEST_F(RootObjectTest, ACityThatCannotBeOpenedIsExplainedAndTheNextOneOpens) {
    const std::string bytes = Testing::ReadBytes(WideToAnsi(town));
    const auto damagedAt = [&](std::size_t offset) {
        std::string damaged = bytes;
        damaged.at(offset) ^= 1;
        return AnsiToWide(Testing::WriteScratchFile(m_folder + std::to_string(offset) + ".jqdat", damaged).string());
    };
    std::uint32_t blockSizes[2];
    std::memcpy(blockSizes, &bytes[5], sizeof blockSizes);
    const std::size_t endOfMainBlock = 13 + blockSizes[0] + blockSizes[1];

    const std::pair<std::wstring, const char*> cases[] = {
        {WriteCity("new.jqdat",
                   {.bd = VeskData::kMinVersionDate, .mpd = VeskData::kProgramIssueDate + 1, .name = L"А"}),
         "Программа устарела"},
        {WriteCity("old.jqdat", Header(L"Б", VeskData::kMinBaseDate)), "требуется более свежая версия файла данных"},
        {damagedAt(endOfMainBlock - 20), "Ольховец (декабрь 2011)\n"},
        {damagedAt(endOfMainBlock + 20), "Ольховец (декабрь 2011)\n"},
        {damagedAt(bytes.size() - 20), "Ольховец (декабрь 2011)\n"},
        {WriteCity("mapless.jqdat", Header(L"В")), "В (декабрь 2011)\n"},
    };
    for (const auto& [path, reason] : cases) {
        EXPECT_EQ(Execute(Quoted(path)), E_FAIL);
        EXPECT_THAT(shown, HasSubstr("Запуск программы невозможен.\n\n"));
        EXPECT_THAT(shown, HasSubstr(reason));
        EXPECT_FALSE(frames.HasFrames());
        Close(Open(town));
    }
}

TEST_F(RootObjectTest, ABadCommandIsNamedWithItsNumber) {
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"!fnid", "Неизвестная команда #0: \"!fnid\""},
        {L"!AAFC !AAFC:on", "Неизвестная команда #1: \"!AAFC:on\""},
        {L"!clear !Clear", "Неизвестная команда #1: \"!Clear\""},
        {L"!select:all", "Неизвестная команда #0: \"!select:all\""},
        {L"!show", "Неизвестная команда #0: \"!show\""},
        {L"!zoom:selection Мира", "Неизвестная команда #1: \"Мира\""},
        {L"!clear !find:map_building Мира !select", "Неправильное количество параметров запроса #1\n"},
    };
    for (const auto& [commands, message] : cases) {
        EXPECT_EQ(Execute(Quoted(town) + L" " + commands), E_FAIL);
        EXPECT_THAT(shown, HasSubstr(message));
    }

    const auto line = CreateCommandLineObject(Quoted(town) + L" !find:map_building Мира");
    line->PushBack(Variant(5));
    EXPECT_EQ(Execute(line), E_FAIL);
    EXPECT_THAT(shown, HasSubstr("Некорректный тип аргумента #2\n"));
}

TEST_F(RootObjectTest, FindAndSelectShowTheHouseInTheMiddle) {
    const auto addresses = Ask(Ask(Open(town), &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_address");
    const auto value = [](const ComPtr<IDataRow>& row, const wchar_t* name) {
        return Ask(row, &IDataRow::get_Value, name);
    };
    const auto address = Ask(addresses, &ITable::GetRecord, 1);
    const std::wstring street = value(QueryAs<IDataRow>(value(address, L"street").punkVal), L"name").AsText();
    const std::wstring find =
        L" !find:map_building " + Quoted(street) + L" " + Quoted(value(address, L"number").AsText());

    ASSERT_EQ(Execute(Quoted(town) + find + L" !select:zoom"), S_OK);
    const auto house = QueryAs<IVeskCOMFeatureInternal>(found.punkVal);
    EXPECT_EQ(house->GetObjectId(),
              QueryAs<IVeskCOMFeatureInternal>(value(address, L"feature").punkVal)->GetObjectId());
    const jqMap::IJQMapView& map = Context().GetMapView().GetView();
    EXPECT_EQ(map.GetSelectionCount(), 1);
    EXPECT_NEAR(map.GetCurrentScale(), 5250, 260);
    const jqMap::tagGeoPoint middle = jqMap::CentreOf(map.GetExtent());
    const jqMap::GeoRect bounds = VeskUtil::ReadMapRect(house->GetBoundRect());
    EXPECT_TRUE(middle.x >= bounds.x1 && middle.x <= bounds.x2 && middle.y >= bounds.y1 && middle.y <= bounds.y2);

    EXPECT_EQ(Execute(Quoted(town) + find + find), S_OK);
    ASSERT_EQ(found.vt, VT_ARRAY | VT_VARIANT);
    EXPECT_EQ(Platform::ElementCount(*found.parray), 2u);
    EXPECT_EQ(Execute(Quoted(town) + find + L" !clear !find:map_building Нигде 1 !select"), S_FALSE);
    EXPECT_EQ(map.GetSelectionCount(), 0);
}

TEST_F(RootObjectTest, AnotherThreadGetsARootOfTheUiThread) {
    HWND marker = nullptr;
    const HANDLE thread = CreateThread([&] { marker = Ask(CreateInternalRoot(), &IVesk::get_MarkerWindow); });
    while (MsgWaitForMultipleObjects(1, &thread, FALSE, INFINITE, QS_ALLINPUT) != WAIT_OBJECT_0)
        app.RunUntilIdle();
    CloseHandle(thread);
    EXPECT_EQ(marker, GetMarkerWindow());

    const ClientIdentityPtr nobody;
    EXPECT_EQ(SendMessageW(marker, kMarkerRootRequest, reinterpret_cast<WPARAM>(&nobody), 0), 0);
    SendMessageW(marker, WM_CLOSE, 0, 0);
    EXPECT_TRUE(IsWindow(marker));
}

TEST_F(RootObjectTest, FiftyRoundsLeaveNothingBehind) {
    const auto census = [] {
        int windows = 0;
        EnumWindows([&](HWND) { return ++windows; });
        const auto threads = std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
        return std::tuple(Platform::ModuleLock::Count(), windows, threads, GetActionIdPool().CountInUse(),
                          GetRibbonCommandIdPool().CountInUse());
    };
    const auto round = [&] {
        const auto view = Open(town);
        Ask(view, &IBaseViewThread::get_Factory);
        Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_street");
        // The next rounds draw less.
        ShowWindow(WindowOf(view), SW_RESTORE);
        MoveWindow(WindowOf(view), 0, 0, 640, 480, TRUE);
        const std::weak_ptr<BaseViewThreadContext> context = Context().weak_from_this();
        Close(view);
        EXPECT_TRUE(context.expired());
    };

    round();
    const auto afterFirst = census();
    for (int rounds = 1; rounds < 50; ++rounds)
        round();
    EXPECT_EQ(census(), afterFirst);
    EXPECT_EQ(GetActionIdPool().CountInUse() + GetRibbonCommandIdPool().CountInUse(), 0u);
}

} // namespace
