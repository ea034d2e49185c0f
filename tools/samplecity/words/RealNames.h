#pragma once

#include "tools/samplecity/words/Grammar.h"

// Patterns of names as real towns have them. Latin capitals stand for words:
//   T  the type of street    A  an adjective, O its number    M  an adjective that stays in the masculine
//   N  a number              S  a surname in the genitive, F in the nominative, I initials, R a rank
//   P  a proper name         B  the name that another one is made of
// Names that stand twice are more frequent.

namespace SampleCity {

inline const WordList kRealStreets =
    Words(L"A T, A T, A T, A T, T A, T A, O A T, O A T, A O T, A T O, O A, A, A O, T S, T S, T S, T I S, T S I, T R S, "
          L"T R I S, T им. S, T 8 Марта, 8 Марта, T 1 Мая, T 9 Января, T 50 лет Октября, T 40 лет Победы, T 1905 года, "
          L"T 60-летия Победы, O T, T N, T № N, N, Линия N, O линия, Кв. N, Квартал N, N квартал, P, СНТ P, СНТ P, "
          L"СНТ P-N, ГСК N, ГСК P-N, микрорайон M, микрорайон M-N, микрорайон N, посёлок M, Разъезд N км");

/// Of neighbourhoods and industrial zones.
inline const WordList kRealAreas =
    Words(L"микрорайон M, микрорайон M-N, посёлок M, посёлок B, B, M, M-N, M микрорайон, N-й "
          L"микрорайон, N микрорайон, мкр. N, Квартал N, СНТ P, СНТ P-N, Промзона P");

inline const WordList kRealTowns =
    Words(L"Уренгой, Берёзовка, Каменка, Бор, Никольское, Оскол, Покровка, Яр, Ольховка, "
          L"Заречье, Ключ, Ивановка, Тура, Городище, Вешка, Ям");
/// What the villages around such a town are called.
inline const WordList kRealVillages = Words(L"B, B-N, A B, A B, B O");

/// "N" is the number that the house had.
inline const WordList kRealHouses =
    Words(L"Nа, N а, N А, Nб, N/1, N/2, N/2а, N-1, N-3, N к1, N к2, N корп. 1, N стр. 1, N лит. Б, Nа к1, "
          L"стр. N, стр. Nа, вл. N, уч. N, кN, ДОС N, N-й км, А, Б");

/// "B" is the brand.
inline const WordList kRealFirms =
    Words(L"ООО B, ООО \"B\", B ООО, ЗАО B, ОАО \"B\", ТД B, ИП F I, F I, НПО B, ГК B, B-N, B и К");

} // namespace SampleCity
