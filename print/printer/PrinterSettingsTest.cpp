#include "print/printer/PrinterSettings.h"

#include "core/file/UniqueHandle.h"
#include "platform/drawing/Text.h"
#include "platform/printing/PrintDialogs.h"
#include "platform/text/CodePages.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Controls.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Messages.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "print/PrintWarning.h"
#include "strings/PrinterText.h"
#include "testing/ErrorOf.h"
#include "testing/PrintServer.h"
#include "testing/SlowAnswers.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using Testing::PrintServer;

namespace {

constexpr const wchar_t* kNoPrinter = L"Нет доступа к принтеру";
constexpr const wchar_t* kTooSmall = L"Область печати меньше минимально допустимой.";

/// Three pages with their numbers on them, of which the second is shown.
class NotingClient final : public IPrinterClient, private WTL::IPrintJobInfo {
public:
    std::vector<std::string> notes;
    const Tesvil::unique_handle slowPageDone{CreateEventW(nullptr, TRUE, FALSE, nullptr)};
    UINT brokenPage = 0;
    UINT slowPage = 0;

private:
    void OnPrinterChanged(HANDLE, const DEVMODEW&) override { notes.push_back("printer"); }
    void OnMarginsChanged() override { notes.push_back("margins"); }
    HWND GetFrameWindow() const override { return nullptr; }
    void RefreshMap() override { notes.push_back("map"); }
    IPrintJobInfo& GetPageSource() override { return *this; }
    UINT GetPageCount() override { return 3; }
    UINT GetCurrentPage() const override { return 2; }
    void BeginPrinting() override { notes.push_back("begin"); }
    void EndPrinting() override { notes.push_back("end"); }

    void BeginPrintJob(HDC) override {}
    void EndPrintJob(HDC, bool aborted) override { notes.push_back(aborted ? "aborted" : "printed"); }
    void PrePrintPage(UINT, HDC) override {}
    void PostPrintPage(UINT, HDC) override {}
    const DEVMODEW* GetNewDevModeForPage(UINT, UINT) override { return nullptr; }
    bool IsValidPage(UINT page) override { return page <= GetPageCount(); }

    bool PrintPage(UINT page, HDC dc) override {
        if (page == brokenPage)
            throw std::runtime_error("broken page");
        if (page == slowPage)
            WaitForSingleObject(slowPageDone.get(), INFINITE);
        return TextOutW(dc, 0, 0, std::to_wstring(page).c_str(), 1);
    }
};

class Settings : public testing::Test {
protected:
    Settings() {
        server.Start();
        settings.EnsurePrinter();
        settings.Register(client);
    }

    void OpenPrintDialog() {
        client.notes.clear();
        thread.Start([this] { settings.Print(client); });
    }

    void OpenPageSetup() {
        thread.Start([this] { settings.PageSetup(client); });
    }

