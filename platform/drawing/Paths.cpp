#include "platform/drawing/Shapes.h"

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/fonts/GlyphCache.h"

#include <cmath>

using namespace Platform;

namespace {

/// Null, with an error, unless the context's path is at this stage.
DeviceContext* FindContextAt(HDC dc, Path::Stage stage) {
    DeviceContext* context = FindContext(dc);
    return !context || context->path.stage == stage ? context : Refuse<DeviceContext*>(ERROR_INVALID_PARAMETER);
}

void StrokeLetters(DeviceContext& context) {
    const LOGPEN& pen = context.state.pen.value;
    if (pen.lopnStyle == PS_NULL || context.Clip().IsEmpty())
        return;
    const Paint paint{ToPixel(pen.lopnColor), context.state.mix};
    for (const auto& [face, character, angle, origin] : context.path.letters)
        context.DrawGlyph(context.Clip(), paint, *face, {character, angle, context.PenWidth(pen.lopnWidth.x)}, origin);
}

int CountPathPoints(const Path& path) {
    std::size_t count = 0;
    for (const auto& line : path.lines)
        count += line.size();
    for (const Path::Letter& letter : path.letters)
        count += FindGlyph(*letter.face, {letter.character, letter.angle})->outlinePoints;
    return static_cast<int>(count);
}

std::vector<std::vector<Point>> Flatten(const Path& path) {
    auto lines = path.lines;
    for (const Path::Letter& letter : path.letters) {
        for (const Contour& contour : letter.face->Outline(letter.character, letter.angle)) {
            auto& line = lines.emplace_back();
            for (const OutlinePoint point : contour)
                line.push_back(letter.origin + Point{std::lround(point.x), std::lround(point.y)});
        }
    }
    return lines;
}

} // namespace

BOOL BeginPath(HDC dc) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    context->path.Clear();
    context->path.stage = Path::Stage::Recording;
    return TRUE;
}

BOOL EndPath(HDC dc) {
    DeviceContext* context = FindContextAt(dc, Path::Stage::Recording);
    if (!context)
        return FALSE;
    context->path.stage = Path::Stage::Ended;
    return TRUE;
}

BOOL StrokePath(HDC dc) {
    DeviceContext* context = FindContextAt(dc, Path::Stage::Ended);
    if (!context)
        return FALSE;
    if (context->DrawsVectors()) {
        for (const auto& line : Flatten(context->path))
            context->Stroke(line);
    } else {
        for (const auto& line : context->path.lines)
            context->Stroke(line);
        StrokeLetters(*context);
    }
    context->path.Clear();
    return TRUE;
}

int GetPath(HDC dc, POINT* points, BYTE* types, int capacity) {
    const DeviceContext* context = FindContextAt(dc, Path::Stage::Ended);
    if (!context)
        return -1;
    const int count = CountPathPoints(context->path);
    if (capacity == 0)
        return count;
    if (capacity < count || !points || !types) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return -1;
    }
    for (const auto& line : Flatten(context->path)) {
        for (const Point& point : line) {
            const Point logical = context->FromSurface(point);
            *points++ = {Narrow(logical.x), Narrow(logical.y)};
            *types++ = &point == line.data() ? PT_MOVETO : PT_LINETO;
        }
    }
    return count;
}
