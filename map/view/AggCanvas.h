#pragma once

#include "map/engine/device/MemoryBitmap.h"

#include <memory>
#include <span>
#include <vector>

namespace jqMap {

class IJQDevice;

/// Antialiased, translucent shapes, drawn by Anti-Grain Geometry. Coordinates are the context's logical ones; whole
/// numbers lie on the borders between pixels. Nothing is drawn outside the context's clip box.
class AggCanvas {
public:
    struct Point {
        double x, y;
    };

    struct Colour {
        BYTE red, green, blue, alpha = 255;
        bool operator==(const Colour&) const = default;
    };

    using Path = std::vector<Point>;

    struct Dash {
        double length, gap;
    };

    /// A square picture, row by row from the top.
    struct Tile {
        int size = 0;
        std::vector<Colour> pixels;
    };

    /// Draws into the device's own bitmap where it has one.
    explicit AggCanvas(IJQDevice& device);
    /// Draws into a copy of the area, which goes back into the context when the canvas ends.
    AggCanvas(HDC dc, const RECT& area);
    ~AggCanvas();

    /// Both run clockwise.
    static Path Circle(Point centre, double radius);
    static Path Box(const RECT& rect, double cornerRadius = 0);
    /// Lines with round ends, cut at the tile's borders.
    static Tile MakeTile(int size, Colour background, std::span<const Path> lines, double width, Colour colour);

    /// Above 1 it thins the smoothed edges.
    void SetGamma(double gamma);
    /// An outline makes a hole only where it runs against the one around it.
    void Fill(std::span<const Path> outlines, Colour colour);
    void Fill(const Path& outline, Colour colour) { Fill({&outline, 1}, colour); }
    /// The tiles are laid from the point (0, 0).
    void Fill(std::span<const Path> outlines, const Tile& tile);
    /// Closed lines. Where lines of the same direction overlap, the colour is laid once.
    void Outline(std::span<const Path> outlines, double width, Colour colour);
    void Outline(const Path& outline, double width, Colour colour) { Outline({&outline, 1}, width, colour); }
    /// An open line.
    void Line(const Path& line, double width, Colour colour);
    /// Open lines with round ends.
    void RoundedLines(std::span<const Path> lines, double width, Colour colour);
    void RoundedLine(const Path& line, double width, Colour colour) { RoundedLines({&line, 1}, width, colour); }
    /// Dashes with round ends, along smooth curves through the lines' points.
    void DashedCurves(std::span<const Path> lines, double width, std::span<const Dash> dashes, Colour colour);
    /// A picture of the area's size, row by row from the top.
    void Blend(std::span<const Colour> picture, const RECT& area, BYTE alpha);

private:
    struct Renderer;

    void DrawIntoCopy(HDC dc, const RECT& area);

    std::unique_ptr<Renderer> m_renderer; ///< null when nothing can show
    MemoryBitmap m_copy;
    HDC m_target = nullptr;
    POINT m_copyCorner{};
};

} // namespace jqMap
