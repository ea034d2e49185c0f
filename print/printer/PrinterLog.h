#pragma once

#include "core/log/Log.h"

inline void LogPrinterError(std::string_view text) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Printing") << text;
}
