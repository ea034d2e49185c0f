#include "api/util/ControlPlacement.h"

#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"

#include <boost/lexical_cast.hpp>
#include <tinyxml.h>

using namespace std::string_literals;

namespace {

using Link = ControlPlacement::Link;

constexpr std::pair<std::string_view, Link> kLinkNames[] = {
    {"left_of", Link::LeftOf}, {"right_of", Link::RightOf}, {"down_of", Link::DownOf}, {"top_of", Link::TopOf}};

std::wstring RequiredText(const TiXmlElement& element, const char* name) {
    const char* value = element.Attribute(name);
    if (!value)
        throw Tesvil::exception("не найден атрибут - "s + name);
    return Utf8ToWide(value);
}

bool HasValue(const TiXmlElement& element, const char* name, std::string_view expected) {
    const char* value = element.Attribute(name);
    return value && value == expected;
}

int NumberOrZero(const TiXmlElement& element, const char* name) {
    const char* value = element.Attribute(name);
    return value ? boost::lexical_cast<int>(value) : 0;
}

std::vector<Link> ReadLinks(const TiXmlElement& list) {
    std::vector<Link> links;
    for (auto* link = list.FirstChildElement("link"); link; link = link->NextSiblingElement("link"))
        for (const auto& [name, type] : kLinkNames)
            if (HasValue(*link, "type", name))
                links.push_back(type);
    return links;
}

ControlPlacement Read(const TiXmlElement& root) {
    ControlPlacement placement;
    placement.isDefault = HasValue(root, "default", "true");

    const TiXmlElement& size = RequiredChild(root, "size", "не найдено описание размеров - size");
    placement.minWidth = NumberOrZero(size, "min_width");
    placement.maxWidth = NumberOrZero(size, "max_width");
    placement.heightInRows = NumberOrZero(size, "height_in_rows");

    const TiXmlElement& position = RequiredChild(root, "position", "не найдено описание положения - position");
    placement.columnId = RequiredText(position, "column_id");
    placement.rowId = RequiredText(position, "row_id");
    placement.orderInRow = RequiredText(position, "order_in_row");
    placement.takeFullHeight = HasValue(position, "take_full_height", "true");
    placement.drawExternalCaption = HasValue(position, "draw_external_caption", "true");

    if (const TiXmlElement* links = root.FirstChildElement("links"))
        placement.links = ReadLinks(*links);
    return placement;
}

} // namespace

bool IsXmlText(std::wstring_view text) {
    return TrimmedLeft(text).starts_with(L'<');
}

ControlPlacement::ControlPlacement(std::wstring columnId, std::wstring rowId, std::wstring orderInRow, bool isDefault,
                                   bool takeFullHeight)
    : isDefault(isDefault), takeFullHeight(takeFullHeight), columnId(std::move(columnId)), rowId(std::move(rowId)),
      orderInRow(std::move(orderInRow)) {}

ControlPlacement::ControlPlacement(std::wstring columnId, std::wstring rowId, std::wstring orderInRow,
                                   std::wstring caption, bool isDefault, bool takeFullHeight)
    : ControlPlacement(std::move(columnId), std::move(rowId), std::move(orderInRow), isDefault, takeFullHeight) {
    this->caption = std::move(caption);
    drawExternalCaption = true;
}

ControlPlacement ControlPlacement::FromXml(std::wstring_view text) try {
    TiXmlDocument document;
    if (!TryParseXml(document, WideToUtf8(text)))
        throw Tesvil::exception("неправильный синтаксис");
    return Read(RequiredChild(document, "control_pos", "не найден базовый элемент - control_pos"));
} catch (const std::exception& error) {
    throw Tesvil::exception("Ошибка при разборе XML позиции контрола: "s + error.what());
}

ControlPlacement ControlPlacement::FromCode(std::wstring_view code) {
    ControlPlacement placement;
    const std::size_t colon = code.find(L':');
    placement.columnId = code.substr(0, colon);
    if (colon != code.npos)
        placement.rowId = code.substr(colon + 1);
    return placement;
}

ControlPlacement ControlPlacement::FromText(std::wstring_view text) {
    return IsXmlText(text) ? FromXml(text) : FromCode(text);
}

std::wstring ControlPlacement::ToCode() const {
    return columnId + L':' + rowId + L':' + orderInRow;
}
