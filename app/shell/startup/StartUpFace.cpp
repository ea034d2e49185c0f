#include "app/shell/startup/StartUpFace.h"

#include "app/shell/splash/Rotation.h"
#include "core/drawing/LoadImage.h"
#include "data/file/vesk_data_file.h"
#include "platform/Rect.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/theme/ThemeBitmap.h"

#include <algorithm>

namespace {

constexpr const wchar_t* kRotationSetting = L"LastStartScreenBannerId";

constexpr UINT kBorderPicture = 1070;
constexpr RECT kBorderMargins{4, 4, 4, 4};
constexpr UINT kHeaderPicture = 596;
constexpr RECT kHeader{21, 21, 111, 64};

constexpr SIZE kStandardSize{558, 430};
constexpr RECT kSingleSlot{10, 88, 546, 419};
constexpr RECT kTileSlots[] = {{9, 87, 274, 249}, {9, 258, 274, 420}, {283, 87, 548, 249}, {283, 258, 548, 420}};

constexpr int kFullPictureMargin = 7;
constexpr int kFullPictureTop = 85;

bool IsTileSize(SIZE size) {
    return (size.cx == Width(kSingleSlot) || size.cx == Width(kTileSlots[0])) &&
           (size.cy == Height(kSingleSlot) || size.cy == Height(kTileSlots[0]));
}

} // namespace

struct StartUpFace::FullPicture {
    RECT Rect() const {
        const SIZE size = picture->getSize();
        return {kFullPictureMargin, kFullPictureTop, kFullPictureMargin + size.cx, kFullPictureTop + size.cy};
    }

    SIZE FaceSize() const { return {Rect().right + kFullPictureMargin, Rect().bottom + kFullPictureMargin}; }

    std::shared_ptr<fipWinImage> picture;
    SplashLink link;
};

const VeskData::tbl_front_splash* GetFrontSplashTable(VeskData::vesk_data_file& file) {
    const auto* table = file.has_quickdata() ? file.get_quick_tables().get<VeskData::tbl_front_splash>() : nullptr;
    return table && table->row_count() > 0 ? table : nullptr;
}

StartUpFace::StartUpFace(VeskData::vesk_data_file& file)
    : StartUpFace(GetFrontSplashTable(file), ChooseFullPicture(file).get()) {}

StartUpFace::StartUpFace(const VeskData::tbl_front_splash* table, const FullPicture* full)
    : SplashFace(full ? full->FaceSize() : kStandardSize) {
    DrawBackground();
    if (full) {
        m_pictures.push_back({full->link, full->Rect()});
        DrawFramedPicture(full->picture.get(), full->Rect());
    } else if (table) {
        LayOutTiles(*table);
    }
    DrawBorder();
}

std::unique_ptr<StartUpFace::FullPicture> StartUpFace::ChooseFullPicture(VeskData::vesk_data_file& file) {
    const auto* table = GetFrontSplashTable(file);
    if (!table)
        return nullptr;

    const std::wstring& city = file.get_header().name;
    const std::uint32_t row = NextRowInTurn(city, kRotationSetting, table->row_count());
    const auto query = table->make_query();
    const auto picture = query->seek(row) ? LoadImageFromMemory(query->pict()) : nullptr;
    if (!picture || IsTileSize(picture->getSize()))
        return nullptr;

    RememberRowShown(city, kRotationSetting, row);
    return std::make_unique<FullPicture>(FullPicture{picture, SplashLink::Read(*query)});
}

void StartUpFace::DrawBackground() const {
    const GradientStop stops[] = {{0.0, GetSplashColour(L"StartUpTop")},
                                  {0.2, GetSplashColour(L"StartUpMiddle")},
                                  {0.8, GetSplashColour(L"StartUpMiddle")},
                                  {0.9, GetSplashColour(L"StartUpGleam")},
                                  {1.0, GetSplashColour(L"StartUpBottom")}};
    FillVerticalGradient(stops);
    ThemeBitmap(MAKEINTRESOURCEW(kHeaderPicture)).Draw(Dc(), {kHeader.left, kHeader.top});
}

void StartUpFace::DrawBorder() const {
    ThemeBitmap(MAKEINTRESOURCEW(kBorderPicture)).DrawNineGrid(Dc(), Rect(), kBorderMargins);
}

void StartUpFace::LayOutTiles(const VeskData::tbl_front_splash& table) {
    const std::size_t count = std::min<std::size_t>(table.row_count(), std::size(kTileSlots));
    std::vector<RECT> slots = count == 1 ? std::vector{kSingleSlot} : std::vector(kTileSlots, kTileSlots + count);
    std::ranges::shuffle(slots, MakeRandomSource());

    const auto query = table.make_query();
    for (std::uint32_t row = 1; row <= count && query->seek(row); ++row) {
        m_pictures.push_back({SplashLink::Read(*query), slots[row - 1]});
        if (const auto picture = LoadImageFromMemory(query->pict()))
            DrawFramedPicture(picture.get(), slots[row - 1]);
    }
}

const SplashLink* StartUpFace::FindLink(POINT point) const {
    for (const StartUpDlg::PictureEntry& picture : m_pictures)
        if (picture.link.IsClickable() && PtInRect(&picture.rect, point))
            return &picture.link;
    return nullptr;
}

StartUpFace::Layout StartUpFace::GetLayout() const {
    const int left = kHeader.right + 21;
    const int right = Rect().right - 14;
    return {.line = {left, 42, right, 54},
            .progress = {left, 54, right, 64},
            .next = {right - 77, 14, right, 40},
            .city = {left - 3, 14, right - 94, 38}};
}
