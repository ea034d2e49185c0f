#include "plugins/layers/api/JQClasses.h"

#include "api/idl/Database.h"
#include "plugins/shared/text/LatinCase.h"

using namespace VeskCore;

namespace LumoLayer {

void TJQImplementor::Assign(const TJQImplementor& source) {
    ID = source.ID;
    OnReleased = source.OnReleased;
}

void TJQImplementor::Abandon() {
    const auto onReleased = OnReleased;
    Implementor::Abandon();
    OnReleased = onReleased;
}

void TJQImplementor::BeforeDestruction() noexcept {
    ApiCall([&] { Terminate(); });
    Notify(OnReleased, *this);
}

void InflateRect(TMapRectRec& rect, double ratio) {
    const double part = ratio / 2;
    rect.MinX -= (rect.MaxX - rect.MinX) * part;
    rect.MinY -= (rect.MaxY - rect.MinY) * part;
    rect.MaxX += (rect.MaxX - rect.MinX) * part;
    rect.MaxY += (rect.MaxY - rect.MinY) * part;
}

bool SameDataRow(const ComPtr<IUnknown>& a, const ComPtr<IUnknown>& b) {
    const auto first = a.As<IDataRow>();
    const auto second = b.As<IDataRow>();
    if (!first || !second)
        return !first && !second;
    return Ask(first, &IDataRow::get_Index) == Ask(second, &IDataRow::get_Index) &&
           EqualNoLatinCase(Ask(first, &IDataRow::get_Type), Ask(second, &IDataRow::get_Type));
}

} // namespace LumoLayer
