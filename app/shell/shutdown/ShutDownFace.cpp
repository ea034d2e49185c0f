#include "app/shell/shutdown/ShutDownFace.h"

#include "platform/Rect.h"
#include "platform/drawing/Text.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "ui/frame/theme/ThemeBitmap.h"

namespace {

constexpr UINT kLeftCornerPicture = 649;
constexpr UINT kRightCornerPicture = 1341;

constexpr SIZE kStandardPicture{265, 122};
constexpr int kMargin = 7;
constexpr int kTitleFontHeight = 11;
constexpr int kTitleBottom = 44;
constexpr int kHeaderHeight = 51;
constexpr int kProgressHeight = 10;
constexpr int kAbovePicture = kHeaderHeight + kMargin;
constexpr int kBelowPicture = kProgressHeight + 2 * kMargin;

SIZE FaceSizeFor(const fipWinImage* picture) {
    const SIZE size = picture ? picture->getSize() : kStandardPicture;
    return {size.cx + 2 * kMargin, size.cy + kAbovePicture + kBelowPicture};
}

} // namespace

ShutDownFace::ShutDownFace(const fipWinImage* picture, const std::wstring& title) : SplashFace(FaceSizeFor(picture)) {
    FillBackground();
    DrawFrame(Rect());
    DrawTitle(title);
    DrawCorners();
    DrawFramedPicture(picture, GetPictureRect());
}

RECT ShutDownFace::GetPictureRect() const {
    return {kMargin, kAbovePicture, Rect().right - kMargin, Rect().bottom - kBelowPicture};
}

RECT ShutDownFace::GetProgressRect() const {
    return {kMargin, Rect().bottom - kMargin - kProgressHeight, Rect().right - kMargin, Rect().bottom - kMargin};
}

void ShutDownFace::FillBackground() const {
    const double edge = 1.0 * kHeaderHeight / Height(Rect());
    const GradientStop stops[] = {{0, GetSplashColour(L"ShutDownHeaderTop")},
                                  {edge, GetSplashColour(L"ShutDownBottom")},
                                  {edge, GetSplashColour(L"ShutDownBodyTop")},
                                  {1, GetSplashColour(L"ShutDownBottom")}};
    FillVerticalGradient(stops);
}

void ShutDownFace::DrawTitle(const std::wstring& title) const {
    const jqMap::GdiObject font = MakeSplashFont(L"Tahoma", kTitleFontHeight, FW_NORMAL);
    const jqMap::ScopedSelection selection(Dc(), font.get());
    SetBkMode(Dc(), TRANSPARENT);
    SetTextColor(Dc(), GetSplashColour(L"ShutDownTitle"));
    RECT line{kMargin, 0, Rect().right - kMargin, kTitleBottom};
    DrawTextW(Dc(), title.c_str(), -1, &line, DT_SINGLELINE | DT_BOTTOM | DT_NOCLIP | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void ShutDownFace::DrawCorners() const {
    ThemeBitmap(MAKEINTRESOURCEW(kLeftCornerPicture)).Draw(Dc(), {0, 0});
    const ThemeBitmap right(MAKEINTRESOURCEW(kRightCornerPicture));
    right.Draw(Dc(), {Rect().right - right.GetSize().cx, 0});
}
