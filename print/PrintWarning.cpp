#include "print/PrintWarning.h"

#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"

void ShowPrintWarning(UINT text) {
    MessageBoxW(GetActiveWindow(), LoadStringResource(text).c_str(), nullptr, MB_OK | MB_ICONWARNING);
}
