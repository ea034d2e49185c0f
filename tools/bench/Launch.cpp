#include "tools/bench/Benchmark.h"
#include "tools/bench/Child.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>
#include <set>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Bench {
namespace {

constexpr int kLaunchCount = 10;
constexpr int kWidth = 1920;
constexpr int kHeight = 1080;

/// A black display whose pixels can be read from a file, for the programs that are started meanwhile.
class Screen {
public:
    Screen() {
        int ends[2];
        Require(pipe(ends) == 0, "can't make a pipe");
        m_server.emplace(std::vector<std::string>{"Xvfb", "-displayfd", std::to_string(ends[1]), "-noreset", "-br",
                                                  "-nocursor", "-fbdir", m_folder, "-screen", "0",
                                                  std::to_string(kWidth) + "x" + std::to_string(kHeight) + "x24"});
        close(ends[1]);
        std::string name = ":";
        for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';)
            name += digit;
        close(ends[0]);
        Require(name.size() > 1, "can't start a display");
        setenv("DISPLAY", name.c_str(), 1);
        // Or the toolkit starts helper programs on the bus.
        setenv("NO_AT_BRIDGE", "1", 1);
    }

    ~Screen() { unsetenv("DISPLAY"); }

    /// Of a row's pixels from there to the right edge. A window that is not painted yet has one or two.
    std::size_t CountColours(int left, int row) const {
        std::vector<std::uint32_t> pixels(kWidth - left);
        std::ifstream file(m_folder / "Xvfb_screen0", std::ios::binary);
        // The pixels are the end of the file.
        file.seekg(-std::streamoff(sizeof pixels[0]) * ((kHeight - row) * kWidth - left), std::ios::end);
        file.read(reinterpret_cast<char*>(pixels.data()), pixels.size() * sizeof pixels[0]);
        return std::set(pixels.begin(), pixels.end()).size();
    }

private:
    const fs::path m_folder = std::getenv("HOME");
    std::optional<Child> m_server;
};

void MeasureLaunch(const City& city) {
    const Screen screen;
    const SessionBus bus;
    // The first row lies below the busy indicator, the second below the dialog.
    const auto showsDialog = [&] { return screen.CountColours(0, kHeight / 2 + 100) > 3; };
    const auto showsMap = [&] { return screen.CountColours(kWidth / 4, kHeight * 3 / 4) > 5; };

    Samples verifying, toDialog, toMap, secondStart;
    for (int launch = 0; launch <= kLaunchCount; ++launch) {
        Await([&] { return !showsDialog() && !showsMap(); });
        std::optional<Child> program;
        Samples unused;
        (launch == 0 ? verifying : toMap).Measure([&] {
            (launch == 0 ? unused : toDialog).Measure([&] {
                program.emplace(std::vector{ProgramPath(), city.path});
                Await(showsDialog);
            });
            Await(showsMap);
        });
        secondStart.Measure([&] { Require(Child({ProgramPath(), city.path}).Wait(), "the second start has failed"); });
    }

    Report("launch to the start-up dialog", toDialog, 150);
    Report("launch to the first map, verifying the file", verifying);
    Report("launch to the first map", toMap, 1000);
    Report("a second start", secondStart, 100);
}

const Benchmark kLaunch("launch", MeasureLaunch);

} // namespace
} // namespace Bench
