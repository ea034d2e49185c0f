#include "feedback/editors/AskToSave.h"

#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "strings/FeedbackEditorText.h"

int Feedback::AskToSave(HWND dialog) {
    return MessageBoxW(dialog, LoadStringResource(FeedbackEditorText::kSaveChanges).c_str(),
                       GetWindowTextW(dialog).c_str(), MB_YESNOCANCEL | MB_ICONQUESTION);
}
