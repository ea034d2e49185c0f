#pragma once

#include "platform/windows/Dialogs.h"

#include <memory>
#include <vector>

class BaseViewThreadContext;
class RouteSearchState;
class RouteStopList;

/// The framed middle of the dialog "Как проехать?": up to four points of the route, each with its marker, its field and
/// the buttons that move and remove it. A car route has any number of points, through which the rows scroll; a trip by
/// public transport shows only its ends.
class RouteStopRows {
public:
    /// The controls that it expects in the dialog. The hidden frame gives their place; they come later in the tab order
    /// than the fields, which are put behind the control `before`.
    static constexpr int kFrameId = 1128;
    static void AddItemsTo(DialogTemplate& layout);

    /// Throws Tesvil::exception when a field cannot be made.
    RouteStopRows(BaseViewThreadContext& context, RouteSearchState& route, HWND dialog, HWND before);
    ~RouteStopRows();

    /// Fills the rows and fits the frame to them. Unless it is forced, rows that show the right points are left alone.
    void Refresh(bool force);
    /// In the dialog's client area.
    RECT GetFrame() const;
    void PaintFrame(HDC dc) const;

    /// The next refresh begins with the first point.
    void Rewind() { m_firstVisible = 0; }
    /// The next refresh shows the new point, and FocusPendingRow then gives it the keyboard.
    void AppendStop();
    void FocusPendingRow();
    /// False when no row in sight is empty.
    bool FocusEmptyRow();

    /// Takes what has been typed into a row, as leaving it does.
    void FinishTyping();
    // Both count what is only typed so far.
    bool HasAnyPoint() const { return CountNamed() > 0; }
    bool HasBothEnds() const;

    /// False when the button is not one of the rows'.
    bool OnClicked(int id);
    void OnScroll(int request);
    /// The point is on the screen.
    void OnWheel(int delta, POINT point);
    /// In pixels; false when there is nothing to scroll.
    bool OnSwipe(int distance);

    /// For Tab in a field: scrolls when the next point is hidden. False leaves the key to the dialog.
    bool TabToHiddenPoint(bool backwards);
    /// For Tab that leads into the rows, at their first or last point. False leaves the key to the dialog.
    bool TabInto(bool backwards);

private:
    struct Row;

    /// What the rows were last filled with.
    struct Shown {
        std::vector<int> points;
        int count = 0;
        bool publicTransport = false;

        bool operator==(const Shown&) const = default;
    };

    std::vector<int> ChoosePoints() const;
    void FillRow(int number);
    void PlaceRow(const Row& row, int top) const;
    void FitFrame();

    bool IsNamed(int index) const;
    int CountNamed() const;

    bool HasOpenList() const;
    bool CanScroll() const;
    int GetLastPosition() const;
    void ScrollTo(int position);

    void Move(const Row& row, int offset);
    void Remove(const Row& row);

    RouteStopList& m_list;
    HWND m_dialog;
    HWND m_scrollBar;
    int m_rowHeight;
    std::vector<std::unique_ptr<Row>> m_rows;
    Shown m_shown;
    int m_firstVisible = 0;
    int m_swiped = 0; ///< Towards the next row.
    int m_rowToFocus = -1;
};
