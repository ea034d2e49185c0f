#include "ui/help/CHelpSvc.h"

#include "chm/ChmWriter.h"
#include "core/text/Conversion.h"
#include "platform/html/HtmlCheck.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowParts.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/help/CHelpRefFile.h"
#include "ui/help/window/HelpAddress.h"

#include <gmock/gmock.h>

#include <regex>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST(HelpAddress, LinksStayInsideTheFile) {
    const std::pair<const wchar_t*, HelpAddress> cases[] = {
        {L"b.html", {L"/firms/b.html", L""}},
        {L" ..\\pictures/./x.png?v=2 ", {L"/pictures/x.png", L""}},
        {L"/index.html#top", {L"/index.html", L"top"}},
        {L"#%D1%8F", {L"/firms/a.html", L"я"}},
        {L"../../../%2e%2e/etc/passwd", {L"/etc/passwd", L""}},
        {L"my%20%FF.htm", {L"/firms/my я.htm", L""}},
        {L"100%.htm%2", {L"/firms/100%.htm%2", L""}},
    };
    for (const auto& [link, address] : cases) {
        EXPECT_FALSE(IsOutsideLink(link)) << link;
        EXPECT_EQ(ResolveHelpLink(L"/firms/a.html", link), address) << link;
    }
    for (const wchar_t* link :
         {L"http://a.test", L" mailto:a@b", L"//a.test/x", L"file:///etc/passwd", L"ms-its:a.chm::/b"})
        EXPECT_TRUE(IsOutsideLink(link)) << link;
}

std::shared_ptr<const std::string> SampleHelp() {
    const auto local = Testing::WriteScratchFile("local.css", "#first {display: none}");
    ChmWriter writer(L"index.html");
    writer.Add(L"index.html", "<title>A &amp; B</title><link rel=stylesheet href='" + local.string() +
                                  "'><a id=first href='sub/long.html#middle'>one</a>");
    writer.Add(
        L"sub/long.html",
        WideToCp1251(L"<title>Длинная</title><link rel=stylesheet href=../look.css><p id=top>верх<p id=hidden>нет"
                     L"<div class=gap></div><h2><a name=middle id=m></a><b id=heading>середина</b></h2>"
                     L"<div class=gap></div><a id=end href=../index.html>конец</a>"));
    writer.Add(L"look.css", ".gap {height: 2000px} #hidden {display: none}");
    return std::make_shared<std::string>(writer.Write());
}

class HelpViewer : public testing::Test {
protected:
    std::wstring Title() const { return GetWindowTextW(help->GetWindow()); }

