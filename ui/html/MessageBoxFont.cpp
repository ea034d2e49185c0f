#include "ui/html/MessageBoxFont.h"

#include "platform/windows/Desktop.h"

#include <cstdlib>

PageFont GetMessageBoxFont() {
    NONCLIENTMETRICSW metrics{};
    if (!SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0))
        return {L"Tahoma", 11};
    return {metrics.lfMessageFont.lfFaceName, std::abs(metrics.lfMessageFont.lfHeight)};
}
