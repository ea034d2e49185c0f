#include "map/ui/vesk_map_behavior.h"

#include "app/view/BaseViewThreadContext.h"
#include "map/engine/device/PrintDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/ui/MapView.h"
#include "platform/drawing/WinImage.h"

#include <cstdlib>
#include <deque>

using namespace jqMap;

namespace {

constexpr int kDotsPerInch = 200;
constexpr std::size_t kInitialCapacity = 50;
constexpr COLORREF kPaper = 0xFFFFFF;

/// What an element asks for: an extent, or else a centre with a scale.
struct Request {
    bool operator==(const Request&) const = default;
    bool HasExtent() const { return left != right && top != bottom; }

    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    int x = 0;
    int y = 0;
    int scale = 0;
    int width = 0;
    int height = 0;
};

struct Picture {
    Request request;
    std::shared_ptr<const fipWinImage> image;
};

int ReadNumber(const HtmlElement& element, std::string_view attribute, int missing = 0) {
    const std::optional<std::string> value = element.Attribute(attribute);
    return value ? static_cast<int>(std::strtol(value->c_str(), nullptr, 10)) : missing;
}

std::optional<Request> ReadRequest(const HtmlElement& element, const RECT& area) {
    const Request byExtent{.left = ReadNumber(element, "vesk-geo-left"),
                           .top = ReadNumber(element, "vesk-geo-top"),
                           .right = ReadNumber(element, "vesk-geo-right"),
                           .bottom = ReadNumber(element, "vesk-geo-bottom"),
                           .width = Width(area),
                           .height = Height(area)};
    if (byExtent.HasExtent())
        return byExtent;

    const Request byCentre{.x = ReadNumber(element, "vesk-geo-x"),
                           .y = ReadNumber(element, "vesk-geo-y"),
                           .scale = ReadNumber(element, "vesk-geo-scale"),
                           .width = Width(area),
                           .height = Height(area)};
    return byCentre.x != 0 && byCentre.y != 0 && byCentre.scale != 0 ? std::optional(byCentre) : std::nullopt;
}

/// Null for a view that shows no map.
std::shared_ptr<const fipWinImage> Render(BaseViewThreadContext& context, const Request& request, HDC dc) {
    IJQMapView* view = context.GetFrame() ? &context.GetMapView().GetView() : nullptr;
    const IJQMapProject* project = view ? view->GetProject() : nullptr;
    if (!project)
        return nullptr;

    const SIZE size = ConvertDeviceSize({request.width, request.height}, GetDeviceCaps(dc, LOGPIXELSX), kDotsPerInch);
    const GeoRect extent =
        request.HasExtent() ? GeoRect(request.left, request.top, request.right, request.bottom) : project->GetExtent();
    PrintDevice device(kDotsPerInch, {0, 0, size.cx, size.cy}, extent, dc, project);
    if (!request.HasExtent())
        device.SetMapBounds(device.ConstrainToExtent(device.GetRectAroundPoint({request.x, request.y}, request.scale)));

    device.SetAntialiasing(true);
    device.Clear(nullptr, kPaper);
    view->DrawOnDevice(device);
    device.EndDraw();

    const auto image = std::make_shared<fipWinImage>();
    const auto bitmap = static_cast<HBITMAP>(GetCurrentObject(device.GetDC(), OBJ_BITMAP));
    if (!image->copyFromBitmap(bitmap))
        return nullptr;
    image->convertTo24Bits();
    return image;
}

} // namespace

struct vesk_map_behavior::Entry {
    std::shared_ptr<const fipWinImage> GetPicture(const Request& request, HDC dc) {
        if (const auto cached = std::ranges::find(cache, request, &Picture::request); cached != cache.end())
            return cached->image;

        const auto image = Render(*baseView, request, dc);
        if (!image)
            return nullptr;
        if (cache.size() >= capacity)
            cache.pop_front();
        return cache.emplace_back(Picture{request, image}).image;
    }

    int contextId;
    BaseViewThreadContext* baseView;
    std::deque<Picture> cache{};
    std::size_t capacity = kInitialCapacity;
};

vesk_map_behavior::vesk_map_behavior() : HtmlBehavior(kHtmlMouseEvents | kHtmlDrawEvents, "vesk-map-view") {}

vesk_map_behavior::~vesk_map_behavior() = default;

vesk_map_behavior& vesk_map_behavior::Instance() {
    // Never destroyed: a view may end later than the statics do.
    static auto* const instance = new vesk_map_behavior;
    return *instance;
}

vesk_map_behavior::Entry* vesk_map_behavior::Find(const BaseViewThreadContext* view) {
    const auto found = std::ranges::find(m_registry, view, &Entry::baseView);
    return found == m_registry.end() ? nullptr : &*found;
}

int vesk_map_behavior::AttachBaseView(BaseViewThreadContext* view) {
    const std::lock_guard lock(m_mutex);
    if (view && !Find(view))
        m_registry.push_back({++m_lastId, view});
    return GetContextId(view);
}

void vesk_map_behavior::DetachBaseView(const BaseViewThreadContext* view) {
    const std::lock_guard lock(m_mutex);
    m_registry.remove_if([&](const Entry& entry) { return entry.baseView == view; });
}

int vesk_map_behavior::GetContextId(const BaseViewThreadContext* view) {
    const std::lock_guard lock(m_mutex);
    const Entry* entry = Find(view);
    return entry ? entry->contextId : kNoContext;
}

void vesk_map_behavior::EnsureCacheCapacity(const BaseViewThreadContext* view, std::size_t pictures) {
    const std::lock_guard lock(m_mutex);
    if (Entry* entry = Find(view))
        entry->capacity = std::max(entry->capacity, pictures);
}

void vesk_map_behavior::ClearCache(const BaseViewThreadContext* view) {
    const std::lock_guard lock(m_mutex);
    if (Entry* entry = Find(view))
        entry->cache.clear();
}

bool vesk_map_behavior::OnDraw(const HtmlElement& element, HtmlDrawKind kind, HDC dc, const RECT& area) {
    const auto request = kind == HtmlDrawKind::Content ? ReadRequest(element, area) : std::nullopt;
    if (!request)
        return false;

    const std::lock_guard lock(m_mutex);
    const auto entry =
        std::ranges::find(m_registry, ReadNumber(element, "vesk-context", kNoContext), &Entry::contextId);
    const auto picture = entry == m_registry.end() ? nullptr : entry->GetPicture(*request, dc);
    return picture && picture->draw(dc, area);
}
