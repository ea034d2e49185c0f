#pragma once

#include "platform/Types.h"

namespace jqMap {
class JQCallout;
struct ToolTipInfo;
} // namespace jqMap

/// The look of a callout: a white balloon with a soft shadow, a heading with the buttons, and, with several tabs, a
/// strip of their headers. Without a title of its own it is headed by the active tab's. Headers that do not fit are
/// left out, never the active one; the menu button beside them reaches them all.
namespace CalloutLook {

/// By how many pixels the shadow reaches beyond the balloon.
constexpr int kShadowExtent = 12;

// See jqMap::ICalloutDrawHelper.

void LayOut(jqMap::JQCallout& callout);
void Draw(HDC dc, const jqMap::JQCallout& callout);
int GetWantedPageWidth(const jqMap::JQCallout& callout);
bool GetCutText(const jqMap::JQCallout& callout, POINT point, jqMap::ToolTipInfo& tip);

} // namespace CalloutLook
