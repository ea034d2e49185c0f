#include "tools/samplecity/layers/SampleLayers.h"

#include "core/file/Bytes.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "platform/files/FileContent.h"
#include "platform/text/CodePages.h"
#include "tools/samplecity/ZipWriter.h"
#include "tools/samplecity/map/Geography.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/Grammar.h"

#include <map>

namespace SampleCity {
namespace {

std::wstring Attribute(std::wstring_view name, std::wstring_view value) {
    return Concat({L" ", name, L"=\"", XmlEscape(value), L"\""});
}

std::wstring Element(std::wstring_view name, std::wstring_view content, std::wstring_view attributes = {}) {
    if (content.empty())
        return Concat({L"<", name, attributes, L"/>"});
    return Concat({L"<", name, attributes, L">", content, L"</", name, L">"});
}

/// An empty text is left out.
std::wstring Field(std::wstring_view name, std::wstring_view text) {
    return text.empty() ? L"" : Element(name, XmlEscape(text));
}

std::wstring Formatted(const char* format, auto value) {
    char text[32];
    std::snprintf(text, sizeof text, format, value);
    return Utf8ToWide(text);
}

std::wstring Coordinates(const Line& line) {
    std::wstring text;
    for (const Point point : line) {
        const auto [longitude, latitude] = PlaceOnEarth(point);
        text += Concat(
            {text.empty() ? L"" : L" ", Formatted("%.10g", longitude), L",", Formatted("%.10g", latitude), L",0"});
    }
    return Element(L"coordinates", text);
}

std::wstring PointAt(Point place) {
    return Element(L"Point", Coordinates({place}));
}

// Parts of looks. Colours are alpha, blue, green and red; widths are hexadecimal too.

std::wstring IconLook(std::wstring_view file) {
    const std::wstring icon = Element(L"Icon", Field(L"href", Concat({L"files/", file})));
    return Element(L"IconStyle", Concat({Field(L"scale", L"1.0"), Field(L"heading", L"00000000"), icon,
                                         L"<hotSpot x=\"0.5\" y=\"0.5\" xunits=\"fraction\" yunits=\"fraction\"/>"}));
}

std::wstring LabelLook() {
    return Element(L"LabelStyle", Concat({Field(L"color", L"ff333333"), Field(L"scale", L"1"), Field(L"face", L"Arial"),
                                          Field(L"visible", L"1"), Field(L"style", L"00000001")}));
}

std::wstring LineLook(std::wstring_view colour, std::wstring_view width) {
    return Element(L"LineStyle", Field(L"color", colour) + Field(L"width", width));
}

std::wstring AreaLook(std::wstring_view colour) {
    return Element(L"PolyStyle", Concat({Field(L"color", colour), Field(L"fill", L"1"), Field(L"outline", L"1")}));
}

/// What every object of a layer has.
struct Common {
    enum Kind { Folder, Group, Point, Line, Polygon };

    Kind kind = Point;
    std::wstring_view name;
    /// HTML.
    std::wstring description;
    std::wstring look;
    /// Country, city, street and house.
    std::wstring address;
    /// An element.
    std::wstring span;
};

class LayerMaker {
public:
    LayerMaker(const City& city, const Edition& edition, const std::string& name)
        : m_city(city), m_edition(edition), m_name(Utf8ToWide(name)) {}