    /// The control of the foreground dialog that has this caption.
    static HWND Control(std::wstring_view caption) {
        for (HWND child = GetWindow(GetForegroundWindow(), GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
            std::wstring text = GetWindowTextW(child);
            std::erase(text, L'&');
            if (text == caption)
                return child;
        }
        throw std::runtime_error("no control " + Platform::ToUtf8(caption));
    }

    void Click(std::wstring_view caption) {
        RECT rect;
        GetWindowRect(Control(caption), &rect);
        drive.Click({rect.left + 8, rect.top + 12});
    }

    void FocusAfter(std::wstring_view caption) {
        const HWND field = GetNextDlgTabItem(GetForegroundWindow(), Control(caption), FALSE);
        for (int turn = 0; turn < 20 && FocusedControl() != field; ++turn)
            drive.TapKey(VK_TAB);
    }

    void Enter(std::wstring_view caption, std::wstring_view text) {
        FocusAfter(caption);
        drive.TypeText(text);
    }

    HWND FocusedControl() {
        HWND focus = nullptr;
        thread.Run([&] { focus = GetFocus(); });
        return focus;
    }

    /// Closes the message box.
    std::wstring TakeMessage() {
        const std::wstring text = GetDlgItemTextW(GetForegroundWindow(), kMessageBoxTextId);
        drive.TapKey(VK_RETURN);
        return text;
    }

    UINT FaultOfDefaultPrinter() try {
        settings.CheckDefaultPrinter();
        return 0;
    } catch (int message) {
        return message;
    }

    static void SavePicture(const std::string& name) {
        if (const char* folder = std::getenv("VESK_PICTURES"))
            CaptureWindow(GetForegroundWindow()).SavePng(std::filesystem::path(folder) / name);
    }

    PrintServer server;
    NotingClient client;
    PrinterSettings settings;
    TestDrive drive;
    WindowThread thread;
};

TEST_F(Settings, TheDefaultPrinterIsChecked) {
    settings.Unregister(client);
    EXPECT_EQ(FaultOfDefaultPrinter(), 0u);
    server.Start(PrintServer::Queues::OnlyPhoto);
    EXPECT_EQ(FaultOfDefaultPrinter(), PrinterText::kNoUsablePaper);
    server.Start(PrintServer::Queues::None);
    EXPECT_EQ(FaultOfDefaultPrinter(), PrinterText::kNoPrinter);

    EXPECT_FALSE(settings.EnsurePrinter());
    EXPECT_EQ(Testing::ErrorOf([&] { settings.GetPrintableRect(); }), "Calc margins: printer is not defined");

    server.Start();
    EXPECT_EQ(FaultOfDefaultPrinter(), 0u);
    server.Stop();
    EXPECT_TRUE(settings.EnsurePrinter()) << "a second answer is needed";
}

TEST_F(Settings, ASlowServerHasTimeForEachAnswerAndIsAskedNothingTwice) {
    using namespace std::chrono_literals;
    settings.Unregister(client);
    const Testing::SlowAnswers answers(2s);
    EXPECT_EQ(FaultOfDefaultPrinter(), 0u);
    EXPECT_EQ(answers.Count(), 3) << "the default printer, its papers and its driver";
}

TEST_F(Settings, MarginsCountFromTheSheetAndMustLeaveRoom) {
    settings.SetMargins({1270, 6500, 200, 6500});
    EXPECT_EQ(settings.GetPrintableRect(), (RECT{182, 1417, 4725, 5363}));

    thread.Start([this] { settings.SetOrientation(DMORIENT_LANDSCAPE); });
    EXPECT_EQ(TakeMessage(), kTooSmall);
    thread.Start([this] { settings.SetPaperSize(FindPaper(settings.GetPrinter(), {990, 1500}, L"")); });
    EXPECT_EQ(TakeMessage(), kTooSmall);
    thread.Start([this] { settings.SetMargins({6250, 0, 6251, 0}); });
    EXPECT_EQ(TakeMessage(), kTooSmall);
    EXPECT_EQ(settings.GetPrintableRect(), (RECT{182, 1417, 4725, 5363}));

    settings.SetPaperSize(DMPAPER_A3);
    settings.SetOrientation(DMORIENT_LANDSCAPE);
    EXPECT_THAT(client.notes, ElementsAre("margins", "printer", "printer"));
}

TEST_F(Settings, PageSetupTakesOnlyWhatFits) {
    OpenPageSetup();
    SavePicture("page-setup.png");
    Enter(L"Левое", L"сорок");
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(Platform::ToUtf8(TakeMessage()), HasSubstr("в миллиметрах"));
    drive.TypeText(L"150");
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(TakeMessage(), kTooSmall);
    EXPECT_THAT(client.notes, IsEmpty());

    OpenPageSetup();
    FocusAfter(L"Бумага");
    drive.TapKey(VK_DOWN);
    Click(L"Горизонтальная");
    Enter(L"Нижнее", L"150,5");
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(settings.GetPaperSize(), DMPAPER_A3);
    EXPECT_EQ(settings.GetOrientation(), DMORIENT_LANDSCAPE);
    EXPECT_EQ(settings.GetMargins(), (RECT{1270, 1270, 1270, 15050}));
    EXPECT_THAT(client.notes, ElementsAre("printer", "map"));
}

TEST_F(Settings, ThePrintSystemMakesTheCopies) {
    OpenPrintDialog();
    SavePicture("print.png");
    Enter(L"Номера", L"1,4");
    Enter(L"Копии", L"2");
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(Platform::ToUtf8(TakeMessage()), HasSubstr("от 1 до 3"));
    drive.TypeText(L"1,3");
    Click(L"Разобрать по копиям");
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(client.notes, ElementsAre("printer", "begin", "printed", "end"));

    OpenPrintDialog();
    Enter(L"Номера", L"1,3");
    Enter(L"Копии", L"2");
    drive.TapKey(VK_RETURN);

    OpenPrintDialog();
    Click(L"Текущая");
    drive.TapKey(VK_RETURN);

    OpenPrintDialog();
    Click(L"Применить");
    EXPECT_THAT(client.notes, ElementsAre("printer"));

    OpenPrintDialog();
    drive.TapKey(VK_RETURN);

    std::vector<std::string> jobs;
    for (int job = 1; job <= server.JobCount(); ++job)
        jobs.push_back(server.Job(job).Text());
    EXPECT_THAT(jobs, ElementsAre("1 3", "1 3", "2", "1 2 3"));
    const auto copiesOf = [this](int job) {
        return server.Job(job).Attribute("copies") + ' ' + server.Job(job).Attribute("multiple-document-handling");
    };
    EXPECT_EQ(copiesOf(1), "2 separate-documents-collated-copies");
    EXPECT_EQ(copiesOf(2), "2 separate-documents-uncollated-copies");
    EXPECT_EQ(copiesOf(3), "1 separate-documents-uncollated-copies");
    EXPECT_EQ(server.Job(3).Attribute("job-name"), "Velm");
}

TEST_F(Settings, ThePrintersOwnFeaturesAreOfferedInItsWords) {
    OpenPrintDialog();
    Click(L"Свойства принтера…");
    SavePicture("features.png");
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(server.Job(1).Attribute("Duplex"), "DuplexNoTumble");
    EXPECT_EQ(server.Job(1).Attribute("InputSlot"), "");
    EXPECT_EQ(server.Job(1).Attribute("ColorModel"), "Gray");
}

TEST_F(Settings, FeaturesThatDoNotGoTogetherCannotBothBeChosen) {
    OpenPrintDialog();
    Click(L"Свойства принтера…");
    drive.TapKey(VK_END); // both sides, by the short edge
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_DOWN); // the lower tray
    SavePicture("forbidden.png");
    drive.TapKey(VK_RETURN);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(server.Job(1).Attribute("Duplex"), "DuplexTumble");
    EXPECT_EQ(server.Job(1).Attribute("InputSlot"), "");
}

TEST_F(Settings, PaperThatDoesNotGoWithTheFeaturesCannotBeChosen) {
    OpenPageSetup();
    Click(L"Свойства принтера…");
    drive.TapKey(VK_END); // both sides, which a postcard can't have
    drive.TapKey(VK_RETURN);
    FocusAfter(L"Бумага");
    drive.TapKey(VK_END);
    SavePicture("forbidden-paper.png");
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(settings.GetPaperSize(), DMPAPER_A3);
}

TEST_F(Settings, OtherSheetsThanThoseShownAreShownFirst) {
    settings.SetPaperSize(DMPAPER_A3);
    const auto printOnFirstPrinter = [this] {
        OpenPrintDialog();
        FocusAfter(L"Принтер");
        drive.TapKey(VK_HOME);
        drive.TapKey(VK_RETURN);
    };
    printOnFirstPrinter();
    EXPECT_THAT(Platform::ToUtf8(TakeMessage()), HasSubstr("«Laser» листы будут другими: бумага A4, листов 3"));
    EXPECT_THAT(client.notes, ElementsAre("printer"));
    EXPECT_EQ(server.JobCount(), 0);

    printOnFirstPrinter();
    EXPECT_EQ(server.Job(1).Text(), "1 2 3");

    for (const std::string paper : {"A5", "A4"}) { // The printer has no A3, and each time another default.
        Testing::WriteScratchFile(".cups/lpoptions", "Dest Laser media=" + paper + '\n');
        OpenPrintDialog();
        drive.TapKey(VK_RETURN);
        EXPECT_THAT(Platform::ToUtf8(TakeMessage()), HasSubstr("бумага " + paper));
    }
    Testing::WriteScratchFile(".cups/lpoptions", "");
    EXPECT_EQ(server.JobCount(), 1);
}

TEST_F(Settings, WhoDoesNotWaitForASlowPrinterGetsItsOwnPaper) {
    using namespace std::chrono_literals;
    settings.SetPaperSize(DMPAPER_A3);
    OpenPageSetup();
    const Testing::SlowAnswers answers(200ms);
    for (const int key : {VK_HOME, VK_RETURN})
        Platform::ReportInput({.message = WM_KEYDOWN, .window = GetForegroundWindow(), .code = key});
    drive.Settle();
    EXPECT_EQ(settings.GetDevMode().dmDeviceName, L"Laser");
    EXPECT_EQ(settings.GetPaperSize(), DMPAPER_A4);
}

TEST_F(Settings, APrinterComesBackAsTheUserHadIt) {
    using namespace std::chrono_literals;
    const auto press = [this](std::wstring_view caption, int key) {
        FocusAfter(caption);
        drive.TapKey(key);
    };
    const auto expectOfficeAsItWas = [this] {
        EXPECT_EQ(settings.GetDevMode().dmDeviceName, L"Office");
        EXPECT_EQ(settings.GetPaperSize(), DMPAPER_A3);
        EXPECT_THAT(settings.GetDevMode().dmFeatures, ElementsAre(Pair("Duplex", "DuplexNoTumble")));
    };
    settings.SetPaperSize(DMPAPER_A3);
    OpenPageSetup();
    Click(L"Свойства принтера…");
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    press(L"Принтер", VK_HOME); // which has no A3
    press(L"Бумага", VK_END);
    FocusAfter(L"Принтер");
    {
        const Testing::SlowAnswers answers(200ms);
        for (const int key : {VK_DOWN, VK_RETURN})
            Platform::ReportInput({.message = WM_KEYDOWN, .window = GetForegroundWindow(), .code = key});
        drive.Settle();
    }
    expectOfficeAsItWas();

    for (const int key : {VK_HOME, VK_DOWN}) {
        OpenPrintDialog();
        press(L"Принтер", key);
        drive.TapKey(VK_RETURN);
        EXPECT_THAT(Platform::ToUtf8(TakeMessage()), HasSubstr("листы будут другими"));
    }
    expectOfficeAsItWas();
}

TEST_F(Settings, PaperOutlastsAChangeOfPrinterAlsoWhereNoneWasWanted) {
    Testing::WriteScratchFile(".cups/lpoptions", "Default Laser\nDest Office media=A3\n");
    PRINTDLGEXW dialog{.Flags = PD_RETURNDC | PD_NOPAGENUMS};
    thread.Start([&] { PrintDlgExW(&dialog); });
    FocusAfter(L"Принтер");
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    DeleteDC(dialog.hDC);
    Testing::WriteScratchFile(".cups/lpoptions", "");
    EXPECT_EQ(dialog.devMode.dmDeviceName, L"Office");
    EXPECT_EQ(TakenPaper(dialog.devMode), DMPAPER_A4);
}

TEST_F(Settings, APrinterThatWasRemovedIsNotOfferedAgain) {
    server.Start(PrintServer::Queues::OnlyLaser);
    OpenPrintDialog();
    const HWND list = GetNextDlgTabItem(GetForegroundWindow(), Control(L"Принтер"), FALSE);
    EXPECT_EQ(SendMessageW(list, CB_GETCOUNT, 0, 0), 1);
    drive.TapKey(VK_ESCAPE);

    settings.Unregister(client);
    EXPECT_EQ(FaultOfDefaultPrinter(), 0u);
    EXPECT_EQ(settings.GetDevMode().dmDeviceName, L"Laser");
}

TEST_F(Settings, ALongJobShowsItsProgressAndCanBeCancelled) {
    client.slowPage = 2;
    OpenPrintDialog();
    drive.TapKey(VK_RETURN);
    drive.Advance(1000);
    SavePicture("progress.png");
    Control(L"Страница 2 из 3");
    Click(L"Отмена");
    Control(L"Печать отменяется");
    SetEvent(client.slowPageDone.get());
    drive.Settle();
    EXPECT_THAT(client.notes, ElementsAre("printer", "begin", "aborted", "end"));
    EXPECT_EQ(server.JobCount(), 0);
}

TEST_F(Settings, AFailedJobIsShownAndTheNextTryWorks) {
    const auto expectFailure = [this](const std::vector<std::string>& notes) {
        OpenPrintDialog();
        drive.TapKey(VK_RETURN);
        EXPECT_EQ(TakeMessage(), kNoPrinter);
        EXPECT_EQ(client.notes, notes);
    };
    client.brokenPage = 2;
    expectFailure({"printer", "begin", "aborted", "end"});
    client.brokenPage = 0;
    server.Start(PrintServer::Queues::Rejecting);
    expectFailure({"printer", "begin", "aborted", "end"});
    server.Stop();
    expectFailure({"printer", "begin", "aborted", "end"});

    server.Start();
    OpenPrintDialog();
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(server.JobCount(), 1);
}

} // namespace
