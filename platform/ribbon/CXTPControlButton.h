#pragma once

#include "platform/ribbon/CXTPControl.h"

// The controls that differ only in their look. None changes its own check state: that is its command's.

class CXTPControlButton : public CXTPControl {
public:
    CXTPControlButton() : CXTPControl(ControlKind::Button) {}
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlButton>(recursive); }
};

class CXTPControlCheckBox : public CXTPControl {
public:
    CXTPControlCheckBox() : CXTPControl(ControlKind::CheckBox) {}
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlCheckBox>(recursive); }
};

class CXTPControlRadioButton : public CXTPControl {
public:
    CXTPControlRadioButton() : CXTPControl(ControlKind::RadioButton) {}
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlRadioButton>(recursive); }
};

/// Neither the pointer nor the keyboard selects it. In a menu it is a heading.
class CXTPControlLabel : public CXTPControl {
public:
    CXTPControlLabel() : CXTPControl(ControlKind::Label) {}
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlLabel>(recursive); }
};
