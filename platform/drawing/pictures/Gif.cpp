#include "platform/drawing/PictureFile.h"
#include "platform/drawing/pictures/Formats.h"

#include <gif_lib.h>

#include <algorithm>
#include <array>

namespace Platform {
namespace {

int ReadBytes(GifFileType* gif, GifByteType* target, int size) {
    auto& rest = *static_cast<FileBytes*>(gif->UserData);
    const std::size_t count = std::min<std::size_t>(size, rest.size());
    std::copy_n(rest.begin(), count, target);
    rest = rest.subspan(count);
    return static_cast<int>(count);
}

/// The rows from the top, in the order in which they are written.
std::vector<int> RowOrder(int height, bool isInterlaced) {
    struct Pass {
        int first;
        int step;
    };
    constexpr Pass kWhole[] = {{0, 1}};
    constexpr Pass kInterlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    std::vector<int> rows;
    for (const Pass& pass : isInterlaced ? std::span<const Pass>(kInterlaced) : kWhole)
        for (int row = pass.first; row < height; row += pass.step)
            rows.push_back(row);
    return rows;
}

using Palette = std::array<RGBQUAD, 256>;

/// Steps through the frames of a file.
class Reader {
public:
    explicit Reader(FileBytes file) : m_rest(file), m_gif(DGifOpen(&m_rest, ReadBytes, nullptr)) {}
    ~Reader() { DGifCloseFile(m_gif, nullptr); }

    SIZE Size() const { return m_gif ? SIZE{m_gif->SWidth, m_gif->SHeight} : SIZE{}; }

    /// False after the last.
    bool FindFrame();
    /// Where the frame lies, and how it is shown.
    const GifImageDesc& Place() const { return m_gif->Image; }
    const GraphicsControlBlock& Control() const { return m_control; }
    UINT FrameTime() const { return m_control.DelayTime * 10; }
    /// Also has a colour for numbers that the frame shouldn't use.
    Palette Colours() const;
    /// Gives `take` each row, counted from the top, and its pixels. To be called once for each frame.
    void ReadRows(const auto& take);

private:
    const ColorMapObject* FileColours() const { return Place().ColorMap ? Place().ColorMap : m_gif->SColorMap; }
    bool ReadExtension();

    FileBytes m_rest;
    GifFileType* m_gif;
    GraphicsControlBlock m_control{};
};

RGBQUAD ToColour(GifColorType colour) {
    return {colour.Blue, colour.Green, colour.Red, 0};
}

bool Reader::FindFrame() {
    m_control = {.DisposalMode = DISPOSAL_UNSPECIFIED, .TransparentColor = NO_TRANSPARENT_COLOR};
    GifRecordType record{};
    while (m_gif && DGifGetRecordType(m_gif, &record) == GIF_OK) {
        if (record == IMAGE_DESC_RECORD_TYPE)
            return DGifGetImageHeader(m_gif) == GIF_OK;
        if (record != EXTENSION_RECORD_TYPE || !ReadExtension())
            return false;
    }
    return false;
}

bool Reader::ReadExtension() {
    int kind = 0;
    GifByteType* block = nullptr;
    bool isWhole = DGifGetExtension(m_gif, &kind, &block) == GIF_OK;
    if (isWhole && block && kind == GRAPHICS_EXT_FUNC_CODE)
        DGifExtensionToGCB(block[0], block + 1, &m_control);
    while (isWhole && block)
        isWhole = DGifGetExtensionNext(m_gif, &block) == GIF_OK;
    return isWhole;
}

Palette Reader::Colours() const {
    Palette palette;
    for (int grey = 0; grey < 256; ++grey)
        palette[grey] = ToColour({static_cast<BYTE>(grey), static_cast<BYTE>(grey), static_cast<BYTE>(grey)});
    if (const auto* colours = FileColours())
        std::transform(colours->Colors, colours->Colors + colours->ColorCount, palette.begin(), ToColour);
    return palette;
}

void Reader::ReadRows(const auto& take) {
    // In a frame that has too few pixels, the library loses its place.
    std::size_t end = 0;
    while (end < m_rest.size() && m_rest[end] != 0)
        end += m_rest[end] + 1;
    const FileBytes next = m_rest.subspan(std::min(end + 1, m_rest.size()));

    const int width = Place().Width, height = Place().Height;
    const bool isSane = width > 0 && height > 0 && IsSanePictureSize(width, height);
    std::vector<GifPixelType> line(width);
    for (const int row : RowOrder(isSane ? height : 0, Place().Interlace)) {
        std::ranges::fill(line, 0);
        const bool isWhole = DGifGetLine(m_gif, line.data(), width) == GIF_OK;
        take(row, line);
        if (!isWhole)
            break;
    }
    m_rest = next;
}

} // namespace

struct GifPlayer::State {
    State(FileBytes bytes, Screen target);

