#pragma once

#include "platform/windows/Dialogs.h"
#include "platform/windows/WindowObject.h"
#include "plugins/layers/forms/PictureIcon.h"

#include <map>

struct DRAWITEMSTRUCT;

namespace LumoLayer {

enum TThumbnailSource { tsPicture, tsFile };

/// A picture with its text.
struct TThumbnail {
    TPicture Picture;
    TThumbnailSource Source = tsPicture;
    std::wstring Filename;
    std::wstring Caption;
    int Tag = 0;
};

using TThumbnails = std::vector<TThumbnail>;

enum TThumbnailOrientation {
    toVertical,  ///< The items have equal sides. A list with LBS_MULTICOLUMN has as many columns as fit.
    toHorizontal ///< One row as high as the list, which has LBS_MULTICOLUMN.
};

/// A list box that shows thumbnails. It keeps them while it has no window.
class TPictureList final : public WindowObject {
public:
    /// Takes over a list box with LBS_OWNERDRAWFIXED.
    void Attach(HWND listBox);

    /// Around changes of the members below. They may be nested; the last end shows what has changed.
    void BeginUpdate() { ++m_updates; }
    void EndUpdate();

    TThumbnails Thumbnails;
    int ThumbnailSize = 64;
    TThumbnailOrientation Orientation = toVertical;
    bool ShowCaption = true;
    bool ShowSelection = true;
    /// A picture with the source tsFile is read from its file when it is first shown.
    bool Buffered = true;

    /// -1 for none; kept from one window to the next.
    int ItemIndex() const { return m_selected; }
    /// Scrolls to it.
    void Select(int index);
    /// The item at a point on the screen, or -1.
    int ItemAt(POINT point) const;
    /// On the screen.
    RECT ItemRect(int index) const;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;

    LRESULT Ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(Handle(), message, wParam, lParam);
    }
    int Count() const { return static_cast<int>(Thumbnails.size()); }
    void Arrange() const;
    void Synchronize();
    RECT RectInList(int index) const;

    void Paint(const DRAWITEMSTRUCT& item);
    /// Takes its room off the area.
    void PaintCaption(HDC dc, const std::wstring& caption, RECT& area) const;
    void PaintPicture(HDC dc, TThumbnail& thumbnail, const RECT& area);

    int m_updates = 0;
    int m_selected = -1;
    /// Of the pictures that have been shown.
    std::map<TPicture, PictureIcon> m_icons;
};

} // namespace LumoLayer
