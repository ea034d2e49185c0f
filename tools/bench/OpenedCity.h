#pragma once

#include "tools/bench/Benchmark.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <memory>

namespace Bench {

/// The city in the program's frame, which no display shows.
class OpenedCity {
public:
    explicit OpenedCity(const City& city);
    ~OpenedCity();

    BaseViewThreadContext& Context() { return *m_context; }
    VeskBaseViewFrame& Frame() const;

private:
    std::unique_ptr<BaseViewThreadContext> m_context;
};

} // namespace Bench
