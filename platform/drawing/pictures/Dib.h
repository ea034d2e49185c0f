#pragma once

#include "platform/drawing/pictures/Formats.h"

#include <algorithm>

namespace Platform {

/// None where the file has ended.
inline FileBytes BytesFrom(FileBytes file, std::size_t offset) {
    return file.subspan(std::min(offset, file.size()));
}

/// What the file no longer holds is 0.
template <class Value>
Value ValueAt(FileBytes file, std::size_t offset) {
    Value value{};
    const FileBytes rest = BytesFrom(file, offset);
    std::copy_n(rest.data(), std::min(sizeof value, rest.size()), reinterpret_cast<BYTE*>(&value));
    return value;
}

template <class... Values>
void AppendValues(std::string& file, const Values&... values) {
    (file.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
}

/// What the rows no longer hold stays as it is.
void ReadRows(FileBytes rows, fipWinImage& picture);
void AppendRows(std::string& file, const fipWinImage& picture);

/// Whether any pixel, of 32 bits, isn't clear.
bool HasAlpha(const fipWinImage& picture);

/// A device-independent bitmap as BMP and icon files hold it: a header, colours and pixels.
class Dib {
public:
    /// The file from the header on. An icon's counts the rows of its mask too, which follows the pixels.
    explicit Dib(FileBytes file, bool hasMask = false);

    /// 0 if it can't be read.
    SIZE Size() const;

    /// Where the pixels begin, from the header, if the file doesn't say it.
    std::size_t UsualPixelsAt() const;

    fipWinImage Read(std::size_t pixelsAt) const;

private:
    FileBytes m_file;
    BITMAPINFOHEADER m_header{};
};

/// With that height in its header. 16 bits become 24.
std::string WriteDib(const fipWinImage& picture, unsigned height);

} // namespace Platform
