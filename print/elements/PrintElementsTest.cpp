#include "print/elements/PrintElements.h"

#include "api/idl/Bases.h"
#include "api/idl/PrintHidden.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/drawing/OwnedDC.h"
#include "directory/org/testing/OrgFixture.h"
#include "map/ui/RouteSearchState.h"
#include "platform/MulDiv.h"
#include "platform/printing/PrinterContexts.h"
#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/elements/DirectoryCellPrintElement.h"
#include "print/preview/VeskPrintPreviewComments.h"
#include "print/printer/PrinterJob.h"
#include "print/printer/PrinterSettings.h"
#include "testing/ErrorOf.h"
#include "testing/PrintServer.h"
#include "ui/frame/FrameModeSwitcher.h"

#include <sstream>

using namespace testing;
using namespace VeskCore;
using Customization = VeskHidden::IDirectoryPrintCustomizationViewCellController;
using Expandable = IDirectoryExpandableViewCellController;
using Information = Private::IPrintElementInformationInt;

namespace {

constexpr int kFinePicture = 580;
constexpr int kMapPicture = 200;
constexpr LONG kMarketStation = 1;

template <class Interface>
Interface& As(const PrintElementPtr& element) {
    return dynamic_cast<Interface&>(*element);
}

/// A plug-in's card, which offers a command as well.
class PrintableCell final
    : public ExtendedObject<TestCell, IDirectoryPrintableViewCellController, IPropertySet, Customization> {
public:
    using ExtendedObject::ExtendedObject;

    HRESULT get_CanPrint(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return canPrint; });
    }
    HRESULT MakePrintContent(BSTR* html) override { return printed == S_OK ? MakeContent(html) : printed; }
    HRESULT get_PrintImages(IRasterSet** given) override {
        return ApiCall(given, [&] { return images; });
    }
    HRESULT get_Property(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] { return isWide && BstrView(name) == L"Vesk.Print.WholeWidth"; });
    }
    HRESULT put_Property(BSTR, VARIANT) override { return E_NOTIMPL; }

    HRESULT SetPrintFeedback(IUnknown* given) override {
        feedback = QueryAs<VeskHidden::IPrintElementFeedback>(given);
        return S_OK;
    }
    HRESULT get_CommandCount(LONG* count) override {
        return ApiResult(count, [&] { return command ? 1 : 0; });
    }
    HRESULT GetCommand(LONG, IControlAppearance** given) override {
        return ApiResult(given, [&] { return command; });
    }

    bool canPrint = true;
    HRESULT printed = S_OK;
    HRESULT images = S_FALSE;
    bool isWide = false;
    ComPtr<TestCommand> command;
    ComPtr<VeskHidden::IPrintElementFeedback> feedback;
};

using PrintableCells = std::vector<ComPtr<PrintableCell>>;

class PrintableDirectory final : public TestDirectory {
public:
    explicit PrintableDirectory(PrintableCells cells) : TestDirectory(L"paper", L"1000"), m_cells(std::move(cells)) {}

    HRESULT Search(ICriteriaSet*, IDirectorySearchCursor** cursor) override {
        return ApiResult(cursor, [&] { return CreateCellCursor({m_cells.begin(), m_cells.end()}); });
    }

private:
    PrintableCells m_cells;
};

class CityReference final : public Object<IBaseReference> {
public:
    HRESULT get_Name(BSTR* name) override {
        return ApiResult(name, [] { return L"Город"; });
    }
    HRESULT get_IssueDate(DATE*) override { return E_NOTIMPL; }
    HRESULT get_FullName(BSTR* name) override {
        return ApiResult(name, [] { return L"Город (май 2024)"; });
    }
    HRESULT get_FullPath(BSTR* path) override {
        return ApiResult(path, [] { return AnsiToWide(Testing::SampleTownPath().string()); });
    }
};

class PrintElements : public OrgFixture {
protected:
    PrintElements() { server.Start(); }
    ~PrintElements() override {
        context->GetRuntimeOptions()->GetRouteTransportType()->Set(L"transport");
        context.reset();
        PrinterSettings::Instance().Close();
    }

    void ExpandAll() {
        for (const auto& cell : Cells()) {
            if (const auto expandable = cell.As<Expandable>())
                expandable->Expand();
        }
    }

