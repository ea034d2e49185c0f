#include "data/testing/TestCity.h"
#include "map/view/testing/TestMap.h"
#include "testing/VirtualDisplay.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/wait.h>

namespace {

using jqMap::TestMap;
using Testing::Eventually;
using testing::HasSubstr;

std::string Quoted(const std::filesystem::path& path) {
    return "'" + path.string() + "'";
}

std::string Program() {
    return Quoted(Testing::BuildPath("bin/vesk"));
}

std::filesystem::path WriteCity(std::vector<std::uint8_t> map) {
    VeskData::data_file_content content{.header = {.name = L"Вельск"}};
    content.parts[std::string(VeskData::kMapPart)] = std::move(map);
    return WideToUtf8(VeskData::ScratchDataFile(encode_data_file(content)));
}

struct Outcome {
    int status;
    std::string output;
};

Outcome RunWithoutDisplay(const std::string& arguments) {
    const auto log = Testing::ScratchFolder() / "output";
    const int status =
        std::system(("env -u DISPLAY " + Program() + " " + arguments + " >" + Quoted(log) + " 2>&1").c_str());
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, Testing::ReadBytes(log)};
}

TEST(Vesk, WithoutADisplayTheWindowIsDrawnBesideTheCity) {
    const auto city = WriteCity(TestMap().Write());
    const auto picture = city.parent_path() / "vesk.png", chosen = city.parent_path() / "карта.png";
    const Outcome outcome = RunWithoutDisplay(Quoted(city));
    EXPECT_EQ(outcome.status, 0);
    EXPECT_THAT(outcome.output, HasSubstr("экран недоступен"));
    EXPECT_THAT(outcome.output, HasSubstr(picture.string()));

    EXPECT_EQ(RunWithoutDisplay(Quoted(city) + " --png " + Quoted(chosen)).output, chosen.string() + "\n");
    EXPECT_EQ(Testing::ReadBytes(chosen), Testing::ReadBytes(picture));
    EXPECT_THAT(Testing::ReadBytes(picture), testing::StartsWith("\x89PNG"));
}

TEST(Vesk, FailuresAreToldInRussian) {
    const std::tuple<std::string, int, const char*> cases[] = {
        {"", 2, "Запуск"},
        {"city.jqdat --png", 2, "Запуск"},
        {"/no/such.jqdat", 1, "не найден"},
        {Quoted(Testing::WriteScratchFile("text.jqdat", "no city")), 1, "Не удалось открыть город"},
        {Quoted(WriteCity({1, 2, 3})), 1, "Не удалось открыть город"},
        {Quoted(WriteCity(TestMap().Write())) + " --png /no/such.png", 1, "Не удалось записать"}};
    for (const auto& [arguments, status, text] : cases) {
        const Outcome outcome = RunWithoutDisplay(arguments);
        EXPECT_EQ(outcome.status, status) << arguments;
        EXPECT_THAT(outcome.output, HasSubstr(text));
    }
}

/// The program on a display of 1280 by 800, with the map's centre at (640, 400). At its start scale the house lies
/// 76 pixels to the right of that and below it, and measures 45 by 30.
class VeskOnADisplay : public testing::Test {
protected:
    static constexpr std::uint32_t kRoof = 0xC8AA8C, kGround = 0xF0E8D8, kMeasuredLine = 0x59D229;

    void SetUp() override {
        const std::string start = Program() + " " + Quoted(WriteCity(TestMap().Write())) + " >/dev/null 2>&1 & echo $!";
        process = std::stoi(display.Run(start));
        ASSERT_TRUE(Shows(716, 476, kRoof));
    }

    void TearDown() override {
        if (process > 0)
            kill(process, SIGKILL);
    }

    bool Shows(int x, int y, std::uint32_t colour) const {
        return Eventually([&] { return display.PixelAt(x, y) == colour; });
    }

    /// The roof's edges are where they would be for a house of that size there.
    bool ShowsHouse(int x, int y, int width) const {
        return Shows(x - width / 2 + 5, y, kRoof) && Shows(x + width / 2 - 5, y, kRoof) &&
               Shows(x - width / 2 - 5, y, kGround) && Shows(x + width / 2 + 5, y, kGround);
    }

    /// Then takes the pointer out of the way.
    void Do(const std::string& input) const { display.Run("xdotool " + input + " mousemove 200 700"); }

    Testing::VirtualDisplay display;
    int process = 0;
};

TEST_F(VeskOnADisplay, DragWheelKeysAndFrameMoveTheMap) {
    Do("mousemove 400 300 mousedown 1 mousemove 350 280 mousemove 300 250 mouseup 1");
    ASSERT_TRUE(ShowsHouse(616, 426, 45));
    Do("mousemove 616 426 click 4");
    ASSERT_TRUE(ShowsHouse(616, 426, 75));
    Do("key Left");
    ASSERT_TRUE(ShowsHouse(646, 426, 75));
    Do("keydown Shift_L mousemove 358 400 mousedown 1 mousemove 934 452 mouseup 1 keyup Shift_L");
    ASSERT_TRUE(ShowsHouse(640, 400, 151));
    Do("key BackSpace");
    ASSERT_TRUE(ShowsHouse(646, 426, 75));
}

TEST_F(VeskOnADisplay, TheMenuLeadsToMeasuringAndEscapeTakesItBack) {
    const auto shown = [&] { return display.PixelAt(400, 300) != kGround; };
    ASSERT_FALSE(shown());
    display.Run("xdotool mousemove 290 280 click 3");
    ASSERT_TRUE(Eventually(shown));
    Do("key Down Down Down Return");
    ASSERT_TRUE(Shows(400, 300, kGround));

    Do("mousemove 700 320 click 1 mousemove 900 320 click 1");
    ASSERT_TRUE(Shows(730, 320, kMeasuredLine));
    Do("key Escape");
    EXPECT_TRUE(Shows(730, 320, kGround));
}

} // namespace
