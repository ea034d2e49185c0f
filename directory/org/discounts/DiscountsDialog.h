#pragma once

#include <cstdint>

class City;

/// Shows the current discounts of an organisation, or with a row of one of its branches those that hold there, until
/// the user closes the dialog. When they cannot be read, a message box says so.
void ShowDiscountsDialog(City& city, std::uint32_t organisation, std::uint32_t branch);