    bool ShowNext();

    FileBytes file;
    Screen screen;
    Reader reader;
    int next = 0;

private:
    /// What the last frame covers of the screen, in that row of the frame.
    std::span<RGBQUAD> CoveredPixels(int row) const;
    void RemoveLast();
    void Draw();

    GifImageDesc m_place{}; ///< of the last frame; at first the whole screen
    int m_disposal = DISPOSE_BACKGROUND;
    std::vector<std::vector<RGBQUAD>> m_before; ///< the rows that it covers, where they are to come back
};

GifPlayer::State::State(FileBytes bytes, Screen target) : file(bytes), screen(target), reader(bytes) {
    m_place.Width = screen.size.cx;
    m_place.Height = screen.size.cy;
}

std::span<RGBQUAD> GifPlayer::State::CoveredPixels(int row) const {
    const auto [width, height] = screen.size;
    const int y = m_place.Top + row, left = std::min<int>(m_place.Left, width);
    if (y >= height)
        return {};
    return {screen.top + y * screen.toNextRow + left, std::min<std::size_t>(m_place.Width, width - left)};
}

void GifPlayer::State::RemoveLast() {
    for (int row = 0; m_disposal == DISPOSE_BACKGROUND && row < m_place.Height; ++row)
        std::ranges::fill(CoveredPixels(row), RGBQUAD{});
    for (int row = 0; row < std::ssize(m_before); ++row)
        std::ranges::copy(m_before[row], CoveredPixels(row).begin());
    m_before.clear();
}

void GifPlayer::State::Draw() {
    const int clear = reader.Control().TransparentColor;
    Palette palette = reader.Colours();
    for (RGBQUAD& colour : palette)
        colour.rgbReserved = 255;
    reader.ReadRows([&](int row, std::span<const BYTE> line) {
        const BYTE* index = line.data();
        for (RGBQUAD& pixel : CoveredPixels(row)) {
            if (*index != clear)
                pixel = palette[*index];
            ++index;
        }
    });
}

bool GifPlayer::State::ShowNext() {
    if (!screen.top || !reader.FindFrame())
        return false;
    RemoveLast();
    m_place = reader.Place();
    m_disposal = reader.Control().DisposalMode;
    for (int row = 0; m_disposal == DISPOSE_PREVIOUS && row < m_place.Height; ++row) {
        const auto covered = CoveredPixels(row);
        m_before.emplace_back(covered.begin(), covered.end());
    }
    Draw();
    ++next;
    return true;
}

static GifPlayer::Screen MakeScreen(FileBytes file, fipWinImage& picture) {
    const SIZE size = ReadGifSize(file);
    picture = fipWinImage(size.cx, size.cy, 32);
    if (!picture.isValid())
        return {};
    return {picture.Pixels(picture.getHeight() - 1).data(), size, -std::ptrdiff_t{size.cx}};
}

GifPlayer::GifPlayer(FileBytes file, Screen screen) : m_state(std::make_unique<State>(file, screen)) {}

GifPlayer::GifPlayer(FileBytes file, fipWinImage& screen) : GifPlayer(file, MakeScreen(file, screen)) {}

GifPlayer::~GifPlayer() = default;

std::optional<UINT> GifPlayer::Show(int frame) {
    if (frame < m_state->next)
        m_state = std::make_unique<State>(m_state->file, m_state->screen);
    while (m_state->next <= frame)
        if (!m_state->ShowNext())
            return std::nullopt;
    return m_state->reader.FrameTime();
}

SIZE ReadGifSize(FileBytes file) {
    Reader reader(file);
    const SIZE screen = reader.Size();
    if ((screen.cx > 0 && screen.cy > 0) || !reader.FindFrame())
        return screen;
    const GifImageDesc& frame = reader.Place();
    return {frame.Left + frame.Width, frame.Top + frame.Height};
}

fipWinImage ReadGif(FileBytes file) {
    fipWinImage screen;
    if (!GifPlayer(file, screen).Show(0))
        screen = {};
    return screen;
}

} // namespace Platform
