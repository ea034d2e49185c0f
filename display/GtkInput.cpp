#include "display/GtkInput.h"

#include "display/Scale.h"
#include "display/VirtualKeys.h"
#include "platform/text/CodePages.h"
#include "platform/windows/MessageCodes.h"

namespace Platform {
namespace {

constexpr std::pair<GdkModifierType, UINT> kHeldBits[] = {
    {GDK_BUTTON1_MASK, MK_LBUTTON}, {GDK_BUTTON2_MASK, MK_MBUTTON}, {GDK_BUTTON3_MASK, MK_RBUTTON},
    {GDK_SHIFT_MASK, MK_SHIFT},     {GDK_CONTROL_MASK, MK_CONTROL}, {GDK_MOD1_MASK, kAltHeld}};

/// By the display's button numbers, from 1.
constexpr ButtonCodes kButtons[] = {kLeftButton, kMiddleButton, kRightButton};

void AppendTyped(GtkIMContext*, const char* text, std::string* typed) {
    *typed += text;
}

} // namespace

GtkInput::GtkInput(HWND window) : m_window(window), m_inputMethod(gtk_im_context_simple_new()) {
    g_signal_connect(m_inputMethod, "commit", G_CALLBACK(AppendTyped), &m_typed);
}

GtkInput::~GtkInput() {
    g_object_unref(m_inputMethod);
}

bool GtkInput::Report(GdkEvent* event) {
    switch (event->type) {
    case GDK_ENTER_NOTIFY:
    case GDK_MOTION_NOTIFY: ReportInput(Describe(event, WM_MOUSEMOVE)); return true;
    case GDK_LEAVE_NOTIFY: ReportInput(Describe(event, WM_MOUSELEAVE)); return true;
    case GDK_BUTTON_PRESS:
    case GDK_BUTTON_RELEASE: ReportButton(event); return true;
    case GDK_SCROLL: ReportWheel(event); return true;
    case GDK_KEY_PRESS:
    case GDK_KEY_RELEASE: ReportKey(event); return true;
    default: return false;
    }
}

void GtkInput::ReportForeignKey() const {
    for (const UINT message : {WM_KEYDOWN, WM_KEYUP})
        ReportInput({.message = message, .window = m_window, .code = kForeignKey});
}

/// The display's state is that before the event.
InputEvent GtkInput::Describe(const GdkEvent* event, UINT message) const {
    InputEvent input{.message = message, .window = m_window};
    GdkModifierType state{};
    gdk_event_get_state(event, &state);
    for (const auto& [mask, bit] : kHeldBits)
        input.held |= state & mask ? bit : 0;
    if (double x = 0, y = 0; gdk_event_get_root_coords(event, &x, &y))
        input.point = UnitAt(x, y);
    return input;
}

void GtkInput::ReportButton(const GdkEvent* event) {
    const std::size_t index = event->button.button - 1;
    if (index >= std::size(kButtons))
        return;
    const bool down = event->type == GDK_BUTTON_PRESS;
    InputEvent input = Describe(event, down ? kButtons[index].down : kButtons[index].up);
    input.held = WithHeld(input.held, kButtons[index].held, down);
    ReportInput(std::move(input));
}

void GtkInput::ReportWheel(const GdkEvent* event) {
    const GdkScrollDirection direction = event->scroll.direction;
    if (direction != GDK_SCROLL_UP && direction != GDK_SCROLL_DOWN)
        return;
    InputEvent input = Describe(event, WM_MOUSEWHEEL);
    input.code = direction == GDK_SCROLL_UP ? WHEEL_DELTA : -WHEEL_DELTA;
    ReportInput(std::move(input));
}

void GtkInput::ReportKey(GdkEvent* event) {
    const bool down = event->type == GDK_KEY_PRESS;
    gtk_im_context_filter_keypress(m_inputMethod, &event->key);
    InputEvent input = Describe(event, down ? WM_KEYDOWN : WM_KEYUP);
    input.code = VirtualKeyOf(event->key.keyval, event->key.hardware_keycode);
    input.held = WithHeld(input.held, ModifierOfKey(input.code), down);
    input.text = FromUtf8(std::exchange(m_typed, {}));
    if (input.code)
        return ReportInput(std::move(input));
    for (const wchar_t unit : input.text)
        ReportInput({.message = WM_CHAR, .window = m_window, .held = input.held, .code = unit});
}

} // namespace Platform
