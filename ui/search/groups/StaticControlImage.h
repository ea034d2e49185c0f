#pragma once

#include "platform/ribbon/CXTPControlButton.h"

/// The picture of a search group: the largest icon of its id, at its own size.
class StaticControlImage final : public CXTPControlLabel {
public:
    StaticControlImage() { SetFlags(xtpFlagSkipFocus); }

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<StaticControlImage>(recursive); }
    SIZE GetSize(HDC dc) const override;
    void Draw(HDC dc) const override;

private:
    CXTPImagePtr GetPicture() const;
};
