#include "ui/frame/view/TellFailure.h"

#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/windows/MessageBox.h"
#include "strings/EngineText.h"
#include "strings/FrameText.h"

void TellFailure(HWND owner, UINT text, const std::exception& error) {
    const std::wstring message =
        LoadStringResource(text) + L"\n\n" + LoadStringResource(FrameText::kDetails) + L" " + AnsiToWide(error.what());
    MessageBoxW(owner, message.c_str(), LoadStringResource(EngineText::kProgramName).c_str(), MB_OK | MB_ICONERROR);
}
