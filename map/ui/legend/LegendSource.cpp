#include "map/ui/legend/LegendSource.h"

#include "api/idl/Commands.h"
#include "api/util/AskOrNothing.h"
#include "api/util/ControlPlacement.h"
#include "api/util/rasters/Rasters.h"
#include "core/Exceptions.h"

#include <set>

using namespace VeskCore;

namespace {

constexpr std::size_t kLongestChain = 100;
constexpr int kImageSide = 16;

bool AsksToBeHidden(const ComPtr<IUnknown>& object) {
    const auto properties = object.As<IPropertySet>();
    const Variant hide = AskOrNothing(properties, &IPropertySet::get_Property, L"HideLegendItem");
    return hide.vt == VT_BOOL && hide.boolVal != VARIANT_FALSE;
}

std::wstring PlacementKeyOf(const std::wstring& code) {
    for (const auto read : {&ControlPlacement::FromXml, &ControlPlacement::FromCode}) {
        try {
            return read(code).ToCode();
        } catch (const std::exception&) {
            // It is not in that form.
        }
    }
    return {};
}

std::shared_ptr<jqMap::JQRaster> ImageOf(const ComPtr<IUnknown>& icon) {
    using namespace VeskUtil;
    return ReadRaster(FitRasterToSize(PickRasterForSize(icon, kImageSide, kImageSide), kImageSide, kImageSide));
}

} // namespace

LegendId LegendIdOf(const ComPtr<IUnknown>& object) {
    return reinterpret_cast<LegendId>(object.As<IUnknown>().Get());
}

ComPtr<IUnknown> LegendParentOf(const ComPtr<IUnknown>& object) {
    const auto child = object.As<IChildControl>();
    const ComPtr<IUnknown> parent = AskOrNothing(child, &IChildControl::get_ParentControl);
    return parent.As<IControlAppearance>() ? parent : nullptr;
}

bool HasCyclicParents(const ComPtr<IUnknown>& object) try {
    // Held, so that a parent that is made for each request cannot get the address of an earlier one.
    std::vector<ComPtr<IUnknown>> chain;
    std::set<LegendId> ids;
    for (ComPtr<IUnknown> link = object; link; link = LegendParentOf(link)) {
        chain.push_back(link);
        if (!ids.insert(LegendIdOf(link)).second || ids.size() > kLongestChain)
            return true;
    }
    return false;
} catch (...) {
    return true;
}

VeskLegendItem::Fields DescribeLegendSource(const ComPtr<IUnknown>& object) {
    const auto appearance = object.As<IControlAppearance>();
    if (!appearance)
        throw Tesvil::exception("wrong block - without IControlAppearance interface implementation");
    const auto placement = object.As<IControlPlacement>();
    if (!placement)
        throw Tesvil::exception("wrong block - without IControlPlacement interface implementation");

    VeskLegendItem::Fields fields{.source = object, .id = LegendIdOf(object)};
    fields.placementKey = PlacementKeyOf(Ask(placement, &IControlPlacement::get_PlacementCode));
    fields.hiddenWhenEmpty = AsksToBeHidden(object);

    fields.caption = Ask(appearance, &IControlAppearance::get_Caption);
    if (fields.caption.empty())
        throw Tesvil::exception("caption is required");
    fields.description = AskOrNothing(appearance, &IControlAppearance::get_Description);
    fields.icon = AskOrNothing(appearance, &IControlAppearance::get_Icon);
    fields.image = ImageOf(fields.icon);
    return fields;
}
