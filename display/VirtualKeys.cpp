#include "display/VirtualKeys.h"

#include "platform/windows/Input.h"
#include "platform/windows/MessageCodes.h"
#include "platform/windows/controls/Letters.h"

#include <gdk/gdk.h>
#include <vector>

namespace Platform {
namespace {

/// Keys that type nothing go by their meaning, which the user may have moved and Num Lock changes.
constexpr std::pair<unsigned, int> kBySymbol[] = {{GDK_KEY_BackSpace, VK_BACK},
                                                  {GDK_KEY_Tab, VK_TAB},
                                                  {GDK_KEY_ISO_Left_Tab, VK_TAB},
                                                  {GDK_KEY_Return, VK_RETURN},
                                                  {GDK_KEY_KP_Enter, VK_RETURN},
                                                  {GDK_KEY_Escape, VK_ESCAPE},
                                                  {GDK_KEY_space, VK_SPACE},
                                                  {GDK_KEY_Menu, VK_APPS},
                                                  {GDK_KEY_Shift_L, VK_SHIFT},
                                                  {GDK_KEY_Shift_R, VK_SHIFT},
                                                  {GDK_KEY_Control_L, VK_CONTROL},
                                                  {GDK_KEY_Control_R, VK_CONTROL},
                                                  {GDK_KEY_Alt_L, VK_MENU},
                                                  {GDK_KEY_Alt_R, VK_MENU},
                                                  {GDK_KEY_Meta_L, VK_MENU},
                                                  {GDK_KEY_Meta_R, VK_MENU},
                                                  {GDK_KEY_Page_Up, VK_PRIOR},
                                                  {GDK_KEY_KP_Page_Up, VK_PRIOR},
                                                  {GDK_KEY_Page_Down, VK_NEXT},
                                                  {GDK_KEY_KP_Page_Down, VK_NEXT},
                                                  {GDK_KEY_End, VK_END},
                                                  {GDK_KEY_KP_End, VK_END},
                                                  {GDK_KEY_Home, VK_HOME},
                                                  {GDK_KEY_KP_Home, VK_HOME},
                                                  {GDK_KEY_Left, VK_LEFT},
                                                  {GDK_KEY_KP_Left, VK_LEFT},
                                                  {GDK_KEY_Up, VK_UP},
                                                  {GDK_KEY_KP_Up, VK_UP},
                                                  {GDK_KEY_Right, VK_RIGHT},
                                                  {GDK_KEY_KP_Right, VK_RIGHT},
                                                  {GDK_KEY_Down, VK_DOWN},
                                                  {GDK_KEY_KP_Down, VK_DOWN},
                                                  {GDK_KEY_Insert, VK_INSERT},
                                                  {GDK_KEY_KP_Insert, VK_INSERT},
                                                  {GDK_KEY_Delete, VK_DELETE},
                                                  {GDK_KEY_KP_Delete, VK_DELETE},
                                                  {GDK_KEY_KP_Begin, VK_CLEAR},
                                                  {GDK_KEY_KP_Multiply, VK_MULTIPLY},
                                                  {GDK_KEY_KP_Add, VK_ADD},
                                                  {GDK_KEY_KP_Subtract, VK_SUBTRACT},
                                                  {GDK_KEY_KP_Decimal, VK_DECIMAL},
                                                  {GDK_KEY_KP_Separator, VK_DECIMAL},
                                                  {GDK_KEY_KP_Divide, VK_DIVIDE}};

/// The keys that type go by their place, and so do Shift and Ctrl where they switch the layout.
int ByPlace(unsigned hardwareCode) {
    struct Row {
        unsigned firstCode;
        std::vector<int> keys;
    };
    static const auto& rows = *new std::vector<Row>{
        {10, {'1', '2', '3', '4', '5', '6', '7', '8', '9', '0', VK_OEM_MINUS, VK_OEM_PLUS}},
        {24, {'Q', 'W', 'E', 'R', 'T', 'Y', 'U', 'I', 'O', 'P', VK_OEM_4, VK_OEM_6}},
        {37, {VK_CONTROL, 'A', 'S', 'D', 'F', 'G', 'H', 'J', 'K', 'L', VK_OEM_1, VK_OEM_7, VK_OEM_3}},
        {50, {VK_SHIFT, VK_OEM_5, 'Z', 'X', 'C', 'V', 'B', 'N', 'M', VK_OEM_COMMA, VK_OEM_PERIOD, VK_OEM_2, VK_SHIFT}},
        {105, {VK_CONTROL}}};
    for (const Row& row : rows)
        if (hardwareCode - row.firstCode < row.keys.size())
            return row.keys[hardwareCode - row.firstCode];
    return 0;
}

/// A remote desktop lends a spare place to a letter that its own layout lacks.
int ByLetter(unsigned symbol) {
    const wchar_t letter = FoldCase(static_cast<wchar_t>(gdk_keyval_to_unicode(symbol)));
    int key = VK_OEM_7; // the last that bears a letter
    while (key != 0 && !NamesLetter(WM_KEYDOWN, key, letter))
        --key;
    return key;
}

} // namespace

int VirtualKeyOf(unsigned symbol, unsigned hardwareCode) {
    for (const auto& [known, key] : kBySymbol)
        if (known == symbol)
            return key;
    if (symbol >= GDK_KEY_KP_0 && symbol <= GDK_KEY_KP_9)
        return VK_NUMPAD0 + static_cast<int>(symbol - GDK_KEY_KP_0);
    if (symbol >= GDK_KEY_F1 && symbol <= GDK_KEY_F24)
        return VK_F1 + static_cast<int>(symbol - GDK_KEY_F1);
    const int key = ByPlace(hardwareCode);
    return key ? key : ByLetter(symbol);
}

} // namespace Platform
