#pragma once

#include "platform/Types.h"

#include <string>

/// The owner of an ElementHTMLite. Coordinates are relative to the element's corner. Links, clicks and buttons arrive
/// later, from the message loop, so their handlers may replace the content or destroy the element.
class IElementHTMLiteEventHandler {
public:
    virtual void OnLink(const std::wstring& /*href*/) {}
    virtual void OnInvalidate(const RECT& /*area*/) {}
    virtual void OnLeftClick(int /*x*/, int /*y*/) {}
    virtual void OnRightClick(int /*x*/, int /*y*/) {}
    virtual void OnButton(const std::wstring& /*id*/) {}
    virtual void OnScroll(UINT /*command*/, int /*position*/, bool /*vertical*/) {}

protected:
    ~IElementHTMLiteEventHandler() = default;
};
