#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Whether the first character that is no white space is "<".
bool IsXmlText(std::wstring_view text);

/// Where a control stands in its ribbon group: in a column, in one of its rows, and at a place in that row.
struct ControlPlacement {
    enum class Link { LeftOf, RightOf, DownOf, TopOf };

    ControlPlacement() = default;
    ControlPlacement(std::wstring columnId, std::wstring rowId, std::wstring orderInRow, bool isDefault,
                     bool takeFullHeight);
    /// With a caption that is drawn outside the control.
    ControlPlacement(std::wstring columnId, std::wstring rowId, std::wstring orderInRow, std::wstring caption,
                     bool isDefault, bool takeFullHeight);

    /// Reads a "control_pos" description. Throws Tesvil::exception, saying in Russian what is wrong with it.
    static ControlPlacement FromXml(std::wstring_view text);
    /// Reads "column:row". A code without a colon is a column alone.
    static ControlPlacement FromCode(std::wstring_view code);
    /// Reads whichever of the two the text is.
    static ControlPlacement FromText(std::wstring_view text);

    /// "column:row:order", by which placements are sorted.
    std::wstring ToCode() const;

    std::vector<Link> links;
    bool isDefault = false;
    int minWidth = 0;
    int maxWidth = 0;
    int heightInRows = 0;
    bool takeFullHeight = false;
    std::wstring columnId;
    std::wstring rowId;
    std::wstring orderInRow;
    bool drawExternalCaption = false;
    std::wstring caption;
};