    /// The ids of the elements that are in sight.
    static std::vector<std::wstring> Shown() {
        WindowParts parts;
        SendMessageW(GetFocus(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        std::vector<std::wstring> ids;
        for (const WindowPart& part : parts)
            if (!IsRectEmpty(&part.rect))
                ids.push_back(part.anchor);
        return ids;
    }

    /// What the user is told while nobody is there to answer.
    static std::string Told(const std::function<bool()>& show) {
        testing::internal::CaptureStderr();
        const bool shown = show();
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_EQ(shown, told.empty()) << told;
        return told;
    }

    std::shared_ptr<CHelpSvc> help = std::make_shared<CHelpSvc>();
};

TEST_F(HelpViewer, FollowsLinksAndComesBackToWhereThePageWasLeft) {
    TestDrive drive;
    const auto withAlt = [&](int key) {
        drive.PressKey(VK_MENU);
        drive.TapKey(key);
        drive.ReleaseKey(VK_MENU);
    };
    ASSERT_TRUE(help->ShowHelpImage(nullptr, SampleHelp()));
    drive.Settle();
    EXPECT_EQ(Title(), L"A & B — Реклама в Velm");
    EXPECT_THAT(Shown(), ElementsAre(L"first")) << "a page must not read the user's files";

    drive.TapKey(VK_TAB);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(Title(), L"Длинная — Реклама в Velm");
    EXPECT_THAT(Shown(), ElementsAre(L"heading"));
    drive.TapKey(VK_HOME);
    EXPECT_THAT(Shown(), ElementsAre(L"top"));
    drive.TapKey(VK_END);

    withAlt(VK_LEFT);
    withAlt(VK_LEFT);
    EXPECT_THAT(Shown(), ElementsAre(L"first"));
    withAlt(VK_RIGHT);
    EXPECT_THAT(Shown(), ElementsAre(L"end"));

    // The page that is shown makes no second step in the history.
    help->ShowHelpImage(L"sub/long.html#middle", SampleHelp());
    drive.TapKey(VK_BACK);
    EXPECT_THAT(Shown(), ElementsAre(L"first"));

    drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(help->GetWindow(), nullptr);
    EXPECT_TRUE(help->ShowHelpImage(L"sub/long.html", SampleHelp()));
    EXPECT_TRUE(IsWindowVisible(help->GetWindow()));

    drive.Settle();
    withAlt(VK_F4);
    EXPECT_EQ(help->GetWindow(), nullptr);
}

TEST_F(HelpViewer, TellsWhatIsWrongAndKeepsThePage) {
    const std::string whole = *SampleHelp();
    const auto show = [&](const wchar_t* topic, const std::string& bytes) {
        return Told([&] { return help->ShowHelp(topic, Testing::WriteScratchFile("помощь.chm", bytes)); });
    };

    // No vesk.chm lies beside the tests.
    EXPECT_THAT(Told([&] { return CHelpRefFile("").ShowTopic(*help, L"advertising.html"); }),
                HasSubstr("Отсутствует файл справки программы"));
    EXPECT_THAT(show(nullptr, "no help"), HasSubstr("повреждён"));
    EXPECT_THAT(show(L"absent.html", whole), HasSubstr("Этой страницы нет"));
    EXPECT_EQ(help->GetWindow(), nullptr);

    EXPECT_EQ(show(L"", whole), "");
    EXPECT_THAT(show(L"sub/long.html", whole.substr(0, whole.size() - 1)), HasSubstr("повреждён"));
    EXPECT_EQ(Title(), L"A & B — Справка Velm");
}

TEST_F(HelpViewer, AFilesNameMayEndWithAPage) {
    const std::string file = Testing::WriteScratchFile("помощь.chm", *SampleHelp()).string() + "::/sub/long.html";
    EXPECT_TRUE(help->ShowHelp(nullptr, file));
    EXPECT_EQ(Title(), L"Длинная — Справка Velm");
    EXPECT_TRUE(help->ShowHelp(L"index.html", file));
    EXPECT_EQ(Title(), L"A & B — Справка Velm");
}

TEST_F(HelpViewer, ShowsADamagedFileOrTellsOfIt) {
    const std::string whole = Testing::ReadBytes(Testing::BuildPath("bin/vesk.chm"));
    for (unsigned seed = 0; seed < Testing::DamageRounds(40); ++seed) {
        const auto image = std::make_shared<std::string>(Testing::Damaged(whole, seed));
        Told([&] { return help->ShowHelpImage(seed % 2 ? L"map.html#menu" : nullptr, image); });
    }
}

TEST_F(HelpViewer, TheWindowGoesWithTheServiceUnlessItIsKept) {
    for (const bool keep : {false, true}) {
        help = std::make_shared<CHelpSvc>();
        help->ShowHelpImage(nullptr, SampleHelp());
        const HWND window = help->GetWindow();
        if (keep)
            help->KeepHelpWindow();
        help.reset();
        EXPECT_EQ(IsWindow(window), keep);
        SendMessageW(window, WM_CLOSE, 0, 0);
    }
}

using HelpMenu = FrameFixture;

TEST_F(HelpMenu, APluginsEntryOpensItsFileInTheViewer) {
    Ribbon().AddPluginHelp(L"Заметки", AnsiToWide(Testing::WriteScratchFile("notes.chm", *SampleHelp()).string()),
                           nullptr);
    const AppMenu& plugins = Ribbon().GetHelpMenu().GetSubMenu(AppMenuPlace::kPluginHelp, 0, 0);
    PostMessageW(Frame().Handle(), WM_COMMAND, plugins.GetItems().at(0)->GetControl()->GetID(), 0);
    Idle();
    EXPECT_EQ(GetWindowTextW(context->GetHelp()->GetWindow()), L"A & B — Справка Velm");
}

TEST(ProgramHelp, UsesOnlyKnownStylesAndItsLinksLeadSomewhere) {
    const auto folder = Testing::SourcePath("vesk/help");
    const std::regex link(R"((?:href|src)="([^"#]*)#?([^"]*)\")");
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        if (file.path().extension() == ".png")
            continue;
        SCOPED_TRACE(file.path());
        const std::string text = Testing::ReadBytes(file);
        EXPECT_THAT(FindDroppedStyles((file.path().extension() == ".css" ? "<style>" : "") + text), testing::IsEmpty());

        for (std::sregex_iterator found(text.begin(), text.end(), link), end; found != end; ++found) {
            const std::string target = Testing::ReadBytes(folder / found->str(1));
            EXPECT_THAT(target, HasSubstr(found->length(2) ? "id=\"" + found->str(2) + '"' : ""));
        }
    }
}

} // namespace
