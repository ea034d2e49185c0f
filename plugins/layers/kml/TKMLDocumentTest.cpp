#include "plugins/layers/kml/TKMLDocument.h"

#include "platform/files/Paths.h"
#include "platform/objects/ComError.h"
#include "platform/text/CodePages.h"
#include "plugins/shared/xml/TXMLDocument.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace Platform;

namespace LumoLayer {
namespace {

std::string Written(TKMLRoot& root) {
    XmlWriter xml;
    root.WriteNode(xml, TKMLRoot::kTagName);
    return xml.Text();
}

void Read(TKMLRoot& root, const std::string& content) {
    TXMLDocument document([&](const std::wstring&) { return "<kml>" + content + "</kml>"; });
    ASSERT_EQ(document.LoadDocument(L"http://test"), TXMLDocument::Done) << content;
    root.ReadNode(*document.Root());
}

/// What is written of it, without the root element.
std::string Passed(const std::string& content) {
    TKMLRoot root;
    Read(root, content);
    const std::string text = Written(root);
    return text == "<kml/>" ? "" : text.substr(5, text.size() - 11);
}

/// `xml` without the white space between its lines.
std::string Joined(std::string_view xml) {
    std::string joined;
    for (bool isIndent = false; const char c : xml) {
        isIndent = c == '\n' || (isIndent && c == ' ');
        if (!isIndent)
            joined += c;
    }
    return joined;
}

constexpr const char* kFeature = R"(
<name>Дом &amp; сад</name><visibility>1</visibility><labelVisible>0</labelVisible><open>1</open>
<atom:author xmlns:atom="http://www.w3.org/2005/Atom"><atom:name>Я</atom:name></atom:author>
<atom:link xmlns:atom="http://www.w3.org/2005/Atom" href="http://a/"/>
<Address id="1F">Россия, Город,Лесная ул., 5, к. 2</Address>
<xal:AddressDetails xmlns:xal="urn:oasis:names:tc:ciq:xsdschema:xAL:2.0" AddressType="Residental">
 <Country><Locality><LocalityName>Город</LocalityName>
 <DependentLocality><Thoroughfare><ThoroughfareNumber>5</ThoroughfareNumber></Thoroughfare></DependentLocality>
 <PostalCode><PostalCodeNumber>630000</PostalCodeNumber></PostalCode></Locality></Country></xal:AddressDetails>
<phoneNumber>2-12</phoneNumber><Snippet maxLines="2">коротко</Snippet><description><![CDATA[<b>x</b>]]></description>
<LookAt id="v"><longitude>1</longitude><latitude>2</latitude><altitude>3</altitude><heading>4</heading><tilt>5</tilt>
 <range>6</range><altitudeMode>absolute</altitudeMode></LookAt>
<TimeSpan><begin>40000.5</begin><end>40001</end></TimeSpan><styleUrl>#s</styleUrl>)";

constexpr const char* kStyles = R"(
<Style id="s"><IconStyle><color>ff0000ff</color><colorMode>normal</colorMode><scale>1.0</scale><heading>00000000</heading>
  <Icon><href>files/a.png</href></Icon><hotSpot x="0.5" y="1" xunits="fraction" yunits="fraction"/></IconStyle>
 <LabelStyle><color>ff000000</color><scale>0.8</scale><face>Arial</face><visible>1</visible><style>1</style></LabelStyle>
 <LineStyle><color>ff990000</color><width>00000002</width></LineStyle>
 <PolyStyle><fill>1</fill><outline>0</outline></PolyStyle>
 <BalloonStyle><bgColor>1</bgColor><textColor>2</textColor><text>3</text><displayMode>4</displayMode></BalloonStyle>
 <ListStyle><bgColor>1</bgColor><listItemType>check</listItemType><ItemIcon><state>open</state></ItemIcon>
  <href>files/t.png</href><defIndex>2</defIndex><special>1</special></ListStyle></Style>
<StyleMap id="m"><Pair><key>normal</key><styleUrl>#s</styleUrl></Pair>
 <Pair><key>highlight</key><styleUrl>#t</styleUrl></Pair></StyleMap>)";

constexpr const char* kRegion = R"(
<Region><LatLonAltBox><north>1</north><south>2</south><east>3</east><west>4</west><rotation>5</rotation>
 <minAltitude>6</minAltitude><maxAltitude>7</maxAltitude><altitudeMode>8</altitudeMode></LatLonAltBox>
 <Lod><minLodPixels>1</minLodPixels><maxLodPixels>2</maxLodPixels><minFadeExtent>3</minFadeExtent>
  <maxFadeExtent>4</maxFadeExtent></Lod></Region>)";

constexpr const char* kObjects = R"(
<Placemark id="2"><name>p</name><showLabel>1</showLabel><Point><extrude>0</extrude><altitudeMode>a</altitudeMode>
 <coordinates>1,2,0</coordinates></Point></Placemark>
<Placemark><TimeStamp><when>1</when></TimeStamp><LineString><tessellate>1</tessellate><coordinates>1,2,0 3,4,0</coordinates>
 </LineString></Placemark>
<Placemark><Polygon><tessellate>1</tessellate><outerBoundaryIs><LinearRing><coordinates>1,2,0 3,4,0 5,6,0</coordinates>
  </LinearRing></outerBoundaryIs><innerBoundaryIs><LinearRing><coordinates>1,2,0</coordinates></LinearRing></innerBoundaryIs>
 </Polygon></Placemark>
<Placemark><MultiGeometry><Point><coordinates>1,2,0</coordinates></Point><MultiGeometry><LinearRing/></MultiGeometry>
 <Model><altitudeMode>a</altitudeMode><Location><longitude>1</longitude><latitude>2</latitude><altitude>3</altitude></Location>
  <Orientation><heading>1</heading><tilt>2</tilt><roll>3</roll></Orientation><Scale><x>1</x><y>2</y><z>3</z></Scale>
  <Link><href>m</href></Link></Model></MultiGeometry></Placemark>
<NetworkLink><Camera><longitude>1</longitude><latitude>2</latitude><altitude>3</altitude><heading>4</heading><tilt>5</tilt>
  <roll>6</roll><altitudeMode>7</altitudeMode></Camera><refreshVisibility>1</refreshVisibility><flyToView>0</flyToView>
 <Link><href>1</href><refreshMode>2</refreshMode><refreshInterval>3</refreshInterval><viewRefreshMode>4</viewRefreshMode>
  <viewRefreshTime>5</viewRefreshTime><viewBoundScale>6</viewBoundScale><viewFormat>7</viewFormat><httpQuery>8</httpQuery>
 </Link></NetworkLink>
<PhotoOverlay><color>1</color><drawOrder>2</drawOrder><Icon><href>i</href></Icon><rotation>3</rotation>
 <ViewVolume><leftFov>1</leftFov><near>5</near></ViewVolume><ImagePyramid><gridOrigin>4</gridOrigin></ImagePyramid>
 <Point><coordinates>1,2,3</coordinates></Point><shape>s</shape></PhotoOverlay>
<ScreenOverlay><overlayXY x="1"/><screenXY y="2"/><rotationXY xunits="p"/><size yunits="f"/><rotation>1</rotation></ScreenOverlay>
<GroundOverlay><altitude>1</altitude><altitudeMode>2</altitudeMode><LatLonBox><north>1</north></LatLonBox></GroundOverlay>)";

