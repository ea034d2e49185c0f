#pragma once

#include "ui/frame/search/IVeskSearchControl.h"

enum class EditorKind { Organisation, Rubric, Location, Phone, Web };

/// What the fields of the advanced search tell their dialog.
class IEditorsCallback {
public:
    /// A text has changed.
    virtual void UpdateButtons() = 0;
    virtual void Search() = 0;

protected:
    ~IEditorsCallback() = default;
};

/// A field of the advanced search. It shows a hint while it is empty and has no focus.
class HintedEditor : public IVeskSearchControl {
public:
    virtual EditorKind GetKind() const = 0;
    virtual std::wstring GetText() const = 0;
    /// As if the user had typed it.
    virtual void SetText(const std::wstring& text) = 0;

    bool ClearEnabled() const override { return !GetText().empty(); }
    void Clear() override { SetText({}); }
};