    void ShowTransport() {
        Directories().ActivatePage(Directories().GetDirectory(DirectoryCollection::kTransportPageTag));
        ExpandAll();
    }

    void FindWay(const wchar_t* vehicle) {
        constexpr std::uint32_t kVillageStation = 8;
        constexpr std::uint32_t kCooperativeStation = 11;
        RouteStopList& stops = context->GetRouteSearchState().GetStopList();
        stops.SetTransportType(vehicle);
        stops.SetStart({.point = context->GetCity().GetStations().GetStationCentre(kVillageStation),
                        .name = L"Начало",
                        .title = L"Начало"});
        stops.SetFinish({.point = context->GetCity().GetStations().GetStationCentre(kCooperativeStation),
                         .name = L"Конец",
                         .title = L"Конец"});
        context->GetRouteSearchState().RunRouteSearch();
        Idle();
        ShowTransport();
    }

    PrintElementPtr ShowOnPage(PrintableCells cells) {
        const auto directory = MakeObject<PrintableDirectory>(std::move(cells));
        Tell(Directories().GetCOMObject(), &IDirectoryCollection::AddDirectory, directory);
        Search({{L"paper", 1}});
        Directories().ActivatePage(directory.As<IDirectory>());
        return CreateDirectoryPrintElement(Elements(), Directories());
    }

    PrintElementSet& Elements() const { return context->GetPrintContext().GetElementSet(); }

    /// All elements but the map's, made for this job: Elements() doesn't know them.
    Testing::PrintedJob Print() {
        const PrintElementPtr root = CreateMainPrintElement(Elements());
        const PrintElementPtr directory = CreateDirectoryPrintElement(Elements(), Directories());
        auto& document = As<Private::IPrintElementContainerInt>(root);
        for (const PrintElementPtr& element :
             {CreatePrintElementPrintAds(context->GetCity()),
              CreateCriteriaLinePrintElement(Directories(), As<Private::IPrintElementContainerInt>(directory)),
              directory, CreatePrintElementInformation(*context)})
            document.AddElement(element, true);

        PrinterSettings& settings = PrinterSettings::Instance();
        settings.EnsurePrinter();
        VeskPrintDrawer drawer(*context);
        drawer.SetRootElement(root);
        EXPECT_TRUE(PrinterJob(settings.GetDevMode(), drawer, L"Velm").StartRange(1, 99, 1, false));
        return server.Job(server.JobCount());
    }

    /// On a page of its own, in a strip that is as wide as the millimetres say.
    std::string Print(const PrintElementPtr& element, int width) {
        PrinterSettings& settings = PrinterSettings::Instance();
        settings.EnsurePrinter();
        const DEVMODEW mode = settings.GetDevMode();
        const OwnedDC dc(CreateDCW(mode.dmDeviceName, &mode));
        const DOCINFOW document{L"Velm"};
        EXPECT_TRUE(StartDocW(dc.get(), &document) && StartPage(dc.get()));
        element->CreatePrintJob(dc.get())->PrintPart(dc.get(), {0, 0, MulDiv(width, 6000, 254), 1000});
        EXPECT_TRUE(EndPage(dc.get()) && EndDoc(dc.get()));
        return server.Job(server.JobCount()).Text();
    }

    /// In dots per inch of paper.
    static std::set<int> ResolutionsOfPictures(const Testing::PrintedJob& job) {
        constexpr int kColumn = 13;
        std::set<int> resolutions;
        std::istringstream lines(job.Read("pdfimages -list"));
        for (std::string line; std::getline(lines, line);) {
            std::istringstream fields(line);
            const std::vector<std::string> words(std::istream_iterator<std::string>(fields), {});
            if (words.size() > kColumn && std::isdigit(words[0][0]))
                resolutions.insert(std::stoi(words[kColumn - 1]));
        }
        return resolutions;
    }

    Testing::PrintServer server;
};

