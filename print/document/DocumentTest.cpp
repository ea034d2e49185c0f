#include "api/util/commands/VeskCOMPopupMenu.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/drawing/OwnedDC.h"
#include "platform/Rect.h"
#include "platform/printing/PrinterContexts.h"
#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/layout/IPrintTaskLayout.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterSettings.h"
#include "testing/ErrorOf.h"
#include "testing/PrintServer.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/testing/FrameFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Fills so many pages, and notes what it is told.
class Pages final : public VeskHidden::IPrintElement,
                    public Private::IPreviewActiveElementInt,
                    public Private::IPopupMenuFiller {
public:
    explicit Pages(int count) : m_count(count) {}

    std::vector<std::string> notes;
    bool fails = false;
    bool takesMouse = false;

private:
    class Job final : public VeskHidden::IElementPrintJob {
    public:
        explicit Job(Pages& pages) : m_pages(pages) {}

        RECT PrintPart(HDC dc, const RECT& area) override {
            m_pages.Note("part", m_part + 1);
            return MeasurePart(dc, area);
        }
        RECT MeasurePart(HDC, const RECT& area) override { return ++m_part, area; }
        bool HasMore() const override { return m_part < m_pages.m_count; }

    private:
        Pages& m_pages;
        int m_part = 0;
    };

    void Note(std::string what, int number) {
        notes.push_back(std::move(what.append(" ")).append(std::to_string(number)));
    }

    int GetWidth(HDC, int availableWidth) override { return availableWidth; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override {
        return fails ? throw std::runtime_error("no job") : std::make_shared<Job>(*this);
    }
    void DrawPreviewOverlay(HDC, const RECT&, const RECT&, int page, int) override { Note("overlay", page); }
    bool HandlePreviewMouse(UINT, WPARAM, LPARAM, const RECT&, const RECT&, int page, int) override {
        Note("mouse", page);
        return takesMouse;
    }
    void SetPrinting(bool printing) override { Note("printing", printing); }
    void FillMenu(VeskCore::IControlSet&, POINT, const RECT&, const RECT&, int page) override { Note("menu", page); }

    int m_count;
};

/// The sample town in its preview, with two elements after those of the program.
class Document : public FrameFixture {
protected:
    Document() {
        server.Start();
        context->GetViewModeSwitch().SwitchMode(VeskCore::BaseFrameViewModePrintPreview);
        Root().AddElement(first, true);
        Root().AddElement(second, true);
        Drawer().ResetLayout();
        View().Refresh();
        Idle();
        first->notes.clear();
        second->notes.clear();
    }

    PrintElementSet& Elements() const { return context->GetPrintContext().GetElementSet(); }
    VeskPrintDrawer& Drawer() const { return context->GetPrintContext().GetDrawer(); }
    VeskPrintPreviewView& View() const { return context->GetPrintPreview().GetView(); }
    template <class Interface = Private::IPrintElementContainerInt>
    Interface& Root() const {
        return dynamic_cast<Interface&>(*Elements().GetRoot());
    }
    int PageOf(const PrintElementPtr& element) const {
        return Root<Private::IPrintElementLayoutManagerInt>().GetTaskLayout()->GetFirstPage(element.get());
    }

    Testing::PrintServer server;
    const std::shared_ptr<Pages> first = std::make_shared<Pages>(3);
    const std::shared_ptr<Pages> second = std::make_shared<Pages>(1);
};

TEST_F(Document, ItsPagesAreDrawnOneByOne) {
    const UINT last = Drawer().GetPageCount();
    EXPECT_EQ(PageOf(second), last);
    EXPECT_EQ(PageOf(first), last - 3);
    for (const auto& [page, isValid] : {std::pair(0u, false), {1u, true}, {last, true}, {last + 1, false}})
        EXPECT_EQ(Drawer().IsValidPage(page), isValid) << page;

    const OwnedDC dc(PrinterSettings::Instance().CreateInfoContext());
    EXPECT_TRUE(Drawer().PrintPage(last - 2, dc.get()));
    EXPECT_TRUE(Drawer().PrintPage(last + 1, dc.get()));
    EXPECT_THAT(first->notes, ElementsAre("part 2"));
    EXPECT_THAT(second->notes, IsEmpty());

    Drawer().ResetLayout();
    EXPECT_EQ(Drawer().GetPageCount(), 0);
    EXPECT_TRUE(Drawer().IsValidPage(1));
    first->fails = true;
    EXPECT_EQ(Testing::ErrorOf([&] { Drawer().PrePrintPage(1, dc.get()); }), "no job");
    first->fails = false;
    Drawer().PrePrintPage(1, dc.get());
    EXPECT_EQ(Drawer().GetPageCount(), last);
}

TEST_F(Document, ItRemembersADocumentThatWasPrinted) {
    for (const auto& [aborted, printed] : {std::pair(true, false), {false, true}, {true, true}}) {
        Drawer().EndPrintJob(nullptr, aborted);
        EXPECT_EQ(Drawer().WasPrinted(), printed);
    }
    context->GetViewModeSwitch().SwitchMode(VeskCore::BaseFrameViewModeStandard);
    EXPECT_FALSE(Drawer().WasPrinted());
}

TEST_F(Document, ThePreviewShowsWhatIsSwitchedOn) {
    const int start = View().GetCurrentPage();
    Elements().SetIncluded(second, false);
    Idle();
    EXPECT_FALSE(Elements().IsIncluded(second));
    EXPECT_EQ(PageOf(second), -1);
    EXPECT_EQ(View().GetCurrentPage(), start);

    Elements().SetIncluded(second, true, true);
    Idle();
    EXPECT_EQ(View().GetCurrentPage(), PageOf(second));
    EXPECT_EQ(PageOf(second), Drawer().GetPageCount());

    second->notes.clear();
    Elements().SetIncluded(second, true, true);
    Idle();
    EXPECT_THAT(second->notes, ElementsAre("part 1", "overlay " + std::to_string(PageOf(second))));

    const PrintElementPtr root = Elements().GetRoot();
    context->GetViewModeSwitch().SwitchMode(VeskCore::BaseFrameViewModeStandard);
    context->GetViewModeSwitch().SwitchMode(VeskCore::BaseFrameViewModePrintPreview);
    EXPECT_NE(Elements().GetRoot(), root);
}

TEST_F(Document, ItsElementsAreAliveWhereTheyStand) {
    const int page = PageOf(first) + 1;
    const RECT place = View().PageToClient(
        Root<Private::IPrintElementLayoutManagerInt>().GetTaskLayout()->GetUsedRect(first.get(), page, 0));
    auto& active = Root<Private::IPreviewActiveElementInt>();
    const RECT window = View().GetPageRectOnScreen(), sheet = View().ClientToPage(window);
    active.DrawPreviewOverlay(nullptr, window, sheet, page, 0);
    EXPECT_FALSE(active.HandlePreviewMouse(WM_MOUSEMOVE, 0, 0, window, sheet, page, 0));
    first->takesMouse = true;
    EXPECT_TRUE(active.HandlePreviewMouse(WM_MOUSEMOVE, 0, 0, window, sheet, page, 0));

    const auto menu = VeskCOMPopupMenu::Create(context->GetActionContainer());
    for (const POINT point : {POINT{place.left, place.top}, {place.left - 1, place.top}})
        Root<Private::IPopupMenuFiller>().FillMenu(*menu.Get(), point, window, sheet, page);

    Elements().SetIncluded(second, false);
    Drawer().BeginPrinting();
    Drawer().EndPrinting();
    const std::string number = std::to_string(page);
    EXPECT_THAT(first->notes, ElementsAre("overlay " + number, "mouse " + number, "mouse " + number, "menu 2",
                                          "printing 1", "printing 0"));
    EXPECT_THAT(second->notes, ElementsAre("printing 1", "printing 0"));
}

} // namespace
