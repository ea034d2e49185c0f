#include "feedback/MapErrorReports.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "map/ui/MapView.h"
#include "strings/MapErrorText.h"

using jqMap::tagGeoPoint;

namespace Feedback {
namespace {

constexpr int kPicture = 894;

class MapErrorContextMenuCommand final : public VeskUtil::VisibleStateCommandBase {
public:
    explicit MapErrorContextMenuCommand(BaseViewThreadContext& context) : m_context(context) {
        Init(L"9900VeskFeedback:9900", L"Vesk.Feedback.MapErrorContextConmand", MapErrorText::kReportInMenu, {},
             context.GetRasterLoader().CreateRasterBag({kPicture}));
    }

private:
    /// A menu that was opened from the keyboard stands for no place.
    bool IsAvailable() const override { return !m_context.GetMapView().IsMenuFromKeyboard(); }

    bool IsEnabled() const override {
        const auto point = m_context.GetMapView().GetMenuPoint();
        return !point || m_context.GetMapView().GetFullExtent().ContainsPoint(*point);
    }

    void Execute() override {
        if (const auto point = m_context.GetMapView().GetMenuPoint())
            ReportMapError(m_context, MapErrorType::WrongObject, *point);
    }

    BaseViewThreadContext& m_context;
};

} // namespace

void ReportMapError(BaseViewThreadContext& context, MapErrorType type, tagGeoPoint place) {
    if (FeedbackRepository* repository = context.GetFeedbackRepository())
        repository->ReportPlace(type, place);
}

ComPtr<VeskCore::ICommandAction> CreateMapErrorContextMenuCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<MapErrorContextMenuCommand>(context);
}

} // namespace Feedback