TEST(TKMLDocument, KeepsAllThatItKnows) {
    const std::string document = Joined(
        R"(<Document id="d" layerTag="t" newVer="1"><mapName>Город</mapName><issueDate>1</issueDate>)" +
        std::string(kFeature) + kRegion + kStyles +
        R"(<Schema name="n"><SimpleField type="int" name="a"><displayName><![CDATA[А]]></displayName></SimpleField>
            <SimpleField name="b"><displayName><![CDATA[]]></displayName></SimpleField></Schema>)" +
        kObjects + "<Folder layerTag=\"u\">" + kFeature + kStyles + kRegion +
        R"(<showType>3</showType><hideIncl>1</hideIncl><Folder/>
            <refresh><name>r</name><flyToView>1</flyToView><Link><href>http://h/a.kml</href></Link></refresh></Folder>
           </Document><Link><href>x</href></Link>)");
    EXPECT_EQ(Passed(document), document);
}

TEST(TKMLDocument, ReadsOtherFormsAndDropsTheRest) {
    const auto placemark = [](const std::string& content) { return "<Placemark>" + content + "</Placemark>"; };
    const std::string point = "<Point><coordinates>1,2,0</coordinates></Point>";
    const std::pair<std::string, std::string> cases[] = {
        // Any case, and the first element that has a content.
        {"<PLACEMARK><Name/><NAME>a</NAME><name>b</name><styleURL>#s</styleURL></PLACEMARK>",
         placemark("<name>a</name><styleUrl>#s</styleUrl>")},
        {placemark("<Polygon/><LineString/>" + point + "<ExtendedData/><!-- x -->"), placemark(point)},
        {placemark("<LookAt><tilt>1</tilt></LookAt><Camera/>"), placemark("<Camera/>")},
        {placemark("<Polygon><coordinates>1,2</coordinates></Polygon>"), placemark("<Polygon/>")},
        {placemark("<description>a &amp; b</description>"), placemark("<description>a &amp; b</description>")},
        {placemark("<Address id='1'>Город, Лесная, 5</Address><Snippet/>"), "<Placemark/>"},
        {"<Style><IconStyle><scale>1</scale></IconStyle><IconStyle><scale>2</scale></IconStyle></Style>",
         "<Style><IconStyle><scale>1</scale></IconStyle></Style>"},
        {"<StyleMap><!-- x --><Pair/><Other><key>k</key></Other></StyleMap>",
         "<StyleMap><Pair><key>k</key></Pair></StyleMap>"},
        {"<Document><mapName>a</mapName><mapName>b</mapName></Document>", "<Document><mapName>b</mapName></Document>"},
        {"<Schema><SimpleField><displayName>plain</displayName></SimpleField><Other/></Schema>",
         "<Schema><SimpleField><displayName><![CDATA[plain]]></displayName></SimpleField></Schema>"},
        {"<Unknown><Placemark/></Unknown>", ""}};
    for (const auto& [read, written] : cases)
        EXPECT_EQ(Passed(read), written) << read;
    EXPECT_THROW(Passed("<Folder>text<Placemark/></Folder>"), _com_error);
}

