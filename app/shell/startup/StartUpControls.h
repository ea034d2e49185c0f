#pragma once

#include "app/shell/StartUpDlg.h"
#include "platform/windows/Controls.h"
#include "platform/windows/WindowObject.h"
#include "ui/frame/theme/ThemeBitmap.h"

#include <vector>

struct OfferedBase;

// The start-up dialog's controls. Each takes over a control of its template.

/// A city's name, and after it in a paler colour what follows the first "/".
class SplitTextPainter {
public:
    /// In the field the name is bold, in the list both halves are smaller.
    enum class Place { Field, List };

    explicit SplitTextPainter(Place place);

    void DrawSplitText(HDC dc, const RECT& rect, const std::wstring& text, int offset) const;
    int GetTextHeight() const { return m_height; }
    HGDIOBJ GetFirstFont() const { return m_first.get(); }

private:
    jqMap::GdiObject m_first;
    jqMap::GdiObject m_second;
    int m_height = 0;
};

/// Shows the city on the dialog's face while the chooser is hidden.
class StartUpDlg::Label final : public WindowObject {
public:
    /// The arrow stands where the chooser's button is.
    Label(HWND label, const ComboBox& chooser);

private:
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(const DRAWITEMSTRUCT& item) const;

    const ComboBox& m_chooser;
    const SplitTextPainter m_painter{SplitTextPainter::Place::Field};
    const ThemeBitmap m_arrow;
};

/// The chooser's dropped list, over which the cursor is a hand.
class StartUpDlg::ListBox final : public WindowObject {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};

/// The list of cities, and as its last item a link to the web site. The link never stays selected, and the dialog does
/// not hear of it.
class StartUpDlg::ComboBox final : public WindowObject {
public:
    /// Selects the first city.
    ComboBox(HWND combo, const std::vector<OfferedBase>& bases);

    /// The index of the city that was selected last.
    int GetCity() const { return m_city; }
    RECT GetButtonRect() const;

private:
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;
    /// True for the link.
    bool OnSelected();
    void DrawItem(const DRAWITEMSTRUCT& item) const;
    void DrawLink(HDC dc, const RECT& rect) const;

    const SplitTextPainter m_fieldPainter{SplitTextPainter::Place::Field};
    const SplitTextPainter m_listPainter{SplitTextPainter::Place::List};
    const int m_linkItem;
    int m_city = 0;
    ListBox m_list;
};

/// A click on the bar asks the dialog to close.
class StartUpDlg::Progress final : public WindowObject {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
