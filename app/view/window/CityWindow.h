#pragma once

#include "map/view/ViewWindow.h"

class BaseViewThreadContext;

/// A top-level window filled by a city's map. Damaged map data are told to the user and do not end it; closing it ends
/// its thread's message loop.
class CityWindow final : public jqMap::ViewWindow {
public:
    /// Shows the middle of the city at its start scale. The context must outlive the window, and its map must not have
    /// been opened yet. Throws when the map cannot be.
    explicit CityWindow(BaseViewThreadContext& context);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Dispatch(UINT message, WPARAM wParam, LPARAM lParam);
    POINT GetMenuPoint(LPARAM lParam) const;
    std::wstring GetTitle() const;

    std::wstring m_cityName;
};

/// A message box with the text, and the error's own words below it.
void TellFailure(HWND owner, const std::wstring& text, const std::exception* error = nullptr);
