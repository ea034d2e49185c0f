#include "core/system/PostponedExec.h"
#include "feedback/drafts/Draft.h"
#include "feedback/map/FeedbackMapErrorEditor.h"
#include "feedback/map/MapErrorHandlerRegistry.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "feedback/map/RouteErrorHandlers.h"
#include "feedback/testing/TestHost.h"
#include "map/ui/testing/MapInfoFixture.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Cursors.h"

namespace {

using namespace Feedback;
using jqMap::tagGeoPoint;

constexpr int kKind = 1215;
constexpr int kDescription = 1219;
constexpr int kBackLink = 1181;
constexpr int kNumber = 1228;
constexpr int kType = 1229;

class MapErrorEditorTest : public MapInfoFixture {
protected:
    /// On "проспект Стрельцова, 37".
    static constexpr tagGeoPoint kHouse{549000, 574300};

    MapErrorEditorTest() {
        Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
        Show(kHouse, 4000);
        Idle();
    }

    /// The next test would go on with what this one has left there.
    ~MapErrorEditorTest() override {
        host.reset();
        Repository().CloseDialogs();
        for (Draft kept(context->GetCity(), L"place"); !kept.IsEmpty();)
            kept.End();
    }

    FeedbackRepository& Repository() const { return *context->GetFeedbackRepository(); }
    MapErrorMarkerHolder& Markers() const { return Repository().GetMarkerHolder(); }

    /// In place of the page that was open.
    void Open(const std::shared_ptr<IMapErrorHandler>& handler) {
        host.reset();
        host = std::make_shared<TestHost>(*context, FeedbackKind::MapError);
        host->SetPage(std::make_shared<FeedbackMapErrorEditor>(*context, handler, host), false, false);
        SetWindowPos(host->GetWindow(), nullptr, 0, 130, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        Idle();
    }
    void Open(MapErrorType type) { Open(Repository().GetMapErrorHandlers().Get(type)); }

    /// Anywhere in the page.
    HWND Item(int id) const { return FindItem(host->page->GetWindow(), id); }
    static HWND FindItem(HWND parent, int id) {
        for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
            if (GetDlgCtrlID(child) == id)
                return child;
            if (const HWND found = FindItem(child, id))
                return found;
        }
        return nullptr;
    }
    bool CanSend() const { return IsWindowEnabled(Item(IDOK)); }

    static POINT MiddleOf(HWND window) {
        const RECT rect = RectOf(window);
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }

    void PickKind(int index) {
        SetFocus(Item(kKind));
        SendMessageW(Item(kKind), CB_SETCURSEL, index, 0);
        SendMessageW(host->page->GetWindow(), WM_COMMAND, MAKELONG(kKind, CBN_SELENDOK), 0);
        Idle();
    }

    /// By its label, which is opaque.
    void Drag(MapErrorGraphic& marker, int dx, int dy) {
        RECT label = marker.GetBounds();
        POINT grip{label.left + 30, label.top + 8};
        ClientToScreen(Map().Handle(), &grip);
        drive.MoveMouse(grip);
        EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_SIZEALL));
        drive.PressButton();
        for (int step = 1; step <= 10; ++step)
            drive.MoveMouse({grip.x + dx * step / 10, grip.y + dy * step / 10});
        drive.ReleaseButton();
        drive.MoveMouse({grip.x, grip.y + 200});
    }

    int CountMarkers() const {
        int count = 0;
        for (int index = 0; index < View().GetGraphicCount(); ++index)
            count += dynamic_cast<MapErrorGraphic*>(View().GetGraphic(index)) != nullptr;
        return count;
    }

    std::shared_ptr<TestHost> host;
};

TEST_F(MapErrorEditorTest, BothMarkersGoWhereTheyAreDragged) {
    Markers().SetPosition(kHouse);
    Open(MapErrorType::WrongPlace);
    MapErrorGraphic &wrong = Markers().GetWrongPlaceMarker(), &right = Markers().GetRightPlaceMarker();
    EXPECT_EQ(wrong.GetPosition(), kHouse);
    EXPECT_EQ(CountMarkers(), 2);

    const POINT wrongBefore = OnScreen(wrong.GetPosition()), rightBefore = OnScreen(right.GetPosition());
    Drag(right, 113, 129);
    Drag(wrong, -37, -61);
    EXPECT_EQ(OnScreen(right.GetPosition()), (POINT{rightBefore.x + 113, rightBefore.y + 129}));
    EXPECT_EQ(OnScreen(wrong.GetPosition()), (POINT{wrongBefore.x - 37, wrongBefore.y - 61}));

    // Beside the pin's stem the map is reached.
    const RECT bounds = right.GetBounds();
    const LPARAM below = MAKELONG(bounds.left + 5, bounds.bottom - 5);
    EXPECT_FALSE(right.ProcessMessage(WM_LBUTTONDOWN, 0, below));

    host->page->OnHostClosing();
    EXPECT_EQ(CountMarkers(), 0);
}

