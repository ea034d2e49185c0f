#include "plugins/layers/kml/Omissions.h"

#include "plugins/layers/kml/TimeText.h"

namespace LumoLayer {
namespace {

/// In the order of the kinds, up to those that objects have.
constexpr Words kWords[] = {
    {L"трек", L"трека", L"треков"},
    {L"сетевая ссылка", L"сетевые ссылки", L"сетевых ссылок"},
    {L"картинка поверх карты", L"картинки поверх карты", L"картинок поверх карты"},
    {L"объёмная модель", L"объёмные модели", L"объёмных моделей"},
    {L"тур", L"тура", L"туров"},
    {L"вырез в многоугольнике", L"выреза в многоугольниках", L"вырезов в многоугольниках"},
    {L"контур", L"контура", L"контуров"},
    {L"объект без координат", L"объекта без координат", L"объектов без координат"},
    {L"объект за пределами карты", L"объекта за пределами карты", L"объектов за пределами карты"},
};

/// Whether it lacks an end, or has one that can't be read.
bool IsOpenSpan(const TXMLObject& time) {
    const std::wstring begin = time.GetFieldValueEx(L"begin"), end = time.GetFieldValueEx(L"end");
    return !(begin + end).empty() && (KMLTextToMoment(begin) == 0 || KMLTextToMoment(end) == 0);
}

} // namespace

std::wstring CountText(unsigned count, const Words& words) {
    const unsigned ones = count / 10 % 10 == 1 ? 0 : count % 10;
    return std::to_wstring(count) + L' ' + (ones == 1 ? words.one : ones >= 2 && ones <= 4 ? words.few : words.many);
}

void Omissions::Note(const TXMLObject& element) {
    constexpr std::pair<std::wstring_view, Kind> kElements[] = {
        {L"gx:Track", kTrack},       {L"GroundOverlay", kOverlay}, {L"ScreenOverlay", kOverlay},
        {L"PhotoOverlay", kOverlay}, {L"Model", kModel},           {L"gx:Tour", kTour},
        {L"innerBoundaryIs", kHole}, {L"TimeStamp", kTime},        {L"ExtendedData", kData}};
    for (const auto& [name, kind] : kElements)
        if (element.IsNamed(name)) {
            ++m_counts[kind];
            m_isTrack = m_isTrack || kind == kTrack;
            return;
        }
    if (element.IsNamed(TKMLTimeSpan::kTagName) && IsOpenSpan(element))
        ++m_counts[kTime];
}

void Omissions::Note(const TKMLPlaceMark& placemark) {
    const bool isTrack = std::exchange(m_isTrack, false);
    if (placemark.geometry)
        Note(*placemark.geometry, placemark);
    else
        m_counts[kNowhere] += !isTrack;
}

void Omissions::Note(TKMLGeometry& shape, const TKMLPlaceMark& placemark) {
    if (const auto* several = dynamic_cast<const TKMLMultiGeometry*>(&shape))
        for (const auto& part : several->geometries)
            Note(*part, placemark);
    else if (dynamic_cast<const TKMLLinearRing*>(&shape))
        ++m_counts[kRing];
    else if (auto* const point = dynamic_cast<TKMLPoint*>(&shape))
        m_counts[kNowhere] += !placemark.HasPlace(*point);
}

void Omissions::EndObject(bool isFolder) {
    m_counts[kFinish] += std::exchange(m_hasLostFinish, false) && !isFolder;
    m_counts[kAlpha] += std::exchange(m_hasLostAlpha, false) && !isFolder;
}

std::wstring Omissions::Text() const {
    std::wstring text;
    const auto append = [&](const std::wstring& part) { text += (text.empty() ? L"" : L", ") + part; };
    for (std::size_t kind = 0; kind < std::size(kWords); ++kind)
        if (m_counts[kind] > 0)
            append(CountText(m_counts[kind], kWords[kind]));
    for (const auto& [kind, what] : {std::pair(kTime, L"сроки показа "), std::pair(kData, L"дополнительные данные "),
                                     std::pair(kFinish, L"цвет и размер значков "), std::pair(kAlpha, L"прозрачность "),
                                     std::pair(kEndOfText, L"конец описания ")})
        if (m_counts[kind] > 0)
            append(what + CountText(m_counts[kind], {L"объекта", L"объектов", L"объектов"}));
    return text;
}

} // namespace LumoLayer
