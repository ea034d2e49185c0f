#include "feedback/editors/AskToSave.h"

#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"

int Feedback::AskToSave(HWND dialog) {
    constexpr UINT kTextQuestion = 52206;
    return MessageBoxW(dialog, LoadStringResource(kTextQuestion).c_str(), GetWindowTextW(dialog).c_str(),
                       MB_YESNOCANCEL | MB_ICONQUESTION);
}
