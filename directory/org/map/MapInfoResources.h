#pragma once

#include "platform/Types.h"

/// The pictures of the found organisations on the map, and of their tab.
namespace MapInfoResources {

/// Each pin has this many pictures in a row, from the smallest to the largest.
constexpr int kPinSizes = 4;
constexpr int kPicturePlainPins = 51250;
constexpr int kPictureAdvertiserPins = 51254;
constexpr int kPictureOpenedPins = 51258;
constexpr int kPictureLastOpenedPins = 51262;

constexpr int kPictureFound = 51266;
constexpr int kPictureFoundAdvertiser = 51267;
constexpr int kPictureDiscount = 51268;

// As the tab's HTML names them.
constexpr const wchar_t* kIconFound = L"vesk:mapinfo_n";
constexpr const wchar_t* kIconFoundAdvertiser = L"vesk:mapinfo_a";
constexpr const wchar_t* kIconDiscount = L"vesk:mapinfo_discount";

} // namespace MapInfoResources
