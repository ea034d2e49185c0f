#include "tray/TrayNotifyCommandLine.h"

#include "core/text/RussianCase.h"

void TrayNotifyCommandLine::ParseParam(const std::wstring& argument) {
    const bool isSwitch = argument.starts_with(L'-') || argument.starts_with(L'/');
    m_delayedStart |= isSwitch && EqualNoCase(std::wstring_view(argument).substr(1), L"delayed_start");
}
