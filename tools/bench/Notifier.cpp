#include "tools/bench/Benchmark.h"
#include "tools/bench/Screen.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

#include <cstdio>
#include <fstream>
#include <thread>
#include <unistd.h>

namespace Bench {
namespace {

/// It comes after a minute.
constexpr std::chrono::seconds kUntilFirstCheckIsOver{75};
constexpr std::chrono::seconds kIdleTime{30};

std::string ReadStatistics(int process, const char* name) {
    std::string text;
    std::getline(std::ifstream("/proc/" + std::to_string(process) + '/' + name), text, '\0');
    return text;
}

/// In milliseconds, since the process was started.
double ProcessorTime(int process) {
    long inProgram = 0, inSystem = 0;
    std::sscanf(ReadStatistics(process, "stat").c_str(), "%*d %*s %*c %*d %*d %*d %*d %*d %*u %*u %*u %*u %*u %ld %ld",
                &inProgram, &inSystem);
    return double(inProgram + inSystem) * 1000 / sysconf(_SC_CLK_TCK);
}

void ReportMemory(int process) {
    long all = 0, resident = 0, ofFiles = 0;
    std::sscanf(ReadStatistics(process, "statm").c_str(), "%ld %ld %ld", &all, &resident, &ofFiles);
    const double pagesInMegabyte = double(1 << 20) / getpagesize();
    std::printf(
        "  own memory (aim: 30 MB): %.1f MB, and %.1f MB of files, most of them libraries that others use too\n",
        (resident - ofFiles) / pagesInMegabyte, ofFiles / pagesInMegabyte);
}

/// No foreign server is to be asked.
void NameDeadServer() {
    UpdateUtil::RegistryHelper::SetUseDefaultServers(false);
    UpdateUtil::RegistryHelper::WriteCustomServers(
        std::make_shared<std::vector<std::wstring>>(1, L"http://127.0.0.1:1/ver3"));
}

void MeasureNotifier(const City&) {
    NameDeadServer();
    const Screen screen;
    const SessionBus bus;
    const Child notifier({BesideThisProgram("VelmTrayNotifier")});
    std::this_thread::sleep_for(kUntilFirstCheckIsOver);
    const double untilNow = ProcessorTime(notifier.Id());
    std::this_thread::sleep_for(kIdleTime);
    const double idle = ProcessorTime(notifier.Id()) - untilNow;

    ReportMemory(notifier.Id());
    std::printf("  processor time: %.0f ms until the first check is over, then %.0f ms in %d s\n", untilNow, idle,
                static_cast<int>(kIdleTime.count()));
}

const Benchmark kNotifier("notifier", MeasureNotifier);

} // namespace
} // namespace Bench
