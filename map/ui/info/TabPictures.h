#pragma once

/// The names of the pictures that every tab of the program's controllers has.
namespace TabPicture {

constexpr const wchar_t* kFeedback = L"img_def_ctrl_feedback";
constexpr const wchar_t* kExpanded = L"vesk:markexpand";
constexpr const wchar_t* kCollapsed = L"vesk:collapsed";

} // namespace TabPicture
