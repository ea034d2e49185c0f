#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Hosts.h"
#include "update/centre/lists/PackageValues.h"
#include "update/centre/lists/PackagesHTMLView.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using Tracker = PackageStatesTracker;

namespace {

/// The page with one package in the list of that name, and that package also among those in the store.
std::wstring MakePage(HtmlUi::PageId page, const std::string& list, Tracker::StateType state) {
    Tracker::PackageCurrentState row{.state = state, .done = 50};
    row.package.fullName = "Walks-1.0";
    row.package.parsedName.name = "Walks";
    row.package.title = L"Прогулки <и> походы";
    row.package.issue = L"1.0";
    row.package.dataSize = 200;
    HtmlGen::SimpleArrayHost<Tracker::PackageCurrentState> packages(list, {row}, GetStateValue);
    HtmlGen::SimpleArrayHost<Tracker::PackageCurrentState> stored("PackagesState", {row}, GetStateValue);
    HtmlGen::ComplexHost host(&packages, &stored);
    const std::wstring text = HtmlGen::Generator(&host).Generate(GetUpdatePages().ReadPage(page));
    return text.substr(text.find(L"<body>"));
}

TEST(UpdatePages, TheDownloadTellsEachStateInWordsAndPictures) {
    const std::tuple<Tracker::StateType, std::wstring, std::wstring> cases[] = {
        {Tracker::WaitingForDownload, L"", L""},
        {Tracker::Downloading, L"Загружается", L"DownloadProgress16.gif"},
        {Tracker::Unpacking, L"Обработка", L"DownloadProgress16.gif"},
        {Tracker::Downloaded, L"Ожидает установки", L""},
        {Tracker::Installing, L"Устанавливается", L"DownloadProgress16.gif"},
        {Tracker::Complete, L"Установлен", L""},
        {Tracker::DownloadFailed, L"Ошибка загрузки", L"DownloadProgress16_red.gif"},
        {Tracker::UnpackFailed, L"Ошибка обработки", L"DownloadError16.png"},
        {Tracker::InstallFailed, L"Ошибка установки", L"DownloadError16.png"},
    };
    for (const auto& [state, word, picture] : cases) {
        const std::wstring page = MakePage(HtmlUi::PageId::Downloads, "Downloads.Packages", state);
        EXPECT_THAT(page, HasSubstr(L"<td class=\"size\">" + word + L"</td>")) << state;
        EXPECT_THAT(page, HasSubstr(picture.empty() ? L"<td class=\"mark\"></td>" : L"<img src=\"" + picture)) << state;
        EXPECT_THAT(page, HasSubstr(L"id=\"percent:Walks-1.0\">25%<"));
        EXPECT_THAT(page, HasSubstr(L"Прогулки &lt;и&gt; походы (1.0)"));
    }
}

TEST(UpdatePages, TheListTellsWhatLiesInTheStore) {
    const auto makeList = [](const std::string& list, Tracker::StateType state) {
        return MakePage(HtmlUi::PageId::Packages, list, state);
    };
    EXPECT_THAT(makeList("NewInstalls.PluginPackages", Tracker::WaitingForDownload),
                HasSubstr(L">Загружено 50 Б</td>"));
    EXPECT_THAT(makeList("Updates.ShellPackages", Tracker::Downloaded), HasSubstr(L">Ожидает установки</td>"));
    EXPECT_THAT(makeList("Updates.ShellPackages", Tracker::Complete),
                AllOf(HasSubstr(L"Есть обновление (200 Б)"), HasSubstr(L"id=\"pkgdate:Walks-1.0\">1.0<")));

    const std::wstring installed = makeList("Installed.BasePackages", Tracker::Complete);
    EXPECT_THAT(installed, AllOf(HasSubstr(L"ActualPack.png"), Not(HasSubstr(L"checkbox"))));
    EXPECT_THAT(installed, Not(HasSubstr(L"Новое программное обеспечение")));
}

} // namespace
