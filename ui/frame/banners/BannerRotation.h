#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/frame/BannerClick.h"
#include "ui/frame/theme/ThemeBitmap.h"

#include <optional>

class City;

namespace VeskData {
class query_banner;
}

/// The pictures of one of a city's banner tables, one after the other from a random one on. Rows that cannot be read or
/// decoded are left out; a city without any has no picture.
class BannerRotation {
public:
    BannerRotation(City& city, BannerKind kind, std::function<void(const BannerClick&)> onClick);
    ~BannerRotation();

    /// From now on turns with that period, except while the window's frame is minimised, and calls `turned` each time.
    /// A period of 0 leaves the first picture.
    void Start(HWND window, UINT milliseconds, std::function<void()> turned);

    /// Null without a picture.
    const ThemeBitmap* GetPicture() const { return m_picture ? &*m_picture : nullptr; }
    SIZE GetSize() const { return m_picture ? m_picture->GetSize() : SIZE{}; }

    /// Remembers the advertiser, so that a turn in the middle of a click does not change what is opened.
    void Press() { m_pressed = m_organisation; }
    /// Ends a press; `inside` makes it a click.
    void Release(bool inside);

private:
    template <class Table>
    void Open();
    void Turn();
    bool Load(std::uint32_t row);

    City& m_city;
    BannerKind m_kind;
    std::function<void(const BannerClick&)> m_onClick;
    std::unique_ptr<VeskData::query_banner> m_query;
    std::uint32_t m_rowCount = 0;
    std::uint32_t m_row = 0;
    std::uint32_t m_organisation = 0;
    std::uint32_t m_pressed = 0;
    std::optional<ThemeBitmap> m_picture;
    std::optional<CallbackWindow> m_timer;
};
