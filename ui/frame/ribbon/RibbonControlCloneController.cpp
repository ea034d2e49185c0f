#include "ui/frame/ribbon/RibbonControlCloneController.h"

void IRibbonControlCloneController::AddClone(const IRibbonControlCloneController& source) {
    if (!source.m_clones)
        source.m_clones = std::make_shared<std::vector<CXTPControl*>>(1, &source.m_control);
    if (m_clones == source.m_clones)
        return;
    Leave();
    m_clones = source.m_clones;
    m_clones->push_back(&m_control);
}

std::vector<CXTPControlPtr> IRibbonControlCloneController::GetClones(CXTPControl& control) {
    const auto* tracked = dynamic_cast<const IRibbonControlCloneController*>(&control);
    std::vector<CXTPControlPtr> clones;
    for (CXTPControl* member : tracked && tracked->m_clones ? *tracked->m_clones : std::vector{&control}) {
        // The caller vouches for its own control, which may be in its constructor or its final release.
        CXTPControlPtr held = member->weak_from_this().lock();
        if (held || member == &control)
            clones.emplace_back(std::move(held), member);
    }
    return clones;
}

void IRibbonControlCloneController::Leave() {
    if (m_clones)
        std::erase(*m_clones, &m_control);
}
