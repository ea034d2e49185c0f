#include "platform/html/HtmlEvents.h"

#include <algorithm>
#include <vector>

namespace {

std::vector<HtmlBehavior*>& Behaviors() {
    static std::vector<HtmlBehavior*> behaviors;
    return behaviors;
}

} // namespace

bool HtmlEventHandler::OnMouse(const HtmlElement&, const HtmlElement&, const HtmlMouseEvent&) {
    return false;
}

bool HtmlEventHandler::OnBehaviorEvent(const HtmlElement&, const HtmlElement&, UINT) {
    return false;
}

bool HtmlEventHandler::OnScroll(const HtmlElement&, const HtmlElement&, UINT, int, bool) {
    return false;
}

bool HtmlEventHandler::OnDraw(const HtmlElement&, HtmlDrawKind, HDC, const RECT&) {
    return false;
}

HtmlBehavior::HtmlBehavior(UINT subscription, std::string name)
    : HtmlEventHandler(subscription), m_name(std::move(name)) {
    Behaviors().insert(Behaviors().begin(), this);
}

HtmlBehavior::~HtmlBehavior() {
    std::erase(Behaviors(), this);
}

HtmlBehavior* HtmlBehavior::Find(std::string_view name) {
    const auto found = std::ranges::find(Behaviors(), name, &HtmlBehavior::m_name);
    return found == Behaviors().end() ? nullptr : *found;
}
