#pragma once

#include "app/shell/StartUpDlg.h"
#include "app/shell/splash/SplashFace.h"
#include "app/shell/splash/SplashLink.h"
#include "data/tables/adverts/picture_tables.h"

#include <vector>

namespace VeskData {
class vesk_data_file;
}

struct StartUpDlg::PictureEntry {
    SplashLink link;
    RECT rect{};
};

/// Null when the city has no start-up pictures. This loads the file's quick block, and throws when that is damaged.
const VeskData::tbl_front_splash* GetFrontSplashTable(VeskData::vesk_data_file& file);

/// The start-up dialog's header over the city's pictures: the one whose turn it is, in its own size, or if that is a
/// tile, up to four tiles in any order. Without pictures only the header.
class StartUpFace final : public SplashFace {
public:
    /// Where the dialog's controls go.
    struct Layout {
        RECT line;
        RECT progress;
        RECT next;
        RECT city;
    };

    explicit StartUpFace(VeskData::vesk_data_file& file);

    const std::vector<StartUpDlg::PictureEntry>& GetPictures() const { return m_pictures; }
    /// Null unless a picture with an article is there.
    const SplashLink* FindLink(POINT point) const;
    Layout GetLayout() const;

private:
    struct FullPicture;

    /// Null unless the row whose turn it is holds a picture that is no tile.
    static std::unique_ptr<FullPicture> ChooseFullPicture(VeskData::vesk_data_file& file);
    StartUpFace(const VeskData::tbl_front_splash* table, const FullPicture* full);

    void DrawBackground() const;
    void DrawBorder() const;
    void LayOutTiles(const VeskData::tbl_front_splash& table);

    std::vector<StartUpDlg::PictureEntry> m_pictures;
};
