#include "core/com/COMWeakPtr.h"

namespace VeskCOMUtil {

std::shared_ptr<Private::WeakPtrData> COMWeakPtrSupport::GetWeakData() {
    if (!m_data)
        m_data = std::make_shared<Private::WeakPtrData>(this);
    return m_data;
}

void COMWeakPtrSupport::Detach() {
    if (const auto data = std::move(m_data))
        data->target = nullptr;
}

void COMWeakPtr::Assign(IUnknown* object) {
    auto* support = dynamic_cast<COMWeakPtrSupport*>(object);
    m_data = support ? support->GetWeakData() : nullptr;
}

} // namespace VeskCOMUtil
