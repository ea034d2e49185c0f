#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "data/file/vesk_data_file.h"

namespace {

/// Hands the option's value to the part of the view that it concerns.
void Follow(BaseViewThreadContext&, RuntimeOptions&, OptionChange change) {
    switch (change) {
    default: break;
    }
}

} // namespace

RuntimeOptions::RuntimeOptions(BaseViewThreadContext& context)
    : RuntimeOptions(context.GetDataFile().get_header().name, context.GetDataFile().get_options().maaon,
                     std::bind_front(Follow, std::ref(context))) {}
