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
SIZE ReadGifSize(FileBytes file); ///< of the whole animation
SIZE ReadBmpSize(FileBytes file);
SIZE ReadIcoSize(FileBytes file, int page = 0);

/// Of 16 bits a colour it keeps 8. One that breaks off isn't valid, unless its start will do.
fipWinImage ReadPng(FileBytes file, bool startWillDo = false);
std::string WritePng(const fipWinImage& picture);

/// Whether a pixel's number says how light it is, as in a new picture of up to 8 bits.
bool HasShadesOfGrey(const fipWinImage& picture);

/// In 24 bits, or in 8 if it has only greys.
fipWinImage ReadJpeg(FileBytes file);
std::string WriteJpeg(const fipWinImage& picture);

/// The first frame alone, with its palette.
fipWinImage ReadGif(FileBytes file);

/// Shows the frames of a file, whose bytes stay the caller's. From one frame to the next, only that one is read.
class GifPlayer {
public:
    explicit GifPlayer(FileBytes file);
    ~GifPlayer();

    /// As it is shown, in 32 bits, with the time that it stays. Not valid when there is none of that number, from 0.
    fipWinImage Show(int frame);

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
