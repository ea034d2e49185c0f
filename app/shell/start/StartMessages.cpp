#include "app/shell/start/StartMessages.h"

#include "app/view/OpenFrames.h"
#include "app/view/options/RecentUsedBases.h"
#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/settings/SettingsTrouble.h"
#include "platform/system/Errors.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Session.h"
#include "strings/EngineText.h"
#include "strings/StartText.h"

#include <iostream>

void ShowStartMessage(StartMessage message, const std::wstring& detail) {
    if (OpenFrames::Instance().IsUnseen())
        std::cerr << WideToAnsi(LoadStringResource(static_cast<UINT>(message)) + L"\n" + detail) << std::endl;
    else
        ShowResourceMessage(static_cast<UINT>(message), EngineText::kProgramName,
                            detail.empty() ? nullptr : detail.c_str());
}

void ShowCityNotFound(const std::wstring& text) {
    const std::wstring city = RecentUsedBases::GetCity(text);
    ShowStartMessage(StartMessage::BaseNotStarted,
                     LoadStringResource(StartText::kCityNotFound) + L"\n" + (city.empty() ? L"" : city + L"\n") + text);
}

void ShowNoCityAtAll() {
    MessageBoxW(nullptr, LoadStringResource(StartText::kNoCity).c_str(),
                LoadStringResource(StartText::kNoCityTitle).c_str(), MB_TASKMODAL | MB_ICONERROR);
}

static std::wstring Describe(const Platform::SettingsTrouble& unsaved) {
    return unsaved.file + L"\n" + Platform::ErrorText(unsaved.error);
}

bool ShowSettingsTrouble() {
    if (OpenFrames::Instance().IsUnseen())
        return false; // it waits for who can tell the user
    const auto trouble = Platform::TakeSettingsTrouble();
    if (trouble && trouble->wasDamaged)
        ShowStartMessage(StartMessage::SettingsDamaged, trouble->file);
    else if (trouble)
        ShowStartMessage(StartMessage::SettingsNotSaved, Describe(*trouble));
    return trouble.has_value();
}

void SaveSettingsAtEnd() {
    const auto triesAgain = [](const Platform::SettingsTrouble& unsaved) {
        if (OpenFrames::Instance().IsUnseen())
            return false;
        const std::wstring question = LoadStringResource(static_cast<UINT>(StartMessage::SettingsNotSaved)) + L"\n" +
                                      Describe(unsaved) + L"\n\n" + LoadStringResource(StartText::kSaveSettingsAgain);
        return MessageBoxW(nullptr, question.c_str(), LoadStringResource(EngineText::kProgramName).c_str(),
                           MB_TASKMODAL | MB_YESNO | MB_ICONWARNING) == IDYES;
    };
    while (const auto unsaved = Platform::SaveUnsavedSettings())
        if (!triesAgain(*unsaved))
            break;
    ShowSettingsTrouble();
}

bool IsDisplayNamed() {
    const char* display = std::getenv("DISPLAY");
    return display && *display;
}

bool RequireUser() {
    if (HasUser())
        return true;
    std::cerr << WideToAnsi(LoadStringResource(StartText::kNoDisplay)) << std::endl;
    EndSession(); // nobody is to be asked anything
    return false;
}
