#include "tools/bench/Benchmark.h"

#include "platform/system/FreeMemory.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>

#include <malloc.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Bench {
namespace {

std::map<std::string, Benchmark::Function>& Benchmarks() {
    static std::map<std::string, Benchmark::Function> benchmarks;
    return benchmarks;
}

/// Keeps a benchmark away from the user's settings, display and running program.
class ScratchHome {
public:
    ScratchHome() {
        if (!mkdtemp(m_path.data()))
            throw std::runtime_error("can't make a scratch folder");
        for (const char* name : {"HOME", "VESK_MACHINE_FOLDER", "VESK_OBJECTS_FOLDER"})
            setenv(name, m_path.c_str(), 1);
        for (const char* name :
             {"DISPLAY", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR", "DBUS_SESSION_BUS_ADDRESS"})
            unsetenv(name);
    }

    ~ScratchHome() {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

private:
    std::string m_path = std::filesystem::temp_directory_path() / "bench-XXXXXX";
};

int RunHere(const std::string& name, Benchmark::Function function, const City& city) try {
    std::printf("%s\n", name.c_str());
    const ScratchHome home;
    function(city);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "bench: %s: %s\n", name.c_str(), error.what());
    return 1;
}

/// Else it would find the window, the settings and the memory as those before it have left them.
bool RunInOwnProcess(const std::string& name, Benchmark::Function function, const City& city) {
    const pid_t process = fork();
    if (process == 0)
        std::exit(RunHere(name, function, city));
    int status = 0;
    return process > 0 && waitpid(process, &status, 0) == process && status == 0;
}

constexpr double kMegabyte = 1 << 20;

double PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss * 1024 / kMegabyte;
}

double ResetPeak() {
    // Memory that earlier work has freed would hide what comes now.
    ReturnFreeMemory();
    std::ofstream("/proc/self/clear_refs") << "5";
    return PeakMegabytes();
}

} // namespace

double Samples::Measure(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    m_times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    return m_times.back();
}

double Samples::Percentile(double percent) const {
    std::vector<double> sorted = m_times;
    std::ranges::sort(sorted);
    return sorted.at(std::min(sorted.size() - 1, static_cast<std::size_t>(sorted.size() * percent / 100)));
}

void Report(const std::string& what, const Samples& ours, double aim) {
    std::printf("  %-48s median %9.3f ms   95%% %9.3f ms   max %9.3f ms", what.c_str(), ours.Median(),
                ours.Percentile(95), ours.Percentile(100));
    if (aim != 0)
        std::printf("   aim %g ms%s", aim, ours.Median() > aim ? ": MISSED" : "");
    std::putchar('\n');
    std::fflush(stdout);
}

void Report(const std::string& what, const Samples& ours, const std::string& rivalName, const Samples& rival,
            double aim) {
    Report(what, ours, aim);
    Report("  " + rivalName, rival);
    std::printf("  %-48s median %9.1f x    95%% %9.1f x\n", "  ours is faster by", rival.Median() / ours.Median(),
                rival.Percentile(95) / ours.Percentile(95));
}

double HeapMegabytes() {
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) / kMegabyte;
}

MemoryPeak::MemoryPeak() : m_start(ResetPeak()) {}

double MemoryPeak::Megabytes() const {
    return PeakMegabytes() - m_start;
}

Benchmark::Benchmark(const char* name, Function function) {
    Benchmarks()[name] = function;
}

bool Run(const City& city, const std::vector<std::string>& names) {
    for (const std::string& name : names)
        if (!Benchmarks().contains(name))
            throw std::invalid_argument("no benchmark named " + name);
    bool succeeded = true;
    for (const auto& [name, function] : Benchmarks())
        if (names.empty() || std::ranges::count(names, name) != 0)
            succeeded &= RunInOwnProcess(name, function, city);
    return succeeded;
}

} // namespace Bench