TEST(TKMLDocument, ReadingAgainReplacesEverything) {
    TKMLRoot root;
    Read(root, "<Style><LineStyle/></Style><Document><name>a</name><Style/><Placemark/></Document>");
    Read(root, "<Document><Style/></Document>");
    EXPECT_EQ(Written(root), "<kml><Document><Style/></Document></kml>");
}

TEST(TKMLDocument, MakesItsPartsOnDemand) {
    TKMLRoot root;
    TKMLDocument& document = root.AddDocument();
    document.AddStyle().GetIconStyle().GetIcon().href = L"a.png";
    TKMLPlaceMark& placemark = document.AddFolder().AddPlacemark();
    placemark.MakePoint().GetCoordinates();
    TKMLPolygon& polygon = placemark.MakePolygon();
    EXPECT_EQ(polygon.CurrentCoordinates(), nullptr);
    polygon.GetCoordinates().tuples = {{1, 2}};
    EXPECT_EQ(polygon.CurrentCoordinates(), &polygon.outerRing->GetCoordinates());
    EXPECT_EQ(placemark.Owner->Owner, &document);

    TKMLAbstractView& lookAt = placemark.GetLookAt();
    EXPECT_EQ(&placemark.GetCamera(), &lookAt);
    placemark.address = std::make_unique<TKMLAddress>();
    placemark.address->parts[1] = L"Город";
    EXPECT_EQ(Written(root), "<kml><Document><Style><IconStyle><Icon><href>a.png</href></Icon></IconStyle></Style>"
                             "<Folder><Placemark><Address>,Город,,</Address><LookAt/><Polygon><outerBoundaryIs>"
                             "<LinearRing><coordinates>1,2,0</coordinates></LinearRing></outerBoundaryIs></Polygon>"
                             "</Placemark></Folder></Document></kml>");
}

} // namespace
} // namespace LumoLayer
