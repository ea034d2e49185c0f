#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/Object.h"
#include "platform/windows/WindowParts.h"
#include "ui/html/view/IElementHTMLiteEventHandler.h"

#include <memory>
#include <optional>

class DirectoryViewCell;
class ElementHTMLite;
struct EmbeddedToolTipInfo;

/// The grid as its cells see it.
class ICellHost {
public:
    virtual ComPtr<VeskCore::IDirectoryView> GetViewObject() = 0;
    /// Makes a page of what a controller gives.
    virtual std::wstring WrapContent(const std::wstring& content) = 0;
    /// Its height may have changed.
    virtual void OnCellChanged() = 0;
    virtual void RepaintCell(const DirectoryViewCell& cell) = 0;
    virtual void RevealCell(const DirectoryViewCell& cell) = 0;

protected:
    ~ICellHost() = default;
};

/// One row of the grid: a controller's HTML, which is loaded when the row is measured and may be dropped at any time.
/// Points are relative to the cell's corner. A controller may end the cell's attachment in any call, so callers hold a
/// reference meanwhile.
class DirectoryViewCell final : public Object<VeskCore::IDirectoryViewCell, VeskCore::IDirectoryHTMLViewCell>,
                                private IElementHTMLiteEventHandler {
public:
    using Controller = VeskCore::IDirectoryViewCellController;

    explicit DirectoryViewCell(ComPtr<Controller> controller);
    ~DirectoryViewCell() override;

    const ComPtr<Controller>& GetController() const { return m_controller; }

    /// The controller holds the cell from Attach to Detach. One that refuses leaves the cell without a height.
    void Attach(ICellHost& host);
    void Detach();

    /// 0 when the controller fails or has no content.
    int Measure(int width);
    std::optional<int> GetLastHeight() const { return m_height; }
    void DropDocument();
    void Paint(HDC dc, const RECT& rect);

    void OnMouse(UINT message, WPARAM keys, POINT point);
    void OnMouseLeave();
    void ShowCursor(POINT point);
    /// Null when there is nothing to say.
    std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point);
    /// Each of the innermost element around the point that has one.
    std::wstring GetElementId(POINT point) const;
    std::wstring GetLink(POINT point) const;
    void AddParts(WindowParts& parts, POINT corner) const;

    bool CanExpand() const;
    bool CanCollapse() const;
    /// What Enter does: expands or collapses, or else counts as a click, or else follows the default link.
    void Activate();

    /// E_FAIL after Detach.
    HRESULT get_View(VeskCore::IDirectoryView** view) override;
    /// S_FALSE after Detach.
    HRESULT Update() override;

private:
    void Load();
    void SetExpanded(bool expanded);
    bool Click(const std::wstring& elementId);
    void FollowDefaultLink();
    std::wstring FindAttribute(POINT point, unsigned kind) const;
    std::unique_ptr<EmbeddedToolTipInfo> AskControllerForTip(POINT point);
    std::unique_ptr<EmbeddedToolTipInfo> ReadTipAttributes(POINT point) const;

    void OnLink(const std::wstring& href) override;
    void OnButton(const std::wstring& id) override;
    void OnLeftClick(int x, int y) override;
    void OnInvalidate(const RECT& area) override;

    ComPtr<Controller> m_controller;
    ComPtr<VeskCore::IDirectoryHTMLViewCellController> m_html; ///< only while attached
    ICellHost* m_host = nullptr;
    std::unique_ptr<ElementHTMLite> m_document;
    bool m_needsLoad = true;
    bool m_layingOut = false; ///< What the document reports meanwhile is about to be painted anyway.
    int m_measuredWidth = -1;
    std::optional<int> m_height;
};
