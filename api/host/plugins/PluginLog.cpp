#include "api/host/plugins/PluginLog.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"

namespace {

std::wstring CaughtReason() {
    try {
        throw;
    } catch (const std::exception& error) {
        return AnsiToWide(error.what());
    } catch (...) {
        return L"unknown exception";
    }
}

} // namespace

void LogPluginFailure(std::wstring_view descriptorPath, std::wstring_view reason) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"PluginManager") << descriptorPath << ": " << reason;
}

void LogCaughtPluginFailure(std::wstring_view descriptorPath, std::wstring_view activity) {
    LogPluginFailure(descriptorPath, std::wstring(activity) + L" failed: " + CaughtReason());
}
