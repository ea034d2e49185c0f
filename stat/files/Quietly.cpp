#include "stat/files/Quietly.h"

#include "core/log/Log.h"

void Stat::LogFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Statistics") << error.what();
}
