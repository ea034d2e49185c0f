#include "app/shell/start/StartMessages.h"

#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Session.h"

#include <iostream>

namespace {

constexpr UINT kTextProgramName = 128;
constexpr UINT kTextNoCity = 832;
constexpr UINT kTextNoCityCaption = 833;
constexpr UINT kTextCityNotFound = 50200;
constexpr UINT kTextNoDisplay = 50201;

} // namespace

void ShowStartMessage(StartMessage message, const std::wstring& detail) {
    ShowResourceMessage(static_cast<UINT>(message), kTextProgramName, detail.empty() ? nullptr : detail.c_str());
}

void ShowCityNotFound(const std::wstring& text) {
    ShowStartMessage(StartMessage::BaseNotStarted, LoadStringResource(kTextCityNotFound) + L"\n" + text);
}

void ShowNoCityAtAll() {
    MessageBoxW(nullptr, LoadStringResource(kTextNoCity).c_str(), LoadStringResource(kTextNoCityCaption).c_str(),
                MB_TASKMODAL | MB_ICONERROR);
}

void WarnOfMissingDisplay() {
    if (!HasUser())
        std::cerr << WideToAnsi(LoadStringResource(kTextNoDisplay)) << std::endl;
}
