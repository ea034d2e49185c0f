#pragma once

#include "api/util/Wrappers.h"
#include "directory/cells/DateWatch.h"
#include "directory/grid/GridPosition.h"
#include "directory/grid/GridRows.h"
#include "platform/windows/WindowObject.h"
#include "ui/frame/tooltips/RibbonToolTipsHelper.h"

class DirectoryViewCOMObject;

/// The window with a page's cards. Layout is lazy: a change only marks the grid, which measures the cells in sight
/// before it is next painted or pointed at. Mouse and keyboard are in DirectoryViewGridInput.cpp.
class DirectoryViewGrid final : public WindowObject, public ICellHost, private RibbonToolTipsHelper::IToolTipsHandler {
public:
    /// What each card in sight answers to WM_GETPARTS; it is checked while it is expanded.
    static constexpr const wchar_t* kCardTag = L"Vesk.Dir.Card";

    DirectoryViewGrid(BaseViewThreadContext& context, HWND parent);
    ~DirectoryViewGrid() override;

    /// Shows the notices, and below them the results, which may be null. With a position all are new to the user.
    /// Without one it is the same list, changed, and what is in sight stays in its place.
    void SetCells(CellControllers notices, std::shared_ptr<const CellControllers> results,
                  std::optional<GridPosition> position);
    GridPosition GetPosition() const { return {m_viewport.GetAnchor(), m_focusedRow, m_mostCells}; }

    /// Whether the wheel's steps glide.
    void SetAnimationEnabled(bool enabled) { m_animated = enabled; }

    bool HasCell(const DirectoryViewCell& cell) const { return m_rows.FindRow(&cell) >= 0; }
    void RevealCell(const DirectoryViewCell& cell) override;

private:
    using Place = RowViewport::Place;

    /// A cell, and a point relative to it.
    struct Hit {
        int row = -1;
        ComPtr<DirectoryViewCell> cell;
        POINT point{};
    };

    ComPtr<VeskCore::IDirectoryView> GetViewObject() override;
    std::wstring WrapContent(const std::wstring& content) override;
    void OnCellChanged() override;
    void RepaintCell(const DirectoryViewCell& cell) override;
    std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Rows and layout

    CellControllers ListRows();
    void ChangeRows();
    void ShowMore();
    void DelayLayout();
    void UpdateLayout();
    void UpdateScrollBar();
    RECT RectOf(const Place& place) const;
    const Place* FindPlace(int row) const;
    void OnSize();
    void OnPaint();
    void PaintRow(HDC dc, const Place& place);
    void AddParts(WindowParts& parts) const;

    // Scrolling

    void ScrollBy(int distance);
    void ScrollToShare(double share);
    void RevealRow(int row);
    void Glide(int distance);
    void OnGlideTimer();
    void StopGliding();
    void OnScrollRequest(int request);
    int GetPageStep() const;

    // Mouse and keyboard

    /// False for a message that is neither's.
    bool OnInput(UINT message, WPARAM wParam, LPARAM lParam);
    Hit HitTest(POINT point);
    Hit HitOn(const ComPtr<DirectoryViewCell>& cell, POINT point);
    void OnMouseMove(WPARAM keys, POINT point);
    void OnMouseLeave();
    void OnLButtonDown(WPARAM keys, POINT point);
    void OnLButtonDblClk(WPARAM keys, POINT point);
    void OnLButtonUp(WPARAM keys, POINT point);
    void OnContextMenu(LPARAM screenPoint);
    void SetHotCell(ComPtr<DirectoryViewCell> cell);
    void OnSetFocus();
    bool OnKeyDown(UINT key);
    void StepFocus(int step);
    void TurnPage(int step);
    void FocusEnd(bool last);
    void FocusRow(int row);
    int FindFirstRowInSight();

    BaseViewThreadContext& m_context;
    CellControllers m_notices;
    std::shared_ptr<const CellControllers> m_results;
    ComPtr<VeskCore::IDirectoryViewCellController> m_showMore;
    int m_mostCells = kCellsInPortion;

    WrapperContentBase<DirectoryViewGrid, DirectoryViewCOMObject> m_apiObject{*this};
    GridRows m_rows{*this};
    RowViewport m_viewport{m_rows};
    /// The cards tell what holds today.
    DateWatch m_dateWatch{[this] { m_rows.Update(); }};
    std::vector<Place> m_places;
    bool m_needsLayout = false;

    int m_focusedRow = -1;
    std::optional<POINT> m_pointer;
    ComPtr<DirectoryViewCell> m_hotCell;
    ComPtr<DirectoryViewCell> m_pressedCell;
    std::wstring m_lastPressedLink;
    bool m_lastPressedCouldExpand = false;
    bool m_draggingThumb = false;
    bool m_animated = false;
    int m_glideLeft = 0;
    std::optional<RibbonToolTipsHelper> m_toolTips;
};
