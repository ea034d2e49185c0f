#include "platform/drawing/pictures/Dib.h"

#include "platform/drawing/PictureFile.h"

namespace Platform {
namespace {

constexpr DWORD kRunsOfBytes = 1;
constexpr DWORD kRunsOfNibbles = 2;

/// The oldest header has sides of 16 bits, and colours of 3 bytes.
struct CoreHeader {
    DWORD size;
    WORD width, height, planes, bitCount;
};

BITMAPINFOHEADER ReadHeader(FileBytes file) {
    const auto core = ValueAt<CoreHeader>(file, 0);
    if (core.size == sizeof core)
        return {core.size, core.width, core.height, core.planes, core.bitCount};
    // What a short header leaves out is 0.
    return ValueAt<BITMAPINFOHEADER>(file.first(std::min<std::size_t>(core.size, file.size())), 0);
}

bool IsSupported(const BITMAPINFOHEADER& header) {
    constexpr std::pair<WORD, DWORD> kKinds[] = {
        {1, BI_RGB},  {4, BI_RGB},        {4, kRunsOfNibbles}, {8, BI_RGB},  {8, kRunsOfBytes},
        {16, BI_RGB}, {16, BI_BITFIELDS}, {24, BI_RGB},        {32, BI_RGB}, {32, BI_BITFIELDS}};
    return std::ranges::count(kKinds, std::pair(header.biBitCount, header.biCompression)) != 0;
}

/// Reads runs of equal pixels and of others. What would lie outside of the picture is left out.
class RunReader {
public:
    RunReader(FileBytes runs, fipWinImage& picture) : m_runs(runs), m_picture(picture) {}

    void Read() {
        while (!m_runs.empty() && m_row < m_picture.getHeight())
            ReadRun();
    }

private:
    BYTE Next() {
        const BYTE next = m_runs.empty() ? 0 : m_runs[0];
        m_runs = BytesFrom(m_runs, 1);
        return next;
    }

    void Put(BYTE index) {
        if (m_x < m_picture.getWidth())
            m_picture.setPixelIndex(m_x, m_row, index);
        ++m_x;
    }

    /// A byte is one pixel or, in 4 bits, two.
    void PutEqual(unsigned count, BYTE byte) {
        const bool isPair = m_picture.getBitsPerPixel() == 4;
        for (unsigned i = 0; i < count; ++i)
            Put(isPair && i % 2 == 0 ? byte >> 4 : byte);
    }

    void PutOthers(unsigned count) {
        const unsigned perByte = 8 / m_picture.getBitsPerPixel();
        for (unsigned i = 0; i < count; i += perByte)
            PutEqual(std::min(perByte, count - i), Next());
        if ((count + perByte - 1) / perByte % 2 != 0)
            Next();
    }

    void ReadRun() {
        constexpr BYTE kRowEnd = 0, kEnd = 1, kJump = 2;
        const BYTE count = Next(), value = Next();
        if (count > 0) {
            PutEqual(count, value);
        } else if (value == kRowEnd) {
            m_x = 0;
            ++m_row;
        } else if (value == kEnd) {
            m_runs = {};
        } else if (value == kJump) {
            m_x += Next();
            m_row += Next();
        } else {
            PutOthers(value);
        }
    }

