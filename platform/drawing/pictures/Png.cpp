#include "platform/drawing/pictures/Formats.h"

#include <png.h>

#include <algorithm>

namespace Platform {
namespace {

constexpr double kScreenGamma = 2.2;

void Ignore(png_structp, png_const_charp) {}

[[noreturn]] void GiveUp(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}

/// False if the library gives up: it then jumps out of `step`, where nothing may wait for its destructor.
bool Succeeds(png_structp png, const auto& step) {
    if (setjmp(png_jmpbuf(png)) != 0)
        return false;
    step();
    return true;
}

void AppendBytes(png_structp png, png_bytep bytes, std::size_t size) {
    static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<const char*>(bytes), size);
}

/// Texts, colour profiles and the like could be large, and nobody looks at them.
void IgnoreUnusedChunks(png_structp png) {
    constexpr png_byte kUsed[] = "gAMA\0sRGB\0bKGD";
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_AS_DEFAULT, kUsed, sizeof kUsed / 5);
}

// The library is handed the file rather than reading from it: then it unpacks no more than the picture's rows.
class Reader {
public:
    explicit Reader(FileBytes file) : m_rest(file) {}
    ~Reader() { png_destroy_read_struct(&m_png, &m_info, nullptr); }

    bool ReadHeader();
    fipWinImage ReadPicture(bool startWillDo);
    SIZE Size() const;

private:
    static Reader& From(png_structp png) { return *static_cast<Reader*>(png_get_progressive_ptr(png)); }
    static void OnHeader(png_structp png, png_infop);
    static void OnRow(png_structp png, png_bytep pixels, png_uint_32 row, int);
    static void OnEnd(png_structp png, png_infop) { From(png).m_isWhole = true; }

    bool ReadOn();
    void ChooseDepth();
    void TakePalette();
    void TakeTransparency();
    void TakeBackground();

    FileBytes m_rest;
    int m_fileDepth = 0; ///< 0 until the header was read
    bool m_isWhole = false;
    fipWinImage m_picture;
    png_structp m_png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, GiveUp, Ignore);
    png_infop m_info = m_png ? png_create_info_struct(m_png) : nullptr;
};

bool Reader::ReadOn() {
    return Succeeds(m_png,
                    [this] { png_process_data(m_png, m_info, const_cast<png_bytep>(m_rest.data()), m_rest.size()); });
}

bool Reader::ReadHeader() {
    if (!m_info)
        return false;
    IgnoreUnusedChunks(m_png);
    png_set_progressive_read_fn(m_png, this, OnHeader, OnRow, OnEnd);
    return ReadOn() && m_fileDepth > 0;
}

void Reader::OnHeader(png_structp png, png_infop) {
    Reader& reader = From(png);
    reader.ChooseDepth();
    reader.m_rest = reader.m_rest.last(png_process_data_pause(png, FALSE));
}

void Reader::OnRow(png_structp png, png_bytep pixels, png_uint_32 row, int) {
    fipWinImage& picture = From(png).m_picture;
    png_progressive_combine_row(png, picture.Row(picture.getHeight() - 1 - row).data(), pixels);
}

SIZE Reader::Size() const {
    return {static_cast<LONG>(png_get_image_width(m_png, m_info)),
            static_cast<LONG>(png_get_image_height(m_png, m_info))};
}

/// Pixels become 1, 4 or 8 bits with a palette, or colours in 24 or 32 bits.
void Reader::ChooseDepth() {
    const int type = png_get_color_type(m_png, m_info);
    const bool isGrey = type == PNG_COLOR_TYPE_GRAY, isTransparent = png_get_valid(m_png, m_info, PNG_INFO_tRNS) != 0;
    m_fileDepth = png_get_bit_depth(m_png, m_info);
    if (isGrey && m_fileDepth < 8 && (m_fileDepth == 2 || isTransparent))
        png_set_expand_gray_1_2_4_to_8(m_png);
    if (type == PNG_COLOR_TYPE_PALETTE && (m_fileDepth == 2 || isTransparent))
        png_set_packing(m_png);

    const bool isClearGrey = isGrey && m_fileDepth == 16 && isTransparent;
    if (isClearGrey || (type == PNG_COLOR_TYPE_RGB && isTransparent))
        png_set_tRNS_to_alpha(m_png);
    if (isClearGrey || type == PNG_COLOR_TYPE_GRAY_ALPHA)
        png_set_gray_to_rgb(m_png);
    png_set_strip_16(m_png);
    png_set_bgr(m_png);

    if (double gamma = 0; png_get_gAMA(m_png, m_info, &gamma))
        png_set_gamma(m_png, kScreenGamma, gamma);
    png_set_interlace_handling(m_png);
    png_read_update_info(m_png, m_info);
}

void Reader::TakePalette() {
    png_colorp colours = nullptr;
    int count = 0;
    if (png_get_color_type(m_png, m_info) != PNG_COLOR_TYPE_PALETTE || !png_get_PLTE(m_png, m_info, &colours, &count))
        return;
    const std::span palette = m_picture.Palette();
    for (std::size_t index = 0; index < std::min<std::size_t>(count, palette.size()); ++index)
        palette[index] = {colours[index].blue, colours[index].green, colours[index].red, 0};
}

