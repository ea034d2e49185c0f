#include "platform/drawing/context/LentContext.h"

#include "platform/drawing/context/DeviceContext.h"

namespace Platform {

struct LentContext::Kept {
    DrawingState state;
    std::vector<DrawingState> savedStates;
    Path path;
};

LentContext::LentContext(HDC dc) : m_dc(dc) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return;

    const DrawingState& own = context->state;
    DrawingState lent = DeviceContext().state;
    lent.backgroundMode = TRANSPARENT;
    lent.bitmap = own.bitmap;
    lent.clip = own.clip;
    lent.mapMode = own.mapMode;
    lent.windowOrigin = own.windowOrigin;
    lent.viewportOrigin = own.viewportOrigin;
    lent.windowExtent = own.windowExtent;
    lent.viewportExtent = own.viewportExtent;
    lent.brushOrigin = own.brushOrigin;
    m_kept = std::make_unique<Kept>(std::exchange(context->state, std::move(lent)),
                                    std::exchange(context->savedStates, {}), std::exchange(context->path, {}));
}

LentContext::~LentContext() {
    DeviceContext* context = m_kept ? FindContext(m_dc) : nullptr;
    if (!context)
        return;
    context->state = std::move(m_kept->state);
    context->savedStates = std::move(m_kept->savedStates);
    context->path = std::move(m_kept->path);
    context->UpdateTarget();
}

} // namespace Platform
