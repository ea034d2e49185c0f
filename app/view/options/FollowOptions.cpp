#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "data/file/vesk_data_file.h"
#include "ui/frame/VeskBaseViewFrame.h"

namespace {

/// Hands the option's value to the part of the view that it concerns.
void Follow(BaseViewThreadContext& context, RuntimeOptions& options, OptionChange change) {
    VeskBaseViewFrame* frame = context.GetFrame();
    if (!frame)
        return;
    switch (change) {
    case OptionChange::AnimationEnabled: frame->SetAnimationEnabled(options.GetAnimationEnabled()->Get()); break;
    case OptionChange::DirectoryLeft: frame->SetDirectoryLeft(options.GetDirectoryLeft()->Get()); break;
    default: break;
    }
}

} // namespace

RuntimeOptions::RuntimeOptions(BaseViewThreadContext& context)
    : RuntimeOptions(context.GetDataFile().get_header().name, context.GetDataFile().get_options().maaon,
                     std::bind_front(Follow, std::ref(context))) {}
