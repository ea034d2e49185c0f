#pragma once

#include "tools/samplecity/model/Places.h"

// What the directory and the map call the kinds of things. Each list is in the order of its enumeration.

namespace SampleCity {

constexpr std::wstring_view kPurposeNames[] = {L"Жилой дом",
                                               L"Частный дом",
                                               L"Административное здание",
                                               L"Магазин",
                                               L"Торговый центр",
                                               L"Школа",
                                               L"Детский сад",
                                               L"Больница",
                                               L"Культурное учреждение",
                                               L"Производственный корпус",
                                               L"Хозяйственный корпус"};

constexpr std::wstring_view kSightTypeNames[] = {L"Памятник архитектуры", L"Фонтан", L"Памятник", L"Памятник природы",
                                                 L"Достопримечательность"};

constexpr std::wstring_view kRoadClassTitles[] = {L"Шоссе", L"Проспект", L"Главная улица",
                                                  L"Улица", L"Переулок", L"Проезд"};

constexpr std::wstring_view NameOf(Purpose purpose) {
    return kPurposeNames[static_cast<int>(purpose)];
}

constexpr std::wstring_view NameOf(SightKind kind) {
    return kSightTypeNames[static_cast<int>(kind)];
}

constexpr std::wstring_view NameOf(RoadClass roadClass) {
    return kRoadClassTitles[static_cast<int>(roadClass)];
}

} // namespace SampleCity
