#include "core/log/Level.h"

#include "core/Exceptions.h"

namespace VeskLog {

LevelSet AllLevels() {
    return {TRACE, INFO, ERROR, FATAL};
}

std::wstring_view LevelName(lvl level) {
    switch (level) {
    case TRACE: return L"TRACE";
    case INFO: return L"INFO ";
    case ERROR: return L"ERROR";
    case FATAL: return L"FATAL";
    }
    throw Tesvil::exception("lvl_name cant find name for log level");
}

} // namespace VeskLog
