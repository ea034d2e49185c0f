#include "api/controls/html/ActiveXHTMLViewControl.h"

#include "api/idl/ToolTips.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "core/drawing/OffscreenDC.h"
#include "core/text/Conversion.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace VeskCore;
using namespace VeskUtil;
using testing::ElementsAre;
using Testing::WriteScratchFile;

namespace {

class Listener final : public Object<VeskHTMLViewControlEventsSink> {
public:
    void OnLink(BSTR link) override { Note(L"link ", link); }
    void OnButton(BSTR id) override { Note(L"button ", id); }
    void OnLeftMouseButtonClick(IDevPoint*, BSTR id) override { Note(L"left ", id); }
    void OnRightMouseButtonClick(IDevPoint* point, BSTR id) override {
        Note(L"right " + std::to_wstring(ReadDevPoint(point).y) + L" ", id);
    }
    void OnHitTest(IDevPoint*, BSTR id, IHitTestFill* fill) override { fill->SetCaption(id); }

    std::vector<std::wstring> events;

private:
    void Note(std::wstring what, BSTR text) { events.push_back(what.append(BstrView(text))); }
};

class HtmlViewControlTest : public testing::Test {
protected:
    HtmlViewControlTest() {
        Tell(control, &IVeskHTMLViewControl::put_Content,
             L"<style>body{margin:0} a,button,#row{display:block;width:80px;height:20px}</style><a href=go></a>"
             L"<button id=ok></button><div id=row tooltip_description=Hint><i id=empty></i></div>");
        DWORD cookie = 0;
        AtlAdvise(QueryAs<IUnknown>(Api()).Get(), listener.Get(), _IVeskHTMLViewControlEvents::kIid, &cookie);
    }

    IVeskHTMLViewControl* Api() const { return control.Get(); }

    HWND Show() {
        parent.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 300, 300}});
        HWND window = nullptr;
        EXPECT_EQ(control->CreateControlWindow(parent.Handle(), {100, 100, 200, 200}, &window), S_OK);
        drive.Settle();
        return window;
    }

    TestDrive drive;
    WindowObject parent;
    ComPtr<Listener> listener = MakeObject<Listener>();
    ComPtr<ActiveXHTMLViewControl> control = MakeObject<ActiveXHTMLViewControl>(nullptr);
};

TEST_F(HtmlViewControlTest, ChangesAndReadsElements) {
    const Bstr row(L"row"), name(L"actions"), empty(L"");
    Bstr value;
    EXPECT_EQ(control->GetAttribute(row.Get(), name.Get(), value.Receive()), S_FALSE);
    EXPECT_EQ(control->SetAttribute(row.Get(), name.Get(), nullptr), E_INVALIDARG);
    EXPECT_EQ(control->SetAttribute(name.Get(), name.Get(), row.Get()), S_FALSE);
    EXPECT_EQ(control->SetAttribute(row.Get(), name.Get(), empty.Get()), S_OK);
    EXPECT_EQ(control->GetAttribute(row.Get(), name.Get(), value.Receive()), S_OK);
    EXPECT_EQ(control->putref_Images(nullptr), E_INVALIDARG);

    Tell(control, &IVeskHTMLViewControl::SetStyleAttribute, L"row", L"height", L"30px");
    EXPECT_EQ(ReadDevSize(Ask(control, &IVeskHTMLViewControl::get_ContentSize)).cy, 70);
    EXPECT_EQ(ReadDevRect(Ask(control, &VeskHidden::IVeskHTMLViewControlPriv::GetElementRect, L"empty")),
              (RECT{0, 40, 80, 70}));

    EXPECT_EQ(control->ModifyHTML(row.Get(), static_cast<HTMLModificationType>(6), nullptr), E_INVALIDARG);
    EXPECT_EQ(control->ModifyHTML(row.Get(), HTMLModificationTypeReplaceElement, nullptr), S_OK);
    EXPECT_FALSE(Ask(control, &VeskHidden::IVeskHTMLViewControlPriv::GetElementRect, L"row"));
}

TEST_F(HtmlViewControlTest, ShowsFiles) {
    const std::wstring picture = WriteScratchFile("a.png", "").wstring();
    ASSERT_TRUE(SaveAsPng(OffscreenDC(nullptr, {0, 0, 2, 2}).Bitmap(), WideToAnsi(picture)));
    const std::wstring sheet = WriteScratchFile("a.css", "p{margin:0;height:7px}").wstring();
    for (const std::wstring start : {L"", L"file://", L"C:", L"file:///C:"}) {
        Tell(control, &IVeskHTMLViewControl::put_Content,
             L"<link rel=stylesheet href='" + start + sheet + L"'><style>body{margin:0} img{display:block}</style>" +
                 L"<img src='" + start + picture + L"'><p></p><img id=late>");
        EXPECT_EQ(ReadDevSize(Ask(control, &IVeskHTMLViewControl::get_ContentSize)), (SIZE{2, 9}));
        Tell(control, &IVeskHTMLViewControl::SetAttribute, L"late", L"src", start + picture);
        EXPECT_EQ(ReadDevSize(Ask(control, &IVeskHTMLViewControl::get_ContentSize)), (SIZE{2, 11}));
    }
}

TEST_F(HtmlViewControlTest, ConvertsPointsOnceItHasAWindow) {
    ComPtr<IDevPoint> point;
    EXPECT_EQ(control->ClientToScreen(MakeDevPoint(1, 2).Get(), point.Receive()), E_FAIL);
    Show();
    EXPECT_EQ(ReadDevPoint(Ask(control, &IVeskHTMLViewControl::ClientToScreen, MakeDevPoint(1, 2))), (POINT{101, 102}));
    EXPECT_EQ(Ask(control, &IVeskHTMLViewControl::GetElementIDByPos, MakeDevPoint(5, 45)), L"row");
    EXPECT_EQ(Ask(control, &IVeskHTMLViewControl::GetElementIDByPos, MakeDevPoint(5, 95)), L"");
}

TEST_F(HtmlViewControlTest, TellsOfClicksThatBeginInIt) {
    const HWND window = Show();
    drive.Click({105, 105});
    drive.Click({105, 125});
    drive.Click({105, 145});
    drive.Click({105, 145}, MouseButton::Right);
    EXPECT_THAT(listener->events, ElementsAre(L"link go", L"button ok", L"left row", L"right 45 row"));

    listener->events.clear();
    SendMessageW(window, WM_LBUTTONUP, 0, MAKELPARAM(5, 45));
    drive.Settle();
    EXPECT_THAT(listener->events, testing::IsEmpty());
}

TEST_F(HtmlViewControlTest, DescribesItsTooltipsAndParts) {
    WindowParts parts;
    SendMessageW(Show(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_EQ(parts[0].link, L"go");
    EXPECT_EQ(parts[2].rect, (RECT{0, 40, 80, 60}));

    const auto tip = control->GetToolTip({5, 45});
    ASSERT_TRUE(tip);
    EXPECT_EQ(tip->title + L": " + tip->text, L"row: Hint");
    EXPECT_FALSE(control->GetToolTip({5, 95}));
}

} // namespace