void Reader::TakeTransparency() {
    png_bytep alpha = nullptr;
    png_color_16p colour = nullptr;
    int count = 0;
    if (m_picture.Palette().empty() || !png_get_tRNS(m_png, m_info, &alpha, &count, &colour))
        return;
    if (png_get_color_type(m_png, m_info) == PNG_COLOR_TYPE_PALETTE) {
        m_picture.paletteAlpha.assign(alpha, alpha + count);
    } else { // its pixels were widened to 8 bits, but not this one's number
        const unsigned most = (1u << std::min<int>(m_fileDepth, 8)) - 1;
        m_picture.paletteAlpha.assign(256, 255);
        m_picture.paletteAlpha[(colour->gray & most) * 255 / most] = 0;
    }
}

void Reader::TakeBackground() {
    png_color_16p colour = nullptr;
    if (!png_get_bKGD(m_png, m_info, &colour))
        return;
    const auto channel = [&](unsigned value) { return static_cast<BYTE>(m_fileDepth == 16 ? value >> 8 : value); };
    m_picture.background = {channel(colour->blue), channel(colour->green), channel(colour->red), 0};
}

fipWinImage Reader::ReadPicture(bool startWillDo) {
    const SIZE size = Size();
    m_picture = fipWinImage(size.cx, size.cy, png_get_bit_depth(m_png, m_info) * png_get_channels(m_png, m_info));
    if (!m_picture.isValid())
        return {};
    TakePalette();
    TakeTransparency();
    TakeBackground();
    return ReadOn() && (m_isWhole || startWillDo) ? std::move(m_picture) : fipWinImage();
}

/// In 32 bits, without need.
bool IsOpaque(const fipWinImage& picture) {
    for (unsigned row = 0; picture.getBitsPerPixel() == 32 && row < picture.getHeight(); ++row)
        if (std::ranges::any_of(picture.Pixels(row), [](RGBQUAD pixel) { return pixel.rgbReserved != 255; }))
            return false;
    return picture.getBitsPerPixel() == 32;
}

class Writer {
public:
    explicit Writer(const fipWinImage& picture) : m_picture(picture) {}
    ~Writer() { png_destroy_write_struct(&m_png, &m_info); }

    std::string Write();

private:
    int ColourType() const;
    void SetHeader();
    void SetPalette();

    const fipWinImage& m_picture;
    std::string m_file;
    png_structp m_png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, GiveUp, Ignore);
    png_infop m_info = m_png ? png_create_info_struct(m_png) : nullptr;
};

int Writer::ColourType() const {
    if (m_picture.getBitsPerPixel() == 32)
        return PNG_COLOR_TYPE_RGB_ALPHA;
    if (m_picture.getBitsPerPixel() == 24)
        return PNG_COLOR_TYPE_RGB;
    return HasShadesOfGrey(m_picture) && m_picture.paletteAlpha.empty() ? PNG_COLOR_TYPE_GRAY : PNG_COLOR_TYPE_PALETTE;
}

void Writer::SetPalette() {
    png_color colours[256];
    const std::span palette = m_picture.Palette();
    for (std::size_t index = 0; index < palette.size(); ++index)
        colours[index] = {palette[index].rgbRed, palette[index].rgbGreen, palette[index].rgbBlue};
    png_set_PLTE(m_png, m_info, colours, static_cast<int>(palette.size()));
    const std::size_t clear = std::min(m_picture.paletteAlpha.size(), palette.size());
    if (clear > 0)
        png_set_tRNS(m_png, m_info, m_picture.paletteAlpha.data(), static_cast<int>(clear), nullptr);
}

void Writer::SetHeader() {
    const int type = ColourType();
    const unsigned depth = std::min(m_picture.getBitsPerPixel(), 8u);
    png_set_write_fn(m_png, &m_file, AppendBytes, nullptr);
    png_set_IHDR(m_png, m_info, m_picture.getWidth(), m_picture.getHeight(), static_cast<int>(depth), type,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (type == PNG_COLOR_TYPE_PALETTE)
        SetPalette();
    if (m_picture.getBitsPerPixel() > 8) // the other filters cost much time and save little
        png_set_filter(m_png, PNG_FILTER_TYPE_BASE, PNG_FILTER_NONE | PNG_FILTER_SUB | PNG_FILTER_PAETH);
}

std::string Writer::Write() {
    if (!m_info)
        return {};
    const bool isWritten = Succeeds(m_png, [this] {
        SetHeader();
        png_write_info(m_png, m_info);
        png_set_bgr(m_png);
        for (unsigned row = m_picture.getHeight(); row > 0; --row)
            png_write_row(m_png, m_picture.Row(row - 1).data());
        png_write_end(m_png, nullptr);
    });
    return isWritten ? std::move(m_file) : "";
}

} // namespace

bool HasShadesOfGrey(const fipWinImage& picture) {
    const std::span palette = picture.Palette();
    for (std::size_t index = 0; index < palette.size(); ++index) {
        const RGBQUAD colour = palette[index];
        const std::size_t grey = index * 255 / (palette.size() - 1);
        if (colour.rgbRed != grey || colour.rgbGreen != grey || colour.rgbBlue != grey)
            return false;
    }
    return !palette.empty();
}

SIZE ReadPngSize(FileBytes file) {
    Reader reader(file);
    return reader.ReadHeader() ? reader.Size() : SIZE{};
}

fipWinImage ReadPng(FileBytes file, bool startWillDo) {
    Reader reader(file);
    return reader.ReadHeader() ? reader.ReadPicture(startWillDo) : fipWinImage();
}

std::string WritePng(const fipWinImage& picture) {
    if (picture.getBitsPerPixel() != 16 && !IsOpaque(picture))
        return Writer(picture).Write();
    fipWinImage colours = picture;
    colours.convertTo24Bits();
    return Writer(colours).Write();
}

} // namespace Platform
