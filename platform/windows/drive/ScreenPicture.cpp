#include "platform/windows/ScreenPicture.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/windows/display/FrontBuffer.h"
#include "platform/windows/display/WindowShape.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

/// Places are in pixels of the screen.
struct Layer {
    POINT corner;
    bool translucent;
    std::shared_ptr<FrontBuffer> pixels;
    Region shape;
};

Region ScreenShapeOf(const Window& window) {
    const RECT rect = Scaled(window.rect, ScreenFineness());
    const SIZE size{Width(rect), Height(rect)};
    Region shape = ShapeInPixels(window.CornerRadius(), size, ScreenFineness()).value_or(RECT{0, 0, size.cx, size.cy});
    shape.Offset(rect.left, rect.top);
    return shape;
}

std::vector<Layer> LayersFromBelow() {
    const Lock lock = LockScheduler();
    std::vector<Layer> layers;
    for (const Window* window : Screen().windows) {
        if (!IsOnScreen(*window) || !window->frame.front)
            continue;
        const RECT rect = Scaled(window->rect, ScreenFineness());
        layers.push_back({{rect.left, rect.top},
                          (window->exStyle & WS_EX_LAYERED) != 0,
                          window->frame.front,
                          ScreenShapeOf(*window)});
    }
    std::ranges::reverse(layers);
    return layers;
}

/// The upper pixel's colours are multiplied by its alpha.
Pixel Over(Pixel upper, Pixel lower) {
    const Pixel seenThrough = 0xFF - (upper >> 24);
    Pixel mixed = 0;
    for (const int shift : {0, 8, 16})
        mixed |= std::min<Pixel>((upper >> shift & 0xFF) + (lower >> shift & 0xFF) * seenThrough / 0xFF, 0xFF) << shift;
    return mixed;
}

void Compose(ScreenPicture& picture, const RECT& area, const Layer& layer, const Surface& pixels) {
    if (pixels.fineness != ScreenFineness())
        return Compose(picture, area, layer, Refined(pixels, ScreenFineness()));
    RECT part = pixels.Bounds();
    OffsetRect(&part, layer.corner.x, layer.corner.y);
    IntersectRect(&part, &part, &area);
    Region shown = layer.shape;
    shown.Intersect(part);
    for (const RECT& piece : shown.Rects()) {
        for (int y = piece.top; y < piece.bottom; ++y) {
            const Pixel* source = pixels.Row(y - layer.corner.y) + (piece.left - layer.corner.x);
            Pixel* target = &picture.pixels[(y - area.top) * picture.width + (piece.left - area.left)];
            for (int x = 0; x < Width(piece); ++x)
                target[x] = layer.translucent ? Over(source[x], target[x]) : source[x] & kColourBits;
        }
    }
}

/// False when the calling thread got something to do first.
bool AwaitOtherThreads() {
    Lock lock = LockScheduler();
    if (HasMessage({}))
        return false;
    Block(lock, Pause::Settling, NextTimerDue({}));
    return CurrentWaiter().settled;
}

} // namespace

COLORREF ScreenPicture::At(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height)
        throw std::out_of_range("the point is outside the picture");
    return ToColour(pixels[y * width + x]);
}

bool ScreenPicture::SavePng(const std::string& path) const {
    Surface surface(width, height);
    for (int y = 0; y < height; ++y)
        std::copy_n(pixels.begin() + y * width, width, surface.Row(y));
    return SaveAsPng(surface, path);
}

ScreenPicture CaptureArea(const RECT& area) {
    const RECT pixels = Scaled(area, ScreenFineness());
    ScreenPicture picture{Width(pixels), Height(pixels)};
    picture.pixels.assign(static_cast<std::size_t>(picture.width) * picture.height, ToPixel(kDesktopColour));
    for (const Layer& layer : LayersFromBelow())
        layer.pixels->Read([&](const Surface& drawn) { Compose(picture, pixels, layer, drawn); });
    return picture;
}

ScreenPicture CaptureScreen() {
    const SIZE size = TheDisplay().ScreenSize();
    return CaptureArea({0, 0, size.cx, size.cy});
}

ScreenPicture CaptureWindow(HWND window) {
    return CaptureArea(AskWindow(window, [](const Window& found) {
        const POINT origin = ScreenOrigin(found);
        RECT shown = found.WholeRect();
        OffsetRect(&shown, origin.x, origin.y);
        return shown;
    }));
}

void SettleWindows() {
    do {
        for (MSG message{}; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE); DispatchMessageW(&message))
            TranslateMessage(&message);
    } while (!AwaitOtherThreads());
}