TEST_F(PrintElements, CardsOfOrganisationsArePrintedWhileTheyAreOpen) {
    Find({{L"vesk_rub:idx", kPharmacies}, {L"vesk_name", L"аптека"}});
    const std::string closed = Print().Text();
    EXPECT_THAT(closed, AllOf(HasSubstr("Договор, гарантия"), Not(HasSubstr("sought")), Not(HasSubstr("аптека"))));

    Cards().at(0)->Expand();
    Cards().at(2)->Expand();
    const auto job = Print();
    EXPECT_THAT(job.Text(), AllOf(HasSubstr("sought ЗдравСтандарт, аптека"), HasSubstr("+7 (123) 597−33−25"),
                                  HasSubstr("Фердевия"), Not(HasSubstr("Ренририс"))));
    EXPECT_THAT(ResolutionsOfPictures(job), Each(Ge(kFinePicture)));
}

TEST_F(PrintElements, TransportIsPrintedWithoutTheLinksOfTheScreen) {
    Find({{L"vesk_station:idx", kMarketStation}});
    ShowTransport();
    const auto lines = Print();
    EXPECT_THAT(lines.Text(), AllOf(HasSubstr("5, Автобус"), HasSubstr("Малиновая улица - Базарная улица"),
                                    Not(HasSubstr("Показать"))));
    EXPECT_THAT(ResolutionsOfPictures(lines), Each(Ge(kFinePicture)));

    FindWay(L"transport");
    const auto way = Print();
    EXPECT_THAT(way.Text(), AllOf(HasSubstr("1 пересадка, 1 переход"), HasSubstr("Начало"), HasSubstr("От Проспект"),
                                  Not(HasSubstr("Показать"))));
    EXPECT_THAT(ResolutionsOfPictures(way), Each(Ge(kFinePicture)));

    FindWay(L"car");
    const auto drive = Print();
    EXPECT_THAT(drive.Text(),
                AllOf(HasSubstr("от Начало до Конец"), HasSubstr("Поверните направо"), HasSubstr("Приятной поездки!")));
    EXPECT_THAT(ResolutionsOfPictures(drive), AllOf(Contains(kMapPicture), Each(AnyOf(kMapPicture, Ge(kFinePicture)))));
}

TEST_F(PrintElements, EachPageHasTheAdvertTheCityAndItsNumber) {
    Find({{L"vesk_org_idx", kJeweller}});
    Follow(Cards().at(0), L"vesk_allfils");
    const auto job = Print();
    ASSERT_GT(job.PageCount(), 2);
    for (int page = 1; page <= job.PageCount(); ++page)
        EXPECT_THAT(job.Text(page), AllOf(StartsWith("Работаем"), EndsWith("Ольховец стр. " + std::to_string(page)),
                                          Not(HasSubstr("рассрочка. Пн"))))
            << "page " << page << " must not begin amid a branch";
}

TEST_F(PrintElements, TheFootOfANarrowPageHasTheCitysShortName) {
    const auto reference = MakeObject<CityReference>();
    BaseViewThreadContext city(reference.Get());
    const PrintElementPtr footer = CreatePrintElementInformation(city);
    EXPECT_EQ(Print(footer, 125), "Город (май 2024) стр. 1");
    EXPECT_EQ(Print(footer, 115), "Город стр. 1");
}

TEST_F(PrintElements, TheCommentIsPrintedAsItWasTyped) {
    const PrintElementPtr comment = CreateCommentPrintElement(context->GetPrintPreview());
    EXPECT_FALSE(comment->CreatePrintJob(nullptr));

    constexpr int kSet = 1064;
    constexpr int kEdit = 1067;
    const HWND bar = context->GetPrintPreview().GetComments().Handle();
    SetDlgItemTextW(bar, kEdit, L"Ёлка <b> & К°\r\nи пальма");
    SendMessageW(bar, WM_COMMAND, kSet, 0);
    EXPECT_EQ(Print(comment, 100), "Ёлка <b> & К° и пальма");
}

TEST_F(PrintElements, ADocumentOfOnePageHasNoNumber) {
    context->GetViewModeSwitch().SwitchMode(BaseFrameViewModePrintPreview);
    Idle();
    const DEVMODEW mode = PrinterSettings::Instance().GetDevMode();
    EXPECT_TRUE(PrinterJob(mode, context->GetPrintContext().GetDrawer(), L"Velm").StartRange(1, 99, 1, false));
    EXPECT_THAT(server.Job(server.JobCount()).Text(), EndsWith("Ольховец"));
}

