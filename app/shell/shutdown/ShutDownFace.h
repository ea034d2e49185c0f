#pragma once

#include "app/shell/splash/SplashFace.h"

#include <string>

/// The shut-down dialog's picture under the logos and the city's name.
class ShutDownFace final : public SplashFace {
public:
    /// The picture may be null.
    ShutDownFace(const fipWinImage* picture, const std::wstring& title);

    RECT GetPictureRect() const;
    RECT GetProgressRect() const;

private:
    void FillBackground() const;
    void DrawTitle(const std::wstring& title) const;
    void DrawCorners() const;
};
