#pragma once

#include "map/engine/device/GdiObject.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/device/TGraphObject.h"
#include "map/engine/symbols/JQPolyText.h"

#include <array>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace jqMap {

/// The two passes over lines and areas. The first draws the casing of a symbol that has one, and all of any other;
/// only a symbol with a casing (GraphLib::HasCasing) needs the second, which draws what lies within the casing.
enum LineMode { kCasingPass, kInnerPass };

/// How a text lies at its points.
enum LabelKind {
    kLabelOnPath = 0,        ///< letter by letter from the first point on, the path being the baseline
    kLabelCentredOnPath = 5, ///< likewise, the path running through the letters
    kLabelTopLeft = 10,      ///< 11 is the same
    kLabelCentred = 12,      ///< on the point, or between two
};

/// The symbols of a map, and drawing with them. Points are device pixels.
///
/// A symbol stays selected in the device's context from one call to the next. Call ReleaseObjects when a run of calls
/// is over: before anything else draws on that context, the device's scale changes, or the device goes.
/// Drawing calls answer false for a device without a context.
class GraphLib {
public:
    /// Of the objects that stand in for unknown codes.
    static constexpr int kDefaultCode = 32767;

    GraphLib();

    /// Replaces the symbols by those of a "_GRAPHLIB" entry. Raises jqcmp::JqException, leaving none, when damaged.
    void Load(jqcmp::IDataInputStream& stream);
    void Load(std::vector<std::uint8_t> bytes);
    /// The bytes of a "_GRAPHLIB" entry. Raises jqcmp::JqException for what the format cannot hold.
    std::vector<std::uint8_t> Save() const;
    /// An object that has the same kind and code already stays.
    void Add(TGraphObject object);
    void Clear();

    /// The kind's default object for an unknown code.
    const TGraphObject& Find(int kind, int code) const;
    bool HasCasing(int kind, int code) const;
    /// How far the symbol reaches around its place, in tenths of a millimetre; false when that is not known.
    bool GetSymbolExtent(int kind, int code, RECT& extent) const;

    void SetColours(COLORREF highlight, COLORREF xorColour, bool highlightOutlineOnly);
    void GetColours(COLORREF& highlight, COLORREF& xorColour, bool& highlightOutlineOnly) const;
    /// With 0, lines are one pixel wide, fills plain, points crosses and texts left out. Returns the previous value.
    int SetSymbolsEnabled(int enabled);
    /// Whether every vertex of a line gets a small circle.
    void SetVertexMarks(bool on) { m_vertexMarks = on; }

    void SelectSymbol(IJQDevice& device, int kind, int code, bool highlight, int lineMode);
    void ReleaseObjects(IJQDevice& device);
    /// The caller deletes the pen.
    HPEN MakePen(IJQDevice& device, const EdgedLineSymbol& symbol, int lineMode, bool highlight) const;

    bool DrawPoints(IJQDevice& device, const POINT* points, int count, int code, bool highlight, int pictureMode = 0);
    bool DrawPolyline(IJQDevice& device, const POINT* points, int count, int code, bool highlight, int lineMode);
    /// Each part ends with its first point.
    bool DrawPolyPolygon(IJQDevice& device, const POINT* points, const int* partSizes, int partCount, int code,
                         bool highlight, int lineMode);
    /// False also for an unknown label kind, and along a path for letters under three pixels. Give a path unclipped:
    /// then the letters keep their places on the map wherever the window is.
    bool DrawText(IJQDevice& device, const POINT* points, int count, std::wstring_view text, int code, bool highlight,
                  int labelKind);
    /// The pixels that DrawText takes for the text, without its halo.
    SIZE MeasureText(IJQDevice& device, std::wstring_view text, int code, int labelKind);

private:
    /// What a selection was made for.
    struct Request {
        HDC dc;
        int kind;
        int code;
        bool highlight;
        int lineMode;
        SymbolScale scale;
        bool operator==(const Request&) const = default;
    };

    struct Selection {
        void SetPen(HPEN made);
        void SetBrush(HBRUSH made);

        HDC dc = nullptr;
        std::optional<Request> request;
        GdiObject pen;
        GdiObject brush;
        GdiObject font;
        bool replacedPen = false; ///< also by the null pen
        bool replacedBrush = false;
        const TMetafile* linePicture = nullptr; ///< also a point's
        bool highlightsPicture = false;
        const TMetafile* areaPicture = nullptr;
    };

    bool Provide(IJQDevice& device, int kind, int code, bool highlight, int lineMode);
    void SelectPicture(const TMetafile* picture, bool highlight);
    void SelectLine(IJQDevice& device, const TGraphObject& object, bool highlight, int lineMode);
    void SelectArea(IJQDevice& device, const TGraphObject& object, bool highlight, int lineMode);
    void SelectFill(const TGraphObject& object, const AreaFill& fill);
    /// These two answer whether the area is filled in this pass.
    bool SelectOutline(IJQDevice& device, int code, bool highlight, bool inHighlightColour, int lineMode);
    bool SelectEdge(IJQDevice& device, const SymbolEdge& edge, const AreaFill& fill, bool highlight,
                    bool inHighlightColour, int lineMode);
    void SelectText(IJQDevice& device, const TGraphObject& object, bool highlight);
    void SelectHairline(bool highlight);
    void StrokeLine(IJQDevice& device, const POINT* points, int count);
    void MarkVertices(const POINT* points, int count);
    bool DrawTextOnPath(IJQDevice& device, std::span<const POINT> path, std::wstring_view text, int code,
                        bool highlight, bool centred);
    void LoadBlock(jqcmp::IDataInputStream& stream, int kind);
    bool GetLineExtent(const TGraphObject& line, RECT& extent) const;

    std::array<std::map<int, TGraphObject>, kSymbolKindCount> m_objects;
    std::array<TGraphObject, kSymbolKindCount> m_defaults;
    Selection m_selection;
    std::map<int, JQPolyText> m_pathWriters; ///< by text code, since each keeps its turned fonts
    int m_symbolsEnabled = 1;
    COLORREF m_highlightColour = 0;
    COLORREF m_xorColour = 0;
    bool m_highlightOutlineOnly = false;
    bool m_vertexMarks = false;
};

} // namespace jqMap
