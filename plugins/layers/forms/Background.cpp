#include "plugins/layers/forms/Background.h"

#include "platform/drawing/Shapes.h"

namespace LumoLayer {

void PaintBackground(HWND window, HBRUSH brush) {
    RECT client;
    GetClientRect(window, &client);
    PAINTSTRUCT paint;
    FillRect(BeginPaint(window, &paint), &client, brush);
    EndPaint(window, &paint);
}

} // namespace LumoLayer
