#include "plugins/layers/dialogs/NumberField.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Windows.h"

#include <algorithm>
#include <climits>
#include <cwchar>

namespace LumoLayer {

int NumberIn(HWND field) {
    return static_cast<int>(std::min(std::wcstol(GetWindowTextW(field).c_str(), nullptr, 10), long{INT_MAX}));
}

bool KeepWithin(HWND field, int lowest, int highest) {
    const int number = NumberIn(field);
    if (number >= lowest && number <= highest)
        return false;
    const std::wstring text = std::to_wstring(std::clamp(number, lowest, highest));
    SetWindowTextW(field, text.c_str());
    SendMessageW(field, EM_SETSEL, number < lowest ? 0 : text.size(), static_cast<LPARAM>(text.size()));
    return true;
}

} // namespace LumoLayer
