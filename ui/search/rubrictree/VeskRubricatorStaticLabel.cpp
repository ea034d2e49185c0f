#include "ui/search/rubrictree/VeskRubricatorStaticLabel.h"

#include "core/drawing/WindowPainting.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/search/rubrictree/TreePainting.h"

void VeskRubricatorStaticLabel::SetTree(const VeskCustomTreeCtrl* tree) {
    m_tree = tree;
    Redraw();
}

void VeskRubricatorStaticLabel::SetDrawn(bool drawn) {
    m_drawn = drawn;
    Redraw();
}

void VeskRubricatorStaticLabel::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlLabel::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const VeskRubricatorStaticLabel*>(&source)) {
        m_tree = other->m_tree;
        m_drawn = other->m_drawn;
    }
}

void VeskRubricatorStaticLabel::Draw(HDC dc) const {
    constexpr int kTextIndent = 16;
    if (!m_drawn || !m_tree)
        return;

    const VeskPaintManager& theme = GetVeskPaintManager();
    const RECT strip = GetRect();
    FillSolidRect(dc, strip, theme.GetColours().line);
    FillSolidRect(dc, {strip.left, strip.top + 1, strip.right, strip.bottom - 1}, theme.GetColours().surface);
    if (m_tree->GetHighlightText().empty())
        theme.DrawLine(dc, GetCaption(), {strip.left + kTextIndent, strip.top, strip.right, strip.bottom},
                       GetRubricatorColor(theme, L"HintColor"));
}