TEST_F(MapErrorEditorTest, ComingBackFromSendingLeavesTheMarkersAlone) {
    Markers().SetPosition(kHouse);
    Open(MapErrorType::WrongPlace);
    const tagGeoPoint rightPlace = Markers().GetRightPlaceMarker().GetPosition();
    SetWindowTextW(Item(kDescription), L"Он левее");
    View().ShiftBy(200000, 0, false);

    const auto editor = host->page;
    drive.Click(MiddleOf(Item(IDOK)));
    ASSERT_NE(host->page, editor);
    EXPECT_EQ(CountMarkers(), 0);

    ShowWindow(editor->GetWindow(), SW_HIDE);
    drive.Click(MiddleOf(Item(kBackLink)));
    ASSERT_EQ(host->page, editor);
    EXPECT_EQ(CountMarkers(), 2);
    EXPECT_EQ(Markers().GetWrongPlaceMarker().GetPosition(), kHouse);
    EXPECT_EQ(Markers().GetRightPlaceMarker().GetPosition(), rightPlace);
    EXPECT_EQ(GetWindowTextW(Item(kDescription)), L"Он левее");
}

TEST_F(MapErrorEditorTest, AnotherKindTakesOverThePlace) {
    Markers().SetPosition(kHouse);
    Open(MapErrorType::NoObject);
    EXPECT_TRUE(CanSend());
    const RECT area = host->page->GetProtectedArea();
    EXPECT_TRUE(PtInRect(&area, OnScreen(kHouse)));
    Drag(Markers().GetNoObjectMarker(), 50, 50);
    const tagGeoPoint place = Markers().GetNoObjectMarker().GetPosition();

    PickKind(4);
    EXPECT_EQ(GetWindowTextW(Item(kKind)), L"Другая ошибка");
    EXPECT_EQ(CountMarkers(), 1);
    EXPECT_EQ(Markers().GetOtherErrorMarker().GetPosition(), place);
    const RECT free = host->page->GetProtectedArea();
    EXPECT_TRUE(IsRectEmpty(&free));
    EXPECT_FALSE(CanSend());
    SetFocus(Item(kDescription));
    drive.TypeText(L"?");
    EXPECT_TRUE(CanSend());

    // Out of sight, it would not be found.
    View().ShiftBy(200000, 0, false);
    PickKind(1);
    EXPECT_EQ(Markers().GetWrongObjectMarker().GetPosition(), Centre());
}

TEST_F(MapErrorEditorTest, ARouteIsFilledInOnceAndForAll) {
    const auto known = std::dynamic_pointer_cast<MapErrorHandlerRoute>(
        Repository().GetMapErrorHandlers().Get(MapErrorType::RouteError));
    known->SetRouteFields(L"5", L"Паром");
    Open(known);
    EXPECT_EQ(GetWindowTextW(Item(kKind)), L"Ошибка маршрута городского транспорта");
    EXPECT_EQ(GetWindowTextW(Item(kNumber)), L"5");
    EXPECT_EQ(GetWindowTextW(Item(kType)), L"Паром");
    for (const int id : {kKind, kNumber, kType})
        EXPECT_FALSE(IsWindowEnabled(Item(id))) << id;
    EXPECT_EQ(GetFocus(), Item(kDescription));
    EXPECT_FALSE(CanSend());
    drive.TypeText(L"!");
    EXPECT_TRUE(CanSend());

    Open(MapErrorType::MissingRoute);
    EXPECT_FALSE(CanSend());
    SetFocus(Item(kNumber));
    drive.TypeText(L"7");
    EXPECT_FALSE(CanSend());
    SetFocus(Item(kType));
    drive.TapKey(VK_DOWN);
    EXPECT_EQ(GetWindowTextW(Item(kType)), L"Автобус");
    EXPECT_TRUE(CanSend());
}

TEST_F(MapErrorEditorTest, AReportOpensWhereTheLastOneWasClosed) {
    const auto findDialog = [] { return FindWindowW(WC_DIALOG, L"Сообщить об ошибке"); };
    const auto closeAt = [&](int x, int y) {
        SetWindowPos(findDialog(), nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        PostMessageW(findDialog(), WM_CLOSE, 0, 0);
    };
    Repository().OpenMapErrorFeedbackByType(MapErrorType::NoObject);
    closeAt(1100, 200);
    Idle();
    ASSERT_FALSE(findDialog());

    // This one is modal.
    context->GetPostponedExec()->Post([&] { closeAt(1200, 300); });
    Repository().ReportRouteError(L"5", L"Автобус");
    ASSERT_FALSE(findDialog());

    Repository().OpenMapErrorFeedbackByType(MapErrorType::NoObject);
    const RECT dialog = RectOf(findDialog());
    EXPECT_EQ((POINT{dialog.left, dialog.top}), (POINT{1200, 300}));
}

} // namespace
