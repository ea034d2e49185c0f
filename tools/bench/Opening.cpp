#include "api/host/RootObject.h"
#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/shell/VeskApp.h"
#include "core/text/Conversion.h"
#include "platform/windows/Messages.h"
#include "tools/bench/Benchmark.h"

#include <filesystem>

namespace Bench {
namespace {

using namespace VeskCore;

/// From GetBaseView until the maximised frame is painted and its loop is idle. The root is new, so that it reads
/// whether the file has been verified.
void OpenAndClose(const std::wstring& path, Samples& samples) {
    const auto root = CreateInternalRoot();
    const auto base = Ask(Ask(root, &IVesk::get_BaseCollection), &IBaseCollection::FindBase, path);

    ComPtr<IBaseViewThread> view;
    samples.Measure([&] {
        view = Ask(root, &IVesk::GetBaseView, base, VARIANT_TRUE, VARIANT_FALSE);
        VeskApp::Instance().RunUntilIdle();
    });

    PostMessageW(Ask(view.As<IBaseViewFrame>(), &IBaseViewFrame::get_HWindow), WM_CLOSE, 0, 0);
    VeskApp::Instance().RunUntilIdle();
}

void MeasureOpening(const City& city) {
    const std::wstring path = AnsiToWide(std::filesystem::absolute(city.path).string());
    Samples first, verified;
    OpenAndClose(path, first);
    for (int round = 0; round < 15; ++round)
        OpenAndClose(path, verified);
    Report("first opening, with verification", first);
    Report("GetBaseView to the first painted frame", verified);
}

const Benchmark kOpening("open", MeasureOpening);

} // namespace
} // namespace Bench
