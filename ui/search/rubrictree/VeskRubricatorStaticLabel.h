#pragma once

#include "platform/ribbon/CXTPControlButton.h"

class VeskCustomTreeCtrl;

/// A strip on a bar that shows its caption as a hint for as long as nothing narrows a rubric tree.
class VeskRubricatorStaticLabel : public CXTPControlLabel {
public:
    /// It draws only with a tree, which must outlive that, and while it is not told otherwise.
    void SetTree(const VeskCustomTreeCtrl* tree);
    void SetDrawn(bool drawn);

    CXTPControlPtr Clone(bool recursive = false) const override {
        return CloneAs<VeskRubricatorStaticLabel>(recursive);
    }
    void Copy(const CXTPControl& source, bool recursive) override;
    void Draw(HDC dc) const override;

private:
    const VeskCustomTreeCtrl* m_tree = nullptr;
    bool m_drawn = true;
};
