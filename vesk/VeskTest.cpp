#include "api/host/BaseReference.h"
#include "core/file/UniqueHandle.h"
#include "core/registry/SettingsKeys.h"
#include "map/ui/testing/MapCities.h"
#include "platform/sync/Sync.h"
#include "testing/OutputOf.h"
#include "testing/SessionBus.h"
#include "testing/VirtualDisplay.h"
#include "update/engine/testing/TestStore.h"
#include "vesk/testing/Process.h"

#include <gmock/gmock.h>

#include <csignal>
#include <list>

namespace {

namespace fs = std::filesystem;
using jqMap::TestMap;
using Testing::Eventually;
using testing::HasSubstr;
using Testing::WriteCity;

/// Each test's programs have settings of their own. Until they get a display, theirs can't be reached, and message
/// boxes go to their output.
class Vesk : public testing::Test {
protected:
    Vesk() {
        const std::string home =
            Testing::ScratchFolder() / testing::UnitTest::GetInstance()->current_test_info()->name();
        fs::create_directories(home);
        environment = {"HOME=" + home, "DISPLAY=:65000"};
    }

    void TearDown() override { processes.clear(); }

    /// For the programs that start from now on.
    void UseNewDisplay() {
        const Testing::VirtualDisplay& display = displays.emplace_back();
        environment.back() = "DISPLAY=" + display.Run("printf %s $DISPLAY");
    }

    Process& Start(std::vector<std::string> arguments, const fs::path& folder = "/") {
        arguments.insert(arguments.begin(), Testing::BuildPath("bin/vesk"));
        return processes.emplace_back(arguments, environment, folder);
    }

    /// On the newest display.
    bool Shows(const Process& program, const std::string& title) const {
        const std::string search = "xdotool search --onlyvisible --all --pid " + std::to_string(program.Id()) +
                                   " --name '" + title + "' 2>/dev/null";
        return Eventually([&] { return !displays.back().Run(search).empty(); });
    }
    bool Runs(const Process& program) const { return Shows(program, " — Velm"); }

