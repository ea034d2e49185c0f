#include "platform/drawing/Text.h"

#include "platform/drawing/fonts/TextBlock.h"
#include "platform/drawing/fonts/TextLine.h"

using namespace Platform;

namespace {

bool CheckText(const wchar_t* text, int length) {
    return length == 0 || (text && length > 0) || Refuse(ERROR_INVALID_PARAMETER);
}

/// What can be drawn on inside a logical rectangle.
Region ClipTo(const DeviceContext& context, const RECT& rect) {
    Region clip = context.Clip();
    clip.Intersect(context.ToSurface(rect));
    return clip;
}

Coordinate LeftOfLine(const RECT& rect, Coordinate width, UINT format) {
    if (format & DT_CENTER)
        return (Coordinate{rect.left} + rect.right - width) >> 1;
    return format & DT_RIGHT ? rect.right - width : rect.left;
}

Coordinate TopOfBlock(const RECT& rect, Coordinate lineHeight, UINT format) {
    if (format & DT_SINGLELINE && format & DT_VCENTER)
        return (Coordinate{rect.top} + rect.bottom - lineHeight) >> 1;
    return format & DT_SINGLELINE && format & DT_BOTTOM ? rect.bottom - lineHeight : rect.top;
}

void DrawBlockLine(DeviceContext& context, const BlockLine& line, Point topLeft, const Region& clip) {
    const std::wstring_view text = line.text;
    FontFace& face = SelectedFace(context);
    const TextLine placed(context, face, text, nullptr, context.Origin() + topLeft, TA_LEFT | TA_TOP);
    placed.Draw(clip);
    if (line.mnemonic >= text.size())
        return;
    placed.DrawRule(clip, face.Underline(), TextWidth(face, text.substr(0, line.mnemonic)),
                    TextWidth(face, text.substr(0, line.mnemonic + 1)));
}

std::size_t ParagraphKey(const std::vector<BlockLine>& lines, const RECT& rect) {
    if (lines.size() == 1 || !RecordsLetters())
        return 0;
    return std::hash<std::wstring>()(std::to_wstring(MAKELONG(rect.left, rect.top)) + lines[0].text) | 1;
}

/// Returns the y at which the last line drawn ends.
Coordinate DrawBlock(DeviceContext& context, const std::vector<BlockLine>& lines, const RECT& rect, UINT format) {
    FontFace& face = SelectedFace(context);
    const int lineHeight = face.Metrics().tmHeight;
    const Region clip = format & DT_NOCLIP ? context.Clip() : ClipTo(context, rect);
    const bool wholeLinesOnly = format & DT_EDITCONTROL && !(format & DT_NOCLIP);
    const TextParagraph paragraph(ParagraphKey(lines, rect));
    Coordinate y = TopOfBlock(rect, lineHeight, format);
    for (const BlockLine& line : lines) {
        if (wholeLinesOnly && &line != lines.data() && y + lineHeight > rect.bottom)
            break;
        DrawBlockLine(context, line, {LeftOfLine(rect, TextWidth(face, line.text), format), y}, clip);
        y += lineHeight;
    }
    return y;
}

void FitRect(FontFace& face, const std::vector<BlockLine>& lines, RECT& rect) {
    Coordinate width = 0;
    for (const BlockLine& line : lines)
        width = std::max(width, TextWidth(face, line.text));
    rect.right = Narrow(rect.left + width);
    rect.bottom = Narrow(rect.top + std::ssize(lines) * face.Metrics().tmHeight);
}

} // namespace

HFONT CreateFontIndirectW(const LOGFONTW* font) {
    return font ? AddObject<HFONT>(*font) : Refuse<HFONT>(ERROR_INVALID_PARAMETER);
}

BOOL GetTextMetricsW(HDC dc, TEXTMETRICW* metrics) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    *metrics = SelectedFace(*context).Metrics();
    metrics->tmUnderlined = context->state.font.value.lfUnderline != 0;
    metrics->tmStruckOut = context->state.font.value.lfStrikeOut != 0;
    return TRUE;
}

BOOL GetTextExtentPoint32W(HDC dc, const wchar_t* text, int length, SIZE* size) {
    DeviceContext* context = FindContext(dc);
    if (!context || !CheckText(text, length))
        return FALSE;
    FontFace& face = SelectedFace(*context);
    *size = {Narrow(TextWidth(face, {text, text + length})), face.Metrics().tmHeight};
    return TRUE;
}

UINT SetTextAlign(HDC dc, UINT align) {
    return ExchangeState(dc, &DrawingState::textAlign, align);
}

BOOL TextOutW(HDC dc, int x, int y, const wchar_t* text, int length) {
    return ExtTextOutW(dc, x, y, 0, nullptr, text, length, nullptr);
}

BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT length,
                 const int* advances) {
    DeviceContext* context = FindContext(dc);
    if (!context || !CheckText(text, static_cast<int>(length)))
        return FALSE;
    if (rect && options & ETO_OPAQUE && context->path.stage != Path::Stage::Recording)
        context->FillRect(context->ToSurface(*rect), {ToPixel(context->state.backgroundColour)});
    if (length == 0)
        return TRUE;
    const TextLine line(*context, SelectedFace(*context), {text, length}, advances, context->Origin() + Point{x, y},
                        context->state.textAlign);
    if (rect && options & ETO_CLIPPED)
        line.Draw(ClipTo(*context, *rect));
    else
        line.Draw(context->Clip());
    return TRUE;
}

int DrawTextW(HDC dc, const wchar_t* text, int length, RECT* rect, UINT format) {
    DeviceContext* context = FindContext(dc);
    if (text && length == -1)
        length = static_cast<int>(std::wstring_view(text).size());
    if (!context || !CheckText(text, length))
        return 0;
    FontFace& face = SelectedFace(*context);
    const auto lines = BreakIntoLines(face, {text, text + length}, Coordinate{rect->right} - rect->left, format);
    if (!(format & DT_CALCRECT))
        return Narrow(DrawBlock(*context, lines, *rect, format) - rect->top);
    FitRect(face, lines, *rect);
    return Narrow(Coordinate{rect->bottom} - rect->top);
}
