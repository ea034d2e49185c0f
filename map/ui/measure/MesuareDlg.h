#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "platform/ribbon/CXTPImage.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

class MapView;

namespace jqMap {
class IJQTool;
class JQToolMeaser;
} // namespace jqMap

/// The read-out of the measuring tool and of the search circle, which floats over the top of the map while it has one
/// of them. It never takes the keyboard by itself.
class MesuareDlg final : public VeskModelessDialogBase {
public:
    /// The map must outlive the object.
    explicit MesuareDlg(MapView& map);

    /// One of those two tools shows the dialog, whose window is made on first use; null hides it. Throws when the
    /// window cannot be made.
    void SetTool(jqMap::IJQTool* tool);
    /// The tool's length or radius, in map units. Ignored without a tool.
    void ShowValue(double length, double metresPerUnit);

    /// Back to its distance from the map's top left corner, as far as the screen allows.
    void Reposition();
    /// It hides and comes back with its frame.
    void OnFrameShow(bool shown);

    BOOL PreTranslateMessage(MSG* message) override;

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id);

    /// Null while the tool is the circle, or none.
    jqMap::JQToolMeaser* GetRuler() const;
    void LayOutForTool();
    void SetReadOut(const std::wstring& text, HFONT font);
    void ShowItem(int id, bool show);
    void CentreOverMap();
    void RememberOffset();

    void Clear();
    void SearchInCircle();
    void EndHighlight();

    MapView& m_map;
    jqMap::IJQTool* m_tool = nullptr;
    CXTPImagePtr m_toolIcon;
    VeskUtil::CImageHyperLink m_link;
    /// From the top left corner of the map.
    POINT m_offset{};
};
