#include "tools/bench/OpenedCity.h"

#include "app/view/BaseViewThreadContext.h"
#include "tools/bench/CityReference.h"

#include <cstdlib>

namespace Bench {

OpenedCity::OpenedCity(const City& city) {
    unsetenv("DISPLAY");
    m_context = std::make_unique<BaseViewThreadContext>(ReferenceTo(city).Get());
    m_context->OpenView();
}

OpenedCity::~OpenedCity() = default;

VeskBaseViewFrame& OpenedCity::Frame() const {
    return *m_context->GetFrame();
}

} // namespace Bench