TEST_F(PrintElements, TheUserDecidesWhetherPagesAreNumbered) {
    const PrintElementPtr footer = CreatePrintElementInformation(*context);
    auto& numbers = As<Information>(footer);
    numbers.SetShown(false, Information::Automatic);
    EXPECT_FALSE(numbers.IsShown());
    numbers.SetShown(true, Information::User);
    numbers.SetShown(false, Information::Automatic);
    EXPECT_TRUE(numbers.IsShown());
    EXPECT_EQ(Testing::ErrorOf([&] { As<Private::IPrintPreviewCustomCommandOwner>(footer).GetCustomCommand(1); }),
              "Invalid custom command index in HeaderPrintElement");
}

TEST_F(PrintElements, CardsThatCannotBePrintedAreLeftOut) {
    PrintableCells cells;
    for (int number = 0; number < 210; ++number)
        cells.push_back(MakeObject<PrintableCell>(std::to_wstring(number)));
    cells[0]->canPrint = false;
    cells[1]->printed = E_FAIL;
    cells[2]->images = E_NOTIMPL;
    cells[4]->isWide = true;

    const PrintElementPtr directory = ShowOnPage(cells);
    const auto& cards = As<Private::IPrintElementContainerInt>(directory);
    ASSERT_EQ(cards.GetElementCount(), 202);
    EXPECT_THAT(Print(cards.GetElement(201), 150), HasSubstr("201 из 207"));

    constexpr int kRoom = 4000;
    const OwnedDC dc(PrinterSettings::Instance().EnsurePrinter() ? PrinterSettings::Instance().CreateInfoContext()
                                                                 : nullptr);
    EXPECT_LT(cards.GetElement(0)->GetWidth(dc.get(), kRoom), kRoom / 10);
    EXPECT_EQ(cards.GetElement(1)->GetWidth(dc.get(), kRoom), kRoom);
    EXPECT_LT(directory->GetWidth(dc.get(), kRoom), kRoom / 10);

    const PrintElementPtr wide = CreateDirectoryCellPrintElement(L"<div style='width:150mm'></div>", nullptr, false);
    EXPECT_EQ(wide->GetWidth(dc.get(), kRoom / 2), kRoom / 2);
    EXPECT_GT(wide->GetWidth(dc.get(), kRoom), kRoom / 2);

    // It can be read, but not be laid out.
    std::wstring html;
    for (int part = 0; part < 500; ++part)
        html += L"<div style='height:50000px'>Карточка</div>";
    const PrintElementPtr endless = CreateDirectoryCellPrintElement(html, nullptr, true);
    endless->GetWidth(dc.get(), kRoom);
    EXPECT_THAT(Print(endless, 150), HasSubstr("слишком длинная для печати"));
}

TEST_F(PrintElements, CardsBringTheirCommandsAndTellOfChanges) {
    const PrintableCells cells{MakeObject<PrintableCell>(L"a"), MakeObject<PrintableCell>(L"b"),
                               MakeObject<PrintableCell>(L"c")};
    cells[0]->command = cells[1]->command = MakeObject<TestCommand>(L"details", L"1000Areas:0700");
    cells[2]->command = MakeObject<TestCommand>(L"other", L"1000Areas:0800");

    const PrintElementPtr directory = ShowOnPage(cells);
    auto& owner = As<Private::IPrintPreviewCustomCommandOwner>(directory);
    ASSERT_EQ(owner.GetCustomCommandCount(), 3);
    EXPECT_EQ(Ask(owner.GetCustomCommand(1).As<IControlAppearance>(), &IControlAppearance::get_Tag), L"other");
    EXPECT_EQ(Testing::ErrorOf([&] { owner.GetCustomCommand(3); }),
              "Invalid custom command index in DirectoryPrintElement");

    FrameModeSwitcher& mode = context->GetViewModeSwitch();
    EXPECT_EQ(cells[0]->feedback->Update(), E_FAIL);
    mode.SwitchMode(BaseFrameViewModePrintPreview);
    cells[1]->canPrint = false;
    EXPECT_EQ(cells[0]->feedback->Update(), S_OK);
    const PrintElementPtr shown = context->GetPrintContext().GetElementSet().GetDirectoryElement();
    EXPECT_EQ(As<Private::IPrintElementContainerInt>(shown).GetElementCount(), 2);
    mode.SwitchMode(BaseFrameViewModeStandard);
}

} // namespace
