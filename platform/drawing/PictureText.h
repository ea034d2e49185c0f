#pragma once

/// While one exists, the letters that its thread draws are part of a picture, like the names on a map, and no text of
/// the window that shows them (windows/ScreenContent.h). They look the same.
class PictureText {
public:
    PictureText();
    ~PictureText();
    PictureText(const PictureText&) = delete;
    PictureText& operator=(const PictureText&) = delete;
};
