#pragma once

#include "core/log/Log.h"

#include <exception>

inline void LogPrinterError(std::string_view text) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Printing") << text;
}

/// What the work throws is logged, and goes no further.
template <class Work>
void LogFailureOf(Work&& work) {
    try {
        work();
    } catch (const std::exception& error) {
        LogPrinterError(error.what());
    }
}
