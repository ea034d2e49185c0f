#pragma once

#include "tools/samplecity/words/Grammar.h"

namespace SampleCity {

struct PaymentType {
    std::wstring_view code;
    std::wstring_view name;
    /// The share of the branches that take it.
    double share;
};

constexpr PaymentType kPaymentTypes[] = {
    {L"cash", L"Наличный расчёт", 0.9},
    {L"card", L"Оплата картой", 0.45},
    {L"transfer", L"Безналичный расчёт", 0.3},
    {L"internet", L"Электронные деньги", 0.05},
};

/// The numbers of one exchange. A contact's layout is its index here.
struct PhoneExchange {
    std::wstring_view prefix;
    std::wstring_view layout;
    unsigned lowest;
    unsigned highest;
};

/// Those of the two settlements, then the toll-free one.
constexpr PhoneExchange kPhoneExchanges[] = {
    {L"+7 (123) ", L"000-00-00", 2'000'000, 7'999'999},
    {L"+7 (12345) ", L"0-00-00", 20'000, 79'999},
    {L"+7 (800) ", L"000-0000", 1'000'000, 1'999'999},
};

/// Villages have the numbers of the small town.
constexpr unsigned ExchangeOf(unsigned settlement) {
    return settlement == 0 ? 0 : 1;
}

inline const WordList kPhoneComments = Words(L"администратор, справочная, приёмная, для заказов");
inline const WordList kContactGroups = Words(L"Отдел продаж, Бухгалтерия, Склад, Отдел кадров");
inline const WordList kScheduleComments =
    Words(L"по предварительной записи, летом без выходных, до последнего клиента");
inline const WordList kEntrances = Words(L"1 этаж, 1 этаж, цокольный этаж, вход со двора, вход с торца");

inline const WordList kSlogans = Words(
    L"Работаем для вас с 1998 года, Качество по разумной цене, Всё нужное рядом с домом, Нам доверяет весь город, "
    L"Скидки постоянным клиентам, Приходите всей семьёй, Быстро и надёжно, Ждём вас каждый день");

// In the markup of data texts.
constexpr std::wstring_view kAdvertComments[] = {
    L"Большой выбор и честные цены.\\n\\pКонсультация специалиста\\_— бесплатно./p",
    L"\\iНовое предложение каждую неделю!/i\\nПринимаем заказы 24\\/7.",
    L"Работаем с частными лицами и организациями.\\n\\uДоговор, гарантия, рассрочка./u",
};
constexpr std::wstring_view kBranchAdverts[] = {L"Удобная парковка у входа", L"\\iМы открылись после ремонта!/i"};

/// The first is for the health trades, the second for discounts.
constexpr std::wstring_view kAdvertWarnings[] = {
    L"Имеются противопоказания. Необходима консультация специалиста.",
    L"Подробности акции уточняйте у организатора.",
};

inline const WordList kDiscountOccasions = Words(L"в день рождения, на первый заказ, по будням до полудня, студентам, "
                                                 L"пенсионерам, при заказе через сайт, новосёлам");

/// A start page of the directory.
struct StartTheme {
    std::wstring_view description;
    /// The section of the rubrics that it shows.
    std::wstring_view section;
};

constexpr StartTheme kStartThemes[] = {
    {L"Куда пойти вечером", L"Досуг и питание"},
    {L"Всё для ремонта", L"Строительство и ремонт"},
    {L"Здоровье и красота", L"Медицина и красота"},
};

} // namespace SampleCity
