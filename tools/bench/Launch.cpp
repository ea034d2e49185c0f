#include "tools/bench/Benchmark.h"
#include "tools/bench/Screen.h"

#include <optional>

namespace Bench {
namespace {

constexpr int kLaunchCount = 10;

void MeasureLaunch(const City& city) {
    const Screen screen;
    const SessionBus bus;
    // The first row lies below the busy indicator, the second below the dialog.
    const auto showsDialog = [&] { return screen.CountColours(0, Screen::kHeight / 2 + 100) > 3; };
    const auto showsMap = [&] { return screen.CountColours(Screen::kWidth / 4, Screen::kHeight * 3 / 4) > 5; };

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