    FileBytes m_runs;
    fipWinImage& m_picture;
    unsigned m_x = 0;
    unsigned m_row = 0;
};

/// The oldest header has colours of 3 bytes.
std::size_t BytesPerColour(const BITMAPINFOHEADER& header) {
    return header.biSize == sizeof(CoreHeader) ? 3 : sizeof(RGBQUAD);
}

/// Above 8 bits there may be some too, which nobody needs.
std::size_t CountColours(const BITMAPINFOHEADER& header) {
    if (header.biBitCount > 8)
        return header.biClrUsed;
    const DWORD most = 1 << header.biBitCount;
    return header.biClrUsed == 0 ? most : std::min(header.biClrUsed, most);
}

/// What the file leaves out is black.
void ReadPalette(FileBytes file, const BITMAPINFOHEADER& header, std::span<RGBQUAD> palette) {
    const std::size_t size = BytesPerColour(header), count = CountColours(header);
    for (std::size_t i = 0; i < palette.size(); ++i) {
        palette[i] = i < count ? ValueAt<RGBQUAD>(file, header.biSize + i * size) : RGBQUAD{};
        palette[i].rgbReserved = 0;
    }
}

/// Which bits of a pixel are which colour.
struct Masks {
    DWORD red, green, blue, alpha;
    bool operator==(const Masks&) const = default;
};

Masks ReadMasks(FileBytes file, const BITMAPINFOHEADER& header) {
    constexpr DWORD kSizeWithAlpha = 56;
    auto masks = ValueAt<Masks>(file, sizeof header);
    if (header.biSize < kSizeWithAlpha)
        masks.alpha = header.biBitCount == 32 ? ~(masks.red | masks.green | masks.blue) : 0;
    return masks;
}

BYTE Channel(DWORD pixel, DWORD mask) {
    return mask == 0 ? 0 : static_cast<BYTE>(std::uint64_t{pixel & mask} * 255 / mask);
}

fipWinImage ApplyMasks(fipWinImage picture, const Masks& masks) {
    const bool isWide = picture.getBitsPerPixel() == 32;
    picture.hasSixBitsOfGreen = !isWide && masks == Masks{0xF800, 0x7E0, 0x1F, 0};
    if (picture.hasSixBitsOfGreen ||
        masks == (isWide ? Masks{0xFF0000, 0xFF00, 0xFF, 0xFF000000} : Masks{0x7C00, 0x3E0, 0x1F, 0}))
        return picture;

    fipWinImage result(picture.getWidth(), picture.getHeight(), 32);
    const std::size_t size = picture.getBitsPerPixel() / 8;
    for (unsigned row = 0; row < picture.getHeight(); ++row)
        for (unsigned x = 0; x < picture.getWidth(); ++x) {
            const auto pixel = ValueAt<DWORD>(picture.Row(row).subspan(x * size, size), 0);
            result.Pixels(row)[x] = {Channel(pixel, masks.blue), Channel(pixel, masks.green), Channel(pixel, masks.red),
                                     Channel(pixel, masks.alpha)};
        }
    if (!isWide && masks.alpha == 0)
        result.convertTo24Bits();
    return result;
}

void TurnOver(fipWinImage& picture) {
    for (unsigned low = 0, high = picture.getHeight() - 1; low < high; ++low, --high)
        std::ranges::swap_ranges(picture.Row(low), picture.Row(high));
}

} // namespace

void ReadRows(FileBytes rows, fipWinImage& picture) {
    for (unsigned row = 0; row < picture.getHeight() && !rows.empty(); ++row) {
        const std::span<BYTE> target = picture.Row(row);
        std::copy_n(rows.data(), std::min(rows.size(), target.size()), target.data());
        rows = BytesFrom(rows, target.size());
    }
}

void AppendRows(std::string& file, const fipWinImage& picture) {
    for (unsigned row = 0; row < picture.getHeight(); ++row)
        file.append(reinterpret_cast<const char*>(picture.Row(row).data()), picture.Row(row).size());
}

bool HasAlpha(const fipWinImage& picture) {
    for (unsigned row = 0; row < picture.getHeight(); ++row)
        if (std::ranges::any_of(picture.Pixels(row), &RGBQUAD::rgbReserved))
            return true;
    return false;
}

Dib::Dib(FileBytes file, bool hasMask) : m_file(file), m_header(ReadHeader(file)) {
    if (hasMask) {
        m_header.biHeight = std::max(m_header.biHeight, 0) / 2;
        m_header.biCompression = BI_RGB;
    }
}

SIZE Dib::Size() const {
    const LONG width = m_header.biWidth, height = m_header.biHeight;
    const unsigned rows = height < 0 ? 0u - height : height;
    const bool isSane = width > 0 && rows > 0 && IsSanePictureSize(width, rows) && IsSupported(m_header);
    return isSane ? SIZE{width, static_cast<LONG>(rows)} : SIZE{};
}

std::size_t Dib::UsualPixelsAt() const {
    const bool masksFollow = m_header.biSize == sizeof m_header && m_header.biCompression == BI_BITFIELDS;
    return m_header.biSize + (masksFollow ? 3 * sizeof(DWORD) : 0) + CountColours(m_header) * BytesPerColour(m_header);
}

fipWinImage Dib::Read(std::size_t pixelsAt) const {
    // Runs make a picture smaller by no more than that. A small file that claims a huge one has nothing to show.
    constexpr std::uint64_t kMostGrowth = 1000;
    const FileBytes pixels = BytesFrom(m_file, pixelsAt);
    const SIZE size = Size();
    if (std::uint64_t(size.cx) * size.cy * m_header.biBitCount > pixels.size() * 8 * kMostGrowth)
        return {};
    fipWinImage picture(size.cx, size.cy, m_header.biBitCount);
    if (!picture.isValid())
        return picture;

    ReadPalette(m_file.first(m_file.size() - pixels.size()), m_header, picture.Palette());
    if (m_header.biCompression == kRunsOfBytes || m_header.biCompression == kRunsOfNibbles)
        RunReader(pixels, picture).Read();
    else
        ReadRows(pixels, picture);
    if (m_header.biCompression == BI_BITFIELDS)
        picture = ApplyMasks(std::move(picture), ReadMasks(m_file, m_header));
    if (m_header.biHeight < 0)
        TurnOver(picture);
    return picture;
}

std::string WriteDib(const fipWinImage& picture, unsigned height) {
    if (picture.getBitsPerPixel() == 16) {
        fipWinImage wider = picture;
        wider.convertTo24Bits();
        return WriteDib(wider, height);
    }
    std::string dib;
    AppendValues(dib, BITMAPINFOHEADER{sizeof(BITMAPINFOHEADER), static_cast<LONG>(picture.getWidth()),
                                       static_cast<LONG>(height), 1, static_cast<WORD>(picture.getBitsPerPixel())});
    for (const RGBQUAD& colour : picture.Palette())
        AppendValues(dib, colour);
    AppendRows(dib, picture);
    return dib;
}

} // namespace Platform
