#pragma once

#include "platform/objects/VariantTime.h"
#include "plugins/layers/api/JQRasters.h"
#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/kml/SharedText.h"
#include "plugins/layers/kml/TKMLStyle.h"

// What the user sets for an object of a layer. The objects have these values, and so has the copy of an object that the
// dialogs edit. Colours are the platform's.

namespace LumoLayer {

enum class TUIKind : BYTE { Folder, Group, Point, Line, Polygon };

/// The numbers of the built-in pictures in the tree: the kinds', and these.
constexpr int kNoteIcon = 5;
constexpr int kNotesFolderIcon = 6;
constexpr int kOwnIcon = -1; ///< the object has a picture of its own

/// Day numbers from 30 December 1899; a fraction is the time of day.
struct TTimeSpan {
    bool FHasTimeSpan = false;
    DATE FBegin = 0;
    DATE FEnd = 0;
};

/// A picture on the web, which takes the place of another one once it has been fetched; or one of the user's own that
/// isn't there now.
struct TWebPicture {
    std::wstring FAddress;
    /// A file from elsewhere has brought it along: it must not lead into a private network.
    bool FForeign = false;
    /// As the file says, for the size of this picture.
    TKMLVec2 FHotSpot = {};
    TIconFinish FFinish = {};
    bool operator==(const TWebPicture&) const = default;
};

struct TKMLPicture;
/// Gives the picture if it has been fetched, or null.
using FindWebPicture = std::function<const TKMLPicture*(const TWebPicture&)>;

struct TCommonValues : TTimeSpan {
    TPicture FTreeIcon;
    /// A file name without a folder.
    SharedText FTreeIconName;
    std::shared_ptr<const TWebPicture> FTreeWebPicture;
    int FIconIndex = kOwnIcon;
    SharedText FName;
    /// HTML.
    SharedText FDescription;
    bool FHideLabel = false;
    /// The folder of notes on the map.
    bool FSpecial = false;
    /// The file says so. It isn't on the map until the user wants to see it; a folder's layer begins switched off.
    bool FHidden = false;
};

inline const SharedText kUsualFont = L"Arial";

struct TLabelLook {
    static constexpr BYTE kBold = 1;
    static constexpr BYTE kItalic = 2;
    static constexpr BYTE kUnderline = 4;
    static constexpr BYTE kStrikeOut = 8;

    SharedText FFontName = kUsualFont;
    /// In points.
    LONG FFontSize = 10;
    COLORREF FLabelColor = 0;
    BYTE FFontStyle = 0;
    auto operator<=>(const TLabelLook&) const = default;
};

struct TIconLook {
    TPicture FIcon;
    /// A file name without a folder.
    SharedText FIconName;
    // What lies on the point, as fractions of the picture's width and height.
    double FHotX = 0;
    double FHotY = 0;
    /// Degrees.
    LONG FIconHeading = 0;
    std::shared_ptr<const TWebPicture> FWebPicture = nullptr;
};

struct TLineLook {
    LONG FLineWidth = 1;
    COLORREF FLineColor = 153;
    bool operator==(const TLineLook&) const = default;
};

struct TFillLook {
    static constexpr LONG kOutline = 0;
    static constexpr LONG kOutlineAndArea = 1;
    static constexpr LONG kArea = 2;

    COLORREF FFillColor = 0x99FFFF;
    LONG FPolyMode = kOutlineAndArea;
    bool operator==(const TFillLook&) const = default;
};

/// What a folder hands to the objects that are made in it, and to all on request.
struct TFolderLook : TLabelLook, TIconLook, TLineLook, TFillLook {
    bool FAllScales = false;
    /// Up to which scale its objects show: 0 for the city, 3 for a house.
    LONG FScaleLevel = 0;
};

struct TFolderValues : TFolderLook {
    bool FOpen = false;
    /// The tree doesn't show what is in it.
    bool FHideContents = false;
};

/// Where a group's content comes from.
struct TGroupValues {
    /// A path or web address.
    std::wstring FSource;
    /// After each reload the map shows the group.
    bool FFlyToView = false;
    bool FOnceOnly = true;
    LONG FIntervalMs = 0;
    /// Not the user has entered the source, but a file from elsewhere has brought it along: it must not lead into a
    /// private network.
    bool FForeignSource = false;

    /// Its content is replaced again and again.
    bool IsPeriodic() const { return !FOnceOnly && !FSource.empty(); }
};

/// Where something is on the map. Geographic points have the longitude as X and the latitude as Y.
struct TPlaceValues {
    bool FByAddress = false;
    // Of the first point.
    double FLatitude = 0;
    double FLongitude = 0;
    SharedText FCity;
    SharedText FStreet;
    SharedText FHouse;
    std::vector<TMapPointRec> FPoints;
};

} // namespace LumoLayer
