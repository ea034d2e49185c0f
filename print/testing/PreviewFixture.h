#pragma once

#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/layout/PrintTaskLayout.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterSettings.h"
#include "testing/PrintServer.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/testing/FrameFixture.h"

// All is inline, so that the tests of the folders above can use it too.

/// A document that fills each of its pages, and tells what it is asked for.
class TestDocument final : public VeskHidden::IPrintElement,
                           public Private::IPrintElementLayoutManagerInt,
                           public Private::IPreviewActiveElementInt,
                           public Private::IPopupMenuFiller {
public:
    int pageCount = 3;
    std::function<void(HDC dc, int page, const RECT& area)> draw = [](HDC, int, const RECT&) {};
    bool takesMouse = false;

    std::vector<std::string> notes;
    /// The request of that name throws.
    std::string fault;

    std::vector<std::string> TakeNotes() { return std::exchange(notes, {}); }

private:
    class Job final : public VeskHidden::IElementPrintJob {
    public:
        explicit Job(TestDocument& document) : m_document(document) {}

        RECT PrintPart(HDC dc, const RECT& area) override {
            m_document.Note("print " + std::to_string(++m_page));
            m_document.draw(dc, m_page, area);
            return area;
        }
        RECT MeasurePart(HDC, const RECT& area) override {
            ++m_page;
            return area;
        }
        bool HasMore() const override { return m_page < m_document.pageCount; }

    private:
        TestDocument& m_document;
        int m_page = 0;
    };

    void Note(const std::string& request) {
        notes.push_back(request);
        if (request == fault)
            throw std::runtime_error("a broken element");
    }

    int GetWidth(HDC, int availableWidth) override { return availableWidth; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override { return std::make_shared<Job>(*this); }

    void Place(HDC, const RECT& pageRect, const RECT&) override {
        Note("place");
        m_layout = std::make_shared<PrintTaskLayout>();
        for (int page = 1; page <= pageCount; ++page)
            m_layout->AddPlacement(this, page, pageRect, pageRect);
        m_layout->SetPageCount(pageCount);
    }
    int GetPageCount() const override { return m_layout ? m_layout->GetPageCount() : 0; }
    std::shared_ptr<const IPrintTaskLayout> GetTaskLayout() const override { return m_layout; }
    IPrintTaskLayoutManager* GetLayoutManager() const override { return nullptr; }
    void OnPlaced() override {}

    void DrawPreviewOverlay(HDC, const RECT&, const RECT&, int, int) override { Note("overlay"); }
    bool HandlePreviewMouse(UINT message, WPARAM, LPARAM, const RECT&, const RECT&, int, int) override {
        if (message == WM_LBUTTONDOWN)
            Note("press");
        return takesMouse;
    }
    void SetPrinting(bool) override {}

    void FillMenu(VeskCore::IControlSet&, POINT, const RECT&, const RECT&, int page) override {
        Note("menu " + std::to_string(page));
    }

    std::shared_ptr<PrintTaskLayout> m_layout;
};

/// The sample town in print preview, with a document of the test's.
class PreviewFixture : public FrameFixture {
protected:
    PreviewFixture() {
        server.Start();
        SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
        ShowDocument();
    }

    ~PreviewFixture() override {
        context.reset();
        PrinterSettings::Instance().Close();
    }

    void SwitchTo(VeskCore::BaseFrameViewMode mode) {
        context->GetViewModeSwitch().SwitchMode(mode);
        Idle();
    }

    /// In place of the town's.
    void ShowDocument() {
        Drawer().SetRootElement(document);
        View().Refresh();
        Idle();
    }

    VeskPrintPreview& Preview() const { return context->GetPrintPreview(); }
    VeskPrintPreviewView& View() const { return Preview().GetView(); }
    VeskPrintDrawer& Drawer() const { return context->GetPrintContext().GetDrawer(); }

    /// Of a place of the sheet: (0, 0) is its left upper corner and (1, 1) the opposite one.
    POINT OnScreen(double x, double y) const {
        const RECT sheet = View().GetPageRectOnScreen();
        POINT point{static_cast<LONG>(sheet.left + x * Width(sheet)), static_cast<LONG>(sheet.top + y * Height(sheet))};
        ClientToScreen(View().Handle(), &point);
        return point;
    }

    static void SavePicture(const std::string& name) {
        if (const char* folder = std::getenv("VESK_PICTURES"))
            CaptureScreen().SavePng(std::filesystem::path(folder) / name);
    }

    Testing::PrintServer server;
    const std::shared_ptr<TestDocument> document = std::make_shared<TestDocument>();
};