    void Write(std::wstring_view mapName, ZipWriter& archive) {
        const std::wstring layers = Concat({Walks(), Friends(), Holidays(), News()});
        const std::wstring document =
            Element(L"Document", Concat({Field(L"mapName", mapName), Field(L"name", m_name), m_styles, layers}));
        const std::wstring root = Element(L"kml", document, Attribute(L"xmlns", L"http://www.opengis.net/kml/2.2"));
        archive.Add("doc.kml",
                    "\xFF\xFE" + ::Platform::ToUtf16Bytes(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?>" + root));
        for (const auto& [file, picture] : m_pictures)
            archive.Add("files/" + WideToUtf8(file), Tesvil::as_text(picture));
    }

private:
    std::wstring Object(const Common& object, std::wstring_view content) {
        return Feature(object, AddStyle(object), content);
    }

    // Up to which scale a folder shows
    static constexpr int kAlways = 0;
    static constexpr int kDistrict = 2;
    static constexpr int kStreet = 3;

    /// The styles of its objects follow its own.
    std::wstring Folder(const Common& folder, int scale, auto&& objects) {
        const std::wstring style = AddStyle(folder);
        return Feature(folder, style, Element(L"showType", std::to_wstring(scale)) + objects());
    }

    std::wstring AddStyle(const Common& object) {
        const std::wstring id = Concat({object.name, L"_Style_", Formatted("%08X", m_styleCount++)});
        m_styles += Element(L"Style", object.look + L"<ListStyle/>", Attribute(L"id", id));
        return id;
    }

    static std::wstring Feature(const Common& object, std::wstring_view style, std::wstring_view content) {
        const bool isFolder = object.kind <= Common::Group;
        const bool isHtml = object.description.find(L'<') != object.description.npos;
        return Element(isFolder ? L"Folder" : L"Placemark",
                       Concat({Field(L"name", object.name), Field(L"visibility", L"1"),
                               isFolder ? L"<open>1</open>" : L"", Field(L"Address", object.address),
                               isHtml ? Element(L"description", Concat({L"<![CDATA[", object.description, L"]]>"}))
                                      : Field(L"description", object.description),
                               object.span, Field(L"styleUrl", Concat({L"#", style})), content}),
                       Attribute(L"id", std::to_wstring(object.kind)));
    }

    /// A badge with the text's first letter, under a name that no other layer uses.
    std::wstring Icon(std::wstring_view text) {
        const std::wstring file = Concat({m_name, L"-", Transliterated(text), L".png"});
        m_pictures.try_emplace(file, DrawIcon(text, 24));
        return IconLook(file);
    }

    std::wstring FolderLook(std::wstring_view name) {
        return Icon(name) + LabelLook() + LineLook(L"ff336699", L"00000002") + AreaLook(L"ff99ffff");
    }

    /// The later ones lie over the others.
    std::wstring Walks() {
        return Folder({Common::Folder, L"Прогулки", L"Куда мы ходим по выходным.", FolderLook(L"Прогулки")}, kAlways,
                      [this] {
                          return Concat({Picnic(), BicycleRide(), MeetingPoint()});
                      });
    }

    std::wstring MeetingPoint() {
        const Sight& sight = m_city.sights.front();
        m_pictures.try_emplace(L"_HTMLDESC_walk.png", DrawBanner(L"Прогулка", L"По субботам в 11:00", 240, 60));
        return Object({Common::Point, L"Встречаемся здесь",
                       Concat({L"<img src=\"walk.png\"><br>Место: <b>", HtmlEscape(sight.name),
                               L"</b>. Ждём десять минут и идём."}),
                       Icon(L"Встреча") + LabelLook()},
                      PointAt(sight.position));
    }

    std::wstring BicycleRide() {
        const Street& street = *std::ranges::max_element(
            m_city.streets, {}, [](const Street& candidate) { return candidate.lines.size(); });
        Line way;
        for (const StreetLine& part : street.lines)
            way.insert(way.end(), part.line.begin(), part.line.end());
        way.erase(std::unique(way.begin(), way.end()), way.end());
        return Object({Common::Line, L"На велосипеде", Concat({L"Едем до самого конца: ", street.name, L"."}),
                       LabelLook() + LineLook(L"ff0066ff", L"00000004")},
                      Element(L"LineString", Coordinates(way)));
    }

    std::wstring Picnic() {
        const auto isPark = [](const Region& region) { return region.name.ends_with(L"парк"); };
        const auto found = std::ranges::find_if(m_city.territories, isPark);
        const Region& park = found != m_city.territories.end() ? *found : m_city.territories.front();
        Line ring = park.shape.front().outer;
        ring.push_back(ring.front());
        return Object({Common::Polygon, L"Пикник", Concat({HtmlEscape(park.name), L". Пледы берём с собой."}),
                       LabelLook() + LineLook(L"ff339933", L"00000002") + AreaLook(L"ff99e6b3")},
                      Element(L"Polygon", Element(L"outerBoundaryIs", Element(L"LinearRing", Coordinates(ring)))));
    }

    std::wstring Friends() {
        return Folder({Common::Folder, L"Друзья", L"Дома, где нас ждут.", FolderLook(L"Друзья")}, kStreet, [this] {
            return Concat({Home(L"Бабушка", L"Пироги по воскресеньям.", 0),
                           Home(L"Кирилл и Настя", L"Код домофона спросить у Насти.", m_city.buildings.size() / 2)});
        });
    }

    std::wstring Home(std::wstring_view name, const std::wstring& description, std::size_t from) {
        const auto isHome = [](const Building& building) {
            return building.purpose == Purpose::Flats && !building.addresses.empty();
        };
        const auto found = std::find_if(m_city.buildings.begin() + from, m_city.buildings.end(), isHome);
        const Building& home = found != m_city.buildings.end() ? *found : m_city.buildings.front();
        const Address& address = m_city.addresses[home.addresses.front()];
        const Street& street = m_city.streets[address.street];
        return Object(
            {Common::Point, name, description, Icon(name) + LabelLook(),
             Concat({L"Россия,", m_city.settlements[street.settlement].name, L",", street.name, L",", address.number})},
            PointAt(home.centre));
    }

    /// What is over must not lie at the top, or the layers after it would not be shown.
    std::wstring Holidays() {
        return Folder({Common::Folder, L"Праздники", L"Что и когда празднует город.", FolderLook(L"Праздники")},
                      kDistrict, [this] { return NewYear(); });
    }

    /// From 24 December to 8 January.
    std::wstring NewYear() {
        using namespace std::chrono;
        const auto day = [](year_month_day date) {
            return std::to_wstring((sys_days(date) - sys_days(year(1899) / 12 / 30)).count());
        };
        const year winter = m_edition.issued.year();
        const std::wstring span = Element(L"TimeSpan", Field(L"begin", day(winter / 12 / 24)) +
                                                           Field(L"end", day((winter + years(1)) / 1 / 8)));
        return Folder(
            {Common::Folder, L"Новый год", L"Ярмарка и ёлка в центре города.", FolderLook(L"Праздники"), {}, span},
            kDistrict, [this] {
                return Object({Common::Point, L"Ёлка", L"Хоровод каждый вечер в шесть.", Icon(L"Ёлка") + LabelLook()},
                              PointAt(m_city.settlements.front().centre));
            });
    }

    /// A group that follows no source yet.
    std::wstring News() {
        const std::wstring text = L"Сюда попадут объекты соседей, когда они откроют свой слой.";
        return Folder({Common::Group, L"Новости района", text, FolderLook(L"Новости")}, kDistrict, [this] {
            return NewsOfStop(m_city.transit.platforms.front()) + L"<refresh><flyToView>0</flyToView><Link/></refresh>";
        });
    }

    std::wstring NewsOfStop(const Platform& platform) {
        return Object({Common::Point, m_city.transit.stations[platform.station].name, L"Остановку обещают перенести.",
                       Icon(L"Остановка") + LabelLook()},
                      PointAt(platform.position));
    }

    const City& m_city;
    const Edition& m_edition;
    const std::wstring m_name;
    std::wstring m_styles;
    unsigned m_styleCount = 0;
    /// By their names in the archive.
    std::map<std::wstring, Picture> m_pictures;
};

} // namespace

void WriteLayers(const City& city, std::wstring_view mapName, const Edition& edition,
                 const std::filesystem::path& folder, const std::string& name) {
    ZipWriter archive;
    LayerMaker(city, edition, name).Write(mapName, archive);
    std::filesystem::create_directories(folder);
    const std::string path = (folder / (name + ".kmz")).string();
    if (!::Platform::ReplaceFileContent(Utf8ToWide(path), Tesvil::as_text(archive.Bytes())))
        throw std::runtime_error("can't write " + path);
}

} // namespace SampleCity
