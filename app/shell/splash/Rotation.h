#pragma once

#include <cstdint>
#include <random>
#include <string>

// A city's pictures take turns from one run to the next. Their rows count from 1.

/// The row after the one that the city's setting names, the first after the last. Without a setting, any row.
std::uint32_t NextRowInTurn(const std::wstring& city, const wchar_t* setting, std::uint32_t rows);

/// A setting that cannot be written only costs the order.
void RememberRowShown(const std::wstring& city, const wchar_t* setting, std::uint32_t row);

/// Seeded from the clock.
std::mt19937 MakeRandomSource();
