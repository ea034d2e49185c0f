#include "tools/bench/Benchmark.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <map>
#include <stdexcept>

#include <malloc.h>
#include <sys/resource.h>

namespace Bench {
namespace {

std::map<std::string, Benchmark::Function>& Benchmarks() {
    static std::map<std::string, Benchmark::Function> benchmarks;
    return benchmarks;
}

constexpr double kMegabyte = 1 << 20;

double PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss * 1024 / kMegabyte;
}

double ResetPeak() {
    // Memory that earlier work has freed would hide what comes now.
    malloc_trim(0);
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

void Run(const City& city, const std::vector<std::string>& names) {
    for (const std::string& name : names)
        if (!Benchmarks().contains(name))
            throw std::invalid_argument("no benchmark named " + name);
    for (const auto& [name, function] : Benchmarks()) {
        if (!names.empty() && std::ranges::count(names, name) == 0)
            continue;
        std::printf("%s\n", name.c_str());
        function(city);
    }
}

} // namespace Bench