    std::vector<std::string> environment;
    std::list<Testing::VirtualDisplay> displays;
    std::list<Process> processes;
};

TEST_F(Vesk, FailuresAreToldInRussian) {
    const std::string text = Testing::WriteScratchFile("text.jqdat", "no city");
    const std::string whole = Testing::ReadBytes(WriteCity("whole.jqdat"));
    const std::string cut = Testing::WriteScratchFile("cut.jqdat", whole.substr(0, whole.size() / 2));
    const std::tuple<std::vector<std::string>, int, std::string> cases[] = {
        {{}, 1, "Не найдено ни одной базы города"},
        {{"city.jqdat", "--png"}, 2, "Неизвестный параметр"},
        {{"/NOUPDATE", "/no/such.jqdat"}, 1, "не является файлом данных города:\n/no/such.jqdat"},
        {{text}, 1, "Ошибка запуска базы города"},
        {{cut}, 1, "Velm: "},
        {{WriteCity("mapless.jqdat", {1, 2, 3})}, 1, "Запуск программы невозможен"},
        {{"-separate", WriteCity("good.jqdat"), "!fnid"}, 1, "Неизвестная команда"},
    };
    for (const auto& [arguments, exitCode, message] : cases) {
        Process& program = Start(arguments);
        EXPECT_EQ(program.Wait(), exitCode) << message;
        const std::string output = program.Output();
        EXPECT_THAT(output, HasSubstr(message));
        EXPECT_EQ(output.find("Velm: ", 1), output.npos) << "more than one box: " << output;
    }
}

TEST_F(Vesk, WaitsWhileUpdatesAreInstalled) {
    const Tesvil::unique_handle started(CreateEventW(nullptr, TRUE, TRUE, L"Global\\VeskUpdateStarted"));
    const Tesvil::unique_handle access(CreateMutexW(nullptr, TRUE, L"Global\\VeskUpdateAccess"));
    UseNewDisplay();
    Process& program = Start({WriteCity("city.jqdat")});
    EXPECT_TRUE(Shows(program, "^Velm$"));

    // What a run that has died leaves behind.
    ReleaseMutex(access.get());
    EXPECT_TRUE(Runs(program));
}

TEST_F(Vesk, TheSessionsEndClosesInOrderSoThatTheCityOpensAgain) {
    // The failing start makes a city known that would be the first choice.
    Start({WriteCity("known.jqdat", {1, 2, 3})}).Wait();
    const fs::path city = WriteCity("used.jqdat");
    UseNewDisplay();
    for (const std::vector<std::string>& arguments : {std::vector<std::string>{city}, {}}) {
        Process& program = Start(arguments);
        ASSERT_TRUE(Runs(program)) << program.Output();
        EXPECT_TRUE(program.HasOpen(city));
        EXPECT_TRUE(Tesvil::unique_handle(OpenMutexW(SYNCHRONIZE, FALSE, L"Local\\Vesk")));
        program.Signal(SIGTERM);
        EXPECT_EQ(program.Wait(), 0);
    }
}

TEST_F(Vesk, HelpOnTheFirstDialogLiesAboveIt) {
    const std::string good = WriteCity("good.jqdat");
    const std::string cut = Testing::WriteScratchFile("cut.jqdat", Testing::ReadBytes(good).substr(0, 1000));
    UseNewDisplay();
    const Testing::VirtualDisplay& display = displays.back();
    display.StartWindowManager();
    Process& first = Start({good});
    ASSERT_TRUE(Runs(first));
    first.Signal(SIGTERM);
    first.Wait();

    const Process& program = Start({cut});
    // A window that has just appeared doesn't have the keys yet.
    const std::string titleOfFocus = "test \"$(xdotool getwindowfocus getwindowname)\" = ";
    display.RunUntilDone(titleOfFocus + "Velm && xdotool key Return");
    display.RunUntilDone(titleOfFocus + "'Открыть базу города' && xdotool key F1");
    ASSERT_TRUE(Shows(program, "Справка Velm"));
    const std::string uppermost = "xprop -id $(xprop -root _NET_CLIENT_LIST_STACKING | sed 's/.*[ ,]//') _NET_WM_NAME";
    EXPECT_TRUE(Eventually([&] { return display.Run(uppermost).find("Справка") != std::string::npos; }));
}

TEST_F(Vesk, WritesToNoFileThroughMemoryWhereAFullDiskWouldEndIt) {
    UseNewDisplay();
    const Process& program = Start({WriteCity("city.jqdat")});
    ASSERT_TRUE(Runs(program));
    EXPECT_EQ(Testing::OutputOf("grep 'rw-s.* " + Testing::ScratchFolder().native() + "' /proc/" +
                                std::to_string(program.Id()) + "/maps"),
              "");
}

TEST_F(Vesk, SaysWhenItCanShowNothingAndEnds) {
    const std::string city = WriteCity("city.jqdat");
    for (const char* display : {"DISPLAY=:65000", "DISPLAY="}) {
        environment.back() = display;
        Process& program = Start({city});
        EXPECT_EQ(program.Wait(), 1) << display;
        EXPECT_THAT(program.Output(), HasSubstr("экран недоступен"));
    }
}

TEST_F(Vesk, AnUpdateWithoutWindowsAsksNothing) {
    Testing::WriteScratchFile("AnUpdateWithoutWindowsAsksNothing/.config", "no settings can be saved");
    UseNewDisplay();
    Process& program = Start({"-install_updates"});
    EXPECT_EQ(program.Wait(), 0);
}

TEST_F(Vesk, AnUpdateWithoutWindowsWaitsForNoServerOnceTheSessionHasEnded) {
    Testing::UpdateServer server(Testing::UpdateServer::SampleTree(1), 2);
    server.Tell("* silent");
    Testing::UseServer(server.Url());
    UseNewDisplay();
    environment = {environment.back()}; // and with the settings of this process
    Process& program = Start({"-install_updates"});
    ASSERT_TRUE(Eventually([&] { return !server.TakeRequests().empty(); }));
    const auto end = std::chrono::steady_clock::now();
    displays.back().Kill();
    EXPECT_EQ(program.Wait(), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - end, std::chrono::seconds(30)); // it would wait for a minute
}

TEST_F(Vesk, WhatWasCopiedOutlivesTheProgram) {
    UseNewDisplay();
    const Testing::VirtualDisplay& display = displays.back();
    display.Run('\'' + Testing::SourcePath("vesk/testing/clipboard_manager.py").string() + "' >/dev/null 2>&1");
    Process& program = Start({Testing::SampleTownPath()});
    const auto holdsText = [&] { return display.Run("xclip -o -selection clipboard 2>/dev/null") == "abc"; };
    ASSERT_TRUE(Eventually([&] { return display.Run("xdotool key F8 ctrl+a a b c ctrl+a ctrl+c"), holdsText(); }));
    program.Signal(SIGTERM);
    program.Wait();
    EXPECT_TRUE(holdsText());
}

TEST_F(Vesk, RunsOnceOnEachDisplay) {
    const Testing::SessionBus bus;
    const std::string city = WriteCity("city.jqdat"), other = WriteCity("other.jqdat");
    UseNewDisplay();
    Process& first = Start({city});
    ASSERT_TRUE(Runs(first));
    const std::string firstDisplay = environment.back();

    UseNewDisplay();
    Process& second = Start({city});
    ASSERT_TRUE(Runs(second));
    EXPECT_EQ(Start({other}).Wait(), 0);
    EXPECT_TRUE(Eventually([&] { return second.HasOpen(other); }));
    EXPECT_FALSE(first.HasOpen(other));

    environment.back() = "DISPLAY=";
    EXPECT_EQ(Start({other}).Wait(), 1);
    environment.back() = firstDisplay + ".0";
    EXPECT_EQ(Start({other}).Wait(), 0);
    EXPECT_TRUE(Eventually([&] { return first.HasOpen(other); }));
}

TEST_F(Vesk, ASecondStartHandsItsCityToTheFirst) {
    const Testing::SessionBus bus;
    UseNewDisplay();
    Process& first = Start({WriteCity("first.jqdat")});
    ASSERT_TRUE(Runs(first)) << first.Output();

    const fs::path other = WriteCity("другая папка/\"второй\" город.jqdat");
    EXPECT_EQ(Start({"-NoUpdate", other.filename()}, other.parent_path()).Wait(), 0);
    EXPECT_TRUE(Eventually([&] { return first.HasOpen(other); }));

    EXPECT_EQ(Start({}).Wait(), 0);
    EXPECT_EQ(Start({"/no/such.jqdat"}).Wait(), 0);
    EXPECT_TRUE(Shows(first, "^Velm$"));
    EXPECT_TRUE(Runs(Start({"-Separate", other})));
    EXPECT_TRUE(first.IsRunning());
}

TEST_F(Vesk, CitiesOfSeparateStartsOpenBesideEachOther) {
    constexpr const wchar_t* kPlace = L"LastWindowRectangle";
    UseNewDisplay();
    environment = {environment.back()}; // and with the settings of this process
    VeskCommon::OpenSettingsKeyWrite()->SetQword(kPlace, 0x02BC'0384'0064'0064); // {100, 100, 900, 700}
    const std::string city = WriteCity("city.jqdat");
    for (const char* corner : {"X=100\nY=100\n", "X=132\nY=132\n", "X=164\nY=164\n"}) {
        const Process& program = Start({"-Separate", city});
        ASSERT_TRUE(Runs(program));
        EXPECT_THAT(displays.back().Run("xdotool search --onlyvisible --all --pid " + std::to_string(program.Id()) +
                                        " --name ' — Velm' getwindowgeometry --shell"),
                    HasSubstr(corner));
    }
    VeskCommon::OpenSettingsKeyWrite()->SetQword(kPlace, 0);
}

TEST_F(Vesk, FiveStartsAtOnceLeaveOneProcessAndSoDoesAStartAfterAKill) {
    const Testing::SessionBus bus;
    UseNewDisplay();
    const std::string city = WriteCity("city.jqdat");
    std::vector<Process*> starts;
    for (int count = 0; count < 5; ++count)
        starts.push_back(&Start({city}));

    ASSERT_TRUE(Eventually([&] { return std::ranges::count_if(starts, &Process::IsRunning) == 1; }));
    Process& survivor = **std::ranges::find_if(starts, &Process::IsRunning);
    for (Process* start : starts)
        EXPECT_TRUE(start == &survivor ? Runs(*start) : start->Wait() == 0) << start->Output();

    survivor.Signal(SIGKILL);
    survivor.Wait();
    EXPECT_TRUE(Runs(Start({city})));
}

/// The program on a display of 1280 by 800, with a map that was left at 1:5000. There the house lies 76 pixels to the
/// right of the map's centre and below it, and measures 45 by 30. Places are told from the centre.
class VeskOnADisplay : public Vesk {
protected:
    static constexpr std::uint32_t kRoof = 0xC8AA8C, kGround = 0xF0E8D8, kMeasuredLine = 0x59D229;
    static constexpr int kMapWidth = 959;

    void SetUp() override {
        constexpr int kHalfWidth = kMapWidth / 2 * 132;
        const auto [x, y] = TestMap::kCentre;
        Testing::StoreExtent(L"city.jqdat", {x - kHalfWidth, y - 1, x + kHalfWidth, y + 1});
        environment = {"DISPLAY=" + display.Run("printf %s $DISPLAY")};
        Start({WriteCity("city.jqdat")});
        ASSERT_TRUE(ShowsHouse(76, 76, 45));
    }

    std::uint32_t PixelAt(int x, int y) const { return display.PixelAt(centre.x + x, centre.y + y); }

    bool Shows(int x, int y, std::uint32_t colour) const {
        return Eventually([&] { return PixelAt(x, y) == colour; });
    }

    /// The roof's edges are where they would be for a house of that size there.
    bool ShowsHouse(int x, int y, int width) const {
        return Shows(x - width / 2 + 5, y, kRoof) && Shows(x + width / 2 - 5, y, kRoof) &&
               Shows(x - width / 2 - 5, y, kGround) && Shows(x + width / 2 + 5, y, kGround);
    }

    std::string To(int x, int y) const {
        return " mousemove " + std::to_string(centre.x + x) + " " + std::to_string(centre.y + y) + " ";
    }

    /// Then takes the pointer out of the way.
    void Do(const std::string& input) const { display.Run("xdotool " + input + To(-380, 250)); }

    Testing::VirtualDisplay display;
    const POINT centre{800, 477};
};

TEST_F(VeskOnADisplay, DragWheelAndKeysMoveTheMap) {
    Do(To(-240, -100) + "mousedown 1" + To(-290, -120) + To(-340, -150) + "mouseup 1");
    ASSERT_TRUE(ShowsHouse(-24, 26, 45));
    Do(To(-24, 26) + "click 4");
    ASSERT_TRUE(ShowsHouse(-24, 26, 75));
    Do("key Left");
    ASSERT_TRUE(ShowsHouse(6, 26, 75));

    // A frame half as wide as the map, drawn from its middle.
    const int half = kMapWidth / 4;
    Do("keydown Shift_L" + To(6, 26) + "mousedown 1" + To(6 + half, 52) + "mouseup 1 keyup Shift_L");
    ASSERT_TRUE(ShowsHouse(0, 0, 151));
}

TEST_F(VeskOnADisplay, AKeyLeadsToMeasuringAndEscapeTakesItBack) {
    Do("key F6");
    Do(To(60, -80) + "click 1" + To(260, -80) + "click 1");
    ASSERT_TRUE(Shows(90, -80, kMeasuredLine));
    Do("key Escape");
    EXPECT_TRUE(Shows(90, -80, kGround));
}

TEST_F(VeskOnADisplay, TheMenuOpensOverTheMapAndTakesKeys) {
    display.Run("xdotool" + To(20, 20) + "click 3");
    ASSERT_TRUE(Eventually([&] { return PixelAt(76, 76) != kRoof; }));
    Do("key Escape");
    ASSERT_TRUE(ShowsHouse(76, 76, 45));

    // Its first item shows the whole map, where the house is 5 pixels wide.
    display.Run("xdotool" + To(20, 20) + "click 3");
    ASSERT_TRUE(Eventually([&] { return PixelAt(76, 76) != kRoof; }));
    Do("key Down Return");
    EXPECT_TRUE(Shows(8, 8, kRoof));
}

TEST_F(VeskOnADisplay, WhenItGoesTheProgramEndsInOrder) {
    display.Run("xdotool" + To(20, 20) + "click 3"); // a menu is open
    display.Kill();
    Process& program = processes.back();
    EXPECT_EQ(program.Wait(), 0) << program.Output();

    UseNewDisplay();
    Process& next = Start({});
    ASSERT_TRUE(Runs(next)) << next.Output();
    EXPECT_TRUE(next.HasOpen(Testing::ScratchFolder() / "city.jqdat"));
}

/// A desktop with a window manager, whose tray stands in the top left corner. The user wants minimising to the tray.
class VeskInTheTray : public Vesk {
protected:
    static constexpr std::uint32_t kAccent = 0x17798A;

    void SetUp() override {
        VeskCommon::OpenSettingsKeyWrite()->SetDword(L"MinimizeToTray", 1);
        environment = {"DISPLAY=" + display.Run("printf %s $DISPLAY")};
        display.StartWindowManager();

        program = &Start({WriteCity("city.jqdat")});
        ASSERT_TRUE(Eventually(
            [&] { return !(frame = display.Run("xdotool search --onlyvisible --name 'city.* Velm'")).empty(); }));
        frame.pop_back();
        // It claims the focus when it comes up, which would undo a request to minimise it. After that it is painted.
        constexpr POINT kSelectedTab{110, 28};
        ASSERT_TRUE(Eventually([&] { return FramePixelAt(kSelectedTab) == kAccent; }));
    }

    /// Below the title that the window manager draws.
    std::uint32_t FramePixelAt(POINT place) const {
        std::istringstream corner(display.Run("xwininfo -id " + frame + " | awk '/Absolute/ { print $NF }'"));
        int x = 0, y = 0;
        corner >> x >> y;
        return display.PixelAt(x + place.x, y + place.y);
    }

    Process& StartTray() {
        return processes.emplace_back(
            std::vector<std::string>{"/usr/bin/trayer", "--edge", "top", "--align", "left", "--widthtype", "request"},
            environment, "/");
    }

    bool Prints(const std::string& command, const std::string& text) const {
        return Eventually([&] { return display.Run(command).find(text) != std::string::npos; });
    }

    /// "Normal", "Iconic" while it is in the task bar, and "Withdrawn" while it is nowhere.
    bool FrameBecomes(const std::string& state) const {
        return Prints("xprop -id " + frame + " WM_STATE | sed 's/not found/Withdrawn/'", state);
    }

    /// A frame that is still claiming the focus undoes the first request.
    bool MinimisedFrameBecomes(const std::string& state) const {
        return Prints("xdotool windowminimize " + frame + "; sleep 0.1; xprop -id " + frame +
                          " WM_STATE | sed 's/not found/Withdrawn/'",
                      state);
    }

    bool IsIconShown() const {
        return Eventually([&] { return display.PixelAt(4, 13) == kAccent; });
    }

    /// At the icon, with a row for the city and one for the exit.
    bool IsMenuShown() const {
        return Eventually([&] { return display.PixelAt(15, 65) == 0xFFFFFF; });
    }

    Testing::VirtualDisplay display;
    Process* program = nullptr;
    std::string frame;
};

TEST_F(VeskInTheTray, TaskBarsGroupWindowsUnderTheNameThatUsersKnow) {
    const std::string leader = "$(xprop -id " + frame + " WM_CLIENT_LEADER | grep -o 0x.*)";
    EXPECT_TRUE(Prints("xprop -id " + leader + " WM_NAME", "\"Velm\""));
}

TEST_F(VeskInTheTray, AMinimisedFrameIsHiddenOnlyWhileThereIsATray) {
    ASSERT_TRUE(MinimisedFrameBecomes("Iconic"));
    Process& tray = StartTray();
    ASSERT_TRUE(FrameBecomes("Withdrawn"));
    tray.Signal(SIGKILL);
    ASSERT_TRUE(FrameBecomes("Iconic"));
}

TEST_F(VeskInTheTray, ATrayThatDestroysTheIconWithItselfHarmsNobody) {
    Process& tray = StartTray();
    ASSERT_TRUE(MinimisedFrameBecomes("Withdrawn"));
    display.RunUntilDone("xdotool search --onlyvisible --class trayer windowclose");
    ASSERT_TRUE(FrameBecomes("Iconic")) << program->Output();
    tray.Signal(SIGKILL);
    StartTray();
    EXPECT_TRUE(FrameBecomes("Withdrawn"));
    EXPECT_TRUE(IsIconShown());
}

TEST_F(VeskInTheTray, TheIconBringsTheFrameBackAndItsMenuEndsTheProgram) {
    StartTray();
    ASSERT_TRUE(IsIconShown());
    ASSERT_TRUE(MinimisedFrameBecomes("Withdrawn"));
    display.Run("xdotool mousemove 12 12 click --repeat 2 --delay 50 1");
    ASSERT_TRUE(FrameBecomes("Normal"));

    ASSERT_TRUE(MinimisedFrameBecomes("Withdrawn"));
    display.Run("xdotool click 3");
    ASSERT_TRUE(IsMenuShown());
    display.Run("xdotool mousemove 60 28 click 1");
    ASSERT_TRUE(FrameBecomes("Normal"));

    ASSERT_TRUE(MinimisedFrameBecomes("Withdrawn"));
    display.Run("xdotool mousemove 12 12 click 3");
    ASSERT_TRUE(IsMenuShown());
    display.Run("xdotool mousemove 60 65 click 1");
    EXPECT_EQ(program->Wait(), 0);
}

} // namespace
