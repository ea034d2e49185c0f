#include "print/layout/VeskPrintColumnLayoutManager.h"

std::shared_ptr<const IPrintTaskLayout>
VeskPrintColumnLayoutManager::Place(Private::IPrintElementContainerInt& container, HDC dc,
                                    const IPrintPageMeasurer& measurer) {
    return VeskPrintSimpleLayoutManager::Place(container, dc, measurer);
}
