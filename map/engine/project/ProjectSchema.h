#pragma once

/// The XML of the map container's entry "_PROJECT", in code page 1251 like all single-byte texts of a map:
///
///     <project name="Город" StartScale="10000" xAsis="2" yAsis="4" UnitK="0.01">
///       <table code="UMLRULIC" namefield="name"><fields><field name="name" visible="true"/></fields></table>
///       <layer id="5" code="UMLRULIC" name="Улицы" labelfield="name">
///         <layer id="51" name="Переулки" maxscale="30000" line="1" text="1" labelmaxscale="8000"/>
///         <layer id="52" name="Проспекты" line="2" text="2" labelrank="5"/>
///       </layer>
///       <raster_marker_layer id="20" code="Sight" LegendIconPath="sight.png"/>
///       <logolayer id="30" code="LOGO"/>
///     </project>
///
/// Layers are drawn in document order. A top-level layer draws the objects of one table; each object names the layer
/// or nested layer that styles it by that layer's id. A nested layer inherits the attributes that it does not set,
/// except id, code and name. Scales are denominators, and a limit of 0 is none.
namespace jqMap::ProjectSchema {

constexpr char kProjectEntry[] = "_PROJECT";
constexpr char kGraphLibEntry[] = "_GRAPHLIB";

// Elements
constexpr char kProject[] = "project";
constexpr char kLayer[] = "layer";
constexpr char kLogoLayer[] = "logolayer";
constexpr char kRasterLayer[] = "raster_marker_layer";
constexpr char kTable[] = "table";
constexpr char kFields[] = "fields";
constexpr char kField[] = "field";

// Attributes of the root
constexpr char kStartScale[] = "StartScale";
constexpr char kXAxis[] = "xAsis";
constexpr char kYAxis[] = "yAsis";
constexpr char kUnitFactor[] = "UnitK";
constexpr char kBackground[] = "background"; ///< RRGGBB, hexadecimal

// Attributes of tables and fields, besides code, name and visible
constexpr char kNameField[] = "namefield";
constexpr char kTableReference[] = "tableref";

// Attributes of all layers, besides table, which names the container's table and defaults to the code
constexpr char kId[] = "id";
constexpr char kCode[] = "code"; ///< the tag by which the program finds the layer
constexpr char kName[] = "name"; ///< for people
constexpr char kVisible[] = "visible";
constexpr char kSelectable[] = "selectable";
constexpr char kMinScale[] = "minscale";
constexpr char kMaxScale[] = "maxscale";

// Attributes of raster marker layers
constexpr char kImage[] = "image"; ///< name in the project's icon table; defaults to the code
constexpr char kLegendIconPath[] = "LegendIconPath";

// Attributes of feature layers. Parts of a kind without a symbol code are not drawn.
constexpr const char* kSymbolCodes[] = {"point", "line", "area", "text"};
constexpr char kSelectionOnly[] = "selectiononly";   ///< shapes show only while selected; names always
constexpr char kReferenceScale[] = "refscale";       ///< symbols have their nominal size here and grow with the map...
constexpr char kSymbolMinScale[] = "symbolminscale"; ///< ...between this scale
constexpr char kSymbolMaxScale[] = "symbolmaxscale"; ///< and this one; labels never grow
constexpr char kLabelField[] = "labelfield";
constexpr char kLabelMinScale[] = "labelminscale";
constexpr char kLabelMaxScale[] = "labelmaxscale";
constexpr char kLabelRank[] = "labelrank"; ///< of two labels that would overlap, the higher stays; see LabelLayout.h
constexpr char kPseudo3D[] = "pseudo3d";   ///< areas start out raised by their height...
constexpr char kPseudo3DMaxScale[] = "pseudo3dmaxscale"; ///< ...which is possible up to this scale; absent: never

/// The buildings' layer: markers and balloons rise with its roofs.
constexpr char kBuildingsLayer[] = "UMLRHOUS";
/// A table with this integer field gives the drawing order of its raised buildings itself.
constexpr char kOrder3DField[] = "order3d_";

} // namespace jqMap::ProjectSchema
