#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Bench {

/// The city to measure on. Both paths are UTF-8.
struct City {
    std::string path; ///< the data file
    std::string dump; ///< the folder with its rows as text
};

/// Durations in milliseconds.
class Samples {
public:
    /// Runs the work once and notes and returns how long it took.
    double Measure(const std::function<void()>& work);
    void Add(double time) { m_times.push_back(time); }

    double Percentile(double percent) const;
    double Median() const { return Percentile(50); }

private:
    std::vector<double> m_times;
};

/// Prints median, 95th percentile and maximum, and whether the median meets an aim in milliseconds.
void Report(const std::string& what, const Samples& ours, double aim = 0);
/// Prints the same for both sides, and how many times faster ours is.
void Report(const std::string& what, const Samples& ours, const std::string& rivalName, const Samples& rival,
            double aim = 0);

/// What the process has allocated and not freed.
double HeapMegabytes();

/// Of the memory that the process has resident, from the object's construction on.
class MemoryPeak {
public:
    MemoryPeak();

    /// How much more than at the start.
    double Megabytes() const;

private:
    const double m_start;
};

/// A benchmark. Each is a constant in a source of its own and registers itself:
///     const Benchmark kRoutes("routes", MeasureRoutes);
/// Its function throws when the two sides disagree on an answer.
class Benchmark {
public:
    using Function = void (*)(const City& city);

    Benchmark(const char* name, Function function);
};

/// Runs the named benchmarks, or all of them, each in a process and a home folder of its own. Whether all have
/// succeeded; throws for an unknown name.
bool Run(const City& city, const std::vector<std::string>& names);

} // namespace Bench
