#pragma once

#include "platform/drawing/WinImage.h"

#include <memory>
#include <string>

// The formats of picture files. Their bytes come from strangers: each size is checked against what is there, and no
// more memory is taken than a sane picture of that size needs (IsSanePictureSize). What can't be read gives a picture
// that isn't valid, and a size of 0. A JPEG or GIF that breaks off gives what its start holds.

namespace Platform {

using FileBytes = std::span<const BYTE>;

/// Read from the header alone; 0 for a file of another format.
SIZE ReadPngSize(FileBytes file);
SIZE ReadJpegSize(FileBytes file);
SIZE ReadGifSize(FileBytes file); ///< of the whole animation; of its first frame if it states none
SIZE ReadBmpSize(FileBytes file);
SIZE ReadIcoSize(FileBytes file, int page = 0);

/// Of 16 bits a colour it keeps 8. One that breaks off isn't valid, unless its start will do.
fipWinImage ReadPng(FileBytes file, bool startWillDo = false);
std::string WritePng(const fipWinImage& picture);

/// Whether a pixel's number says how light it is, as in a new picture of up to 8 bits.
bool HasShadesOfGrey(const fipWinImage& picture);

/// In 24 bits, or in 8 if it has only greys. It takes far less memory when its width and height are divided by 2, 4
/// or 8.
fipWinImage ReadJpeg(FileBytes file, int divisor = 1);
std::string WriteJpeg(const fipWinImage& picture);

/// The first frame as it is shown, in 32 bits.
fipWinImage ReadGif(FileBytes file);

/// Shows the frames of a file on a screen; both stay the caller's. From one frame to the next, only that one is read,
/// and only what it changes is drawn.
class GifPlayer {
public:
    /// Pixels with alpha, which are either opaque or 0.
    struct Screen {
        RGBQUAD* top = nullptr; ///< Without it nothing is shown.
        SIZE size{};            ///< that of ReadGifSize
        std::ptrdiff_t toNextRow = 0;
    };

    GifPlayer(FileBytes file, Screen screen);
    /// Makes the screen, which has to stay in its place: not valid for a file that can't be read.
    GifPlayer(FileBytes file, fipWinImage& screen);
    ~GifPlayer();

    /// For how many milliseconds it stays; nothing when there is none of that number, from 0.
    std::optional<UINT> Show(int frame);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

fipWinImage ReadBmp(FileBytes file);
std::string WriteBmp(const fipWinImage& picture);

int CountIcoPages(FileBytes file);

/// Of equally large ones, that with the most colours.
int FindLargestIcoPage(FileBytes file);

/// With alpha, which the icon's mask gives where its pixels have none, it has 32 bits. Without, it has the depth of the
/// file, and the mask isn't looked at.
fipWinImage ReadIco(FileBytes file, int page, bool withAlpha);
std::string WriteIco(const fipWinImage& picture);

} // namespace Platform
