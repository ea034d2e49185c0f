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
    std::optional<RGBQUAD> Background() const;

    /// False after the last.
    bool FindFrame();
    /// Where the frame lies, and how it is shown.
    const GifImageDesc& Place() const { return m_gif->Image; }
    const GraphicsControlBlock& Control() const { return m_control; }
    UINT FrameTime() const { return m_control.DelayTime * 10; }
    /// For the frame alone, with all but its pixels.
    fipWinImage MakePicture() const;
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

std::optional<RGBQUAD> Reader::Background() const {
    const ColorMapObject* const colours = m_gif ? m_gif->SColorMap : nullptr;
    if (!colours || m_gif->SBackGroundColor >= colours->ColorCount)
        return std::nullopt;
    return ToColour(colours->Colors[m_gif->SBackGroundColor]);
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

fipWinImage Reader::MakePicture() const {
    const int bits = FileColours() ? FileColours()->BitsPerPixel : 8;
    fipWinImage picture(Place().Width, Place().Height, bits == 1 ? 1 : bits <= 4 ? 4 : 8);
    const std::span palette = picture.Palette();
    std::ranges::copy_n(Colours().begin(), palette.size(), palette.begin());
    if (const auto clear = static_cast<std::size_t>(m_control.TransparentColor); clear < palette.size()) {
        picture.paletteAlpha.assign(palette.size(), 255);
        picture.paletteAlpha[clear] = 0;
    }
    picture.background = Background();
    picture.frameTime = FrameTime();
    return picture;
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

void SetRow(fipWinImage& picture, unsigned row, std::span<const BYTE> line) {
    if (picture.getBitsPerPixel() == 8) {
        std::ranges::copy(line, picture.Row(row).begin());
        return;
    }
    for (unsigned x = 0; x < line.size(); ++x)
        picture.setPixelIndex(x, row, line[x]);
}

} // namespace

struct GifPlayer::State {
    explicit State(FileBytes bytes);

    bool ShowNext();

    FileBytes file;
    int next = 0;
    fipWinImage screen;

private:
    void RemoveLast();
    void Draw();

    Reader m_reader;
    RGBQUAD m_background;
    GifImageDesc m_lastPlace{};
    int m_lastDisposal = DISPOSAL_UNSPECIFIED;
    fipWinImage m_before; ///< the last frame, where it is to come back
};

GifPlayer::State::State(FileBytes bytes) : file(bytes), m_reader(bytes) {
    const SIZE size = m_reader.Size();
    screen = fipWinImage(size.cx, size.cy, 32);
    m_background = m_reader.Background().value_or(RGBQUAD{});
    for (unsigned row = 0; row < screen.getHeight(); ++row)
        std::ranges::fill(screen.Pixels(row), m_background);
}

/// The part of the screen's row that the frame covers; rows count from the top.
std::span<RGBQUAD> CoveredPixels(fipWinImage& screen, const GifImageDesc& place, unsigned row) {
    const unsigned y = place.Top + row, left = std::min<unsigned>(place.Left, screen.getWidth());
    if (y >= screen.getHeight())
        return {};
    const auto pixels = screen.Pixels(screen.getHeight() - 1 - y).subspan(left);
    return pixels.first(std::min<std::size_t>(place.Width, pixels.size()));
}

void GifPlayer::State::RemoveLast() {
    if (m_lastDisposal == DISPOSE_PREVIOUS)
        screen = std::move(m_before);
    if (m_lastDisposal == DISPOSE_BACKGROUND)
        for (int row = 0; row < m_lastPlace.Height; ++row)
            std::ranges::fill(CoveredPixels(screen, m_lastPlace, row), m_background);
}

void GifPlayer::State::Draw() {
    const int clear = m_reader.Control().TransparentColor;
    Palette palette = m_reader.Colours();
    for (RGBQUAD& colour : palette)
        colour.rgbReserved = 255;
    m_reader.ReadRows([&](int row, std::span<const BYTE> line) {
        const BYTE* index = line.data();
        for (RGBQUAD& pixel : CoveredPixels(screen, m_reader.Place(), row)) {
            if (*index != clear)
                pixel = palette[*index];
            ++index;
        }
    });
}

bool GifPlayer::State::ShowNext() {
    if (!screen.isValid() || !m_reader.FindFrame())
        return false;
    RemoveLast();
    m_lastPlace = m_reader.Place();
    m_lastDisposal = m_reader.Control().DisposalMode;
    if (m_lastDisposal == DISPOSE_PREVIOUS)
        m_before = screen;
    Draw();
    screen.frameTime = m_reader.FrameTime();
    ++next;
    return true;
}

GifPlayer::GifPlayer(FileBytes file) : m_state(std::make_unique<State>(file)) {}

GifPlayer::~GifPlayer() = default;

fipWinImage GifPlayer::Show(int frame) {
    if (frame < m_state->next)
        m_state = std::make_unique<State>(m_state->file);
    while (m_state->next <= frame)
        if (!m_state->ShowNext())
            return {};
    return m_state->screen;
}

SIZE ReadGifSize(FileBytes file) {
    return Reader(file).Size();
}

fipWinImage ReadGif(FileBytes file) {
    Reader reader(file);
    fipWinImage frame = reader.FindFrame() ? reader.MakePicture() : fipWinImage();
    if (frame.isValid())
        reader.ReadRows([&](int row, std::span<const BYTE> line) { SetRow(frame, frame.getHeight() - 1 - row, line); });
    return frame;
}

} // namespace Platform
