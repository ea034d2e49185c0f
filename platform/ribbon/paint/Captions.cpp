#include "platform/ribbon/paint/Captions.h"

#include "platform/drawing/Text.h"
#include "platform/ribbon/CXTPCommandBars.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"

namespace Platform::Ribbon {

std::wstring PlainCaption(std::wstring_view caption) {
    std::wstring plain;
    bool afterMark = false;
    for (const wchar_t letter : Trimmed(caption)) {
        afterMark = letter == L'&' && !afterMark;
        if (!afterMark)
            plain += letter;
    }
    return plain;
}

std::wstring WithoutMnemonic(std::wstring_view text) {
    std::wstring caption;
    for (const wchar_t letter : text)
        caption.append(letter == L'&' ? 2 : 1, letter);
    return caption;
}

std::wstring_view Trimmed(std::wstring_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(L' '), text.size()));
    return text.substr(0, text.find_last_not_of(L' ') + 1);
}

bool ShowsCaption(const CXTPControl& control) {
    const ControlPlace place = control.GetPlace();
    const bool hasMark = control.GetKind() == ControlKind::CheckBox || control.GetKind() == ControlKind::RadioButton;
    if (place == ControlPlace::Menu || hasMark || !ShownImage(control))
        return true;

    const ButtonStyle style = control.GetStyle();
    if (place == ControlPlace::QuickAccess)
        return style == ButtonStyle::IconAndCaption;
    return style != ButtonStyle::Icon && (style != ButtonStyle::Automatic || place == ControlPlace::Group);
}

CXTPImagePtr ShownImage(const CXTPControl& control) {
    const bool styleCounts = control.GetPlace() == ControlPlace::Group || control.GetPlace() == ControlPlace::ToolBar;
    if (styleCounts && control.GetStyle() == ButtonStyle::Caption)
        return nullptr;
    return control.GetImage(IsLarge(control) ? kLargeIcon : kSmallIcon);
}

bool ShowsKeyboardCues(const CXTPControl& control) {
    return control.GetCommandBars() && control.GetCommandBars()->GetTracker().IsUsingKeyboard();
}

UINT PrefixFormat(const CXTPControl& control) {
    return ShowsKeyboardCues(control) ? 0 : DT_HIDEPREFIX;
}

} // namespace Platform::Ribbon
