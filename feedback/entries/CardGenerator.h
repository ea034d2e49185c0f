#pragma once

#include "api/idl/DirectoryHidden.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

namespace Feedback {

/// Puts the offer of feedback under the results of one of the directory's pages, as a link that does not count as a
/// result. The context must outlive it.
ComPtr<VeskHidden::IStdDirectoryCustomCardGeneratorController> CreateOrgCardGenerator(BaseViewThreadContext& context);
ComPtr<VeskHidden::IStdDirectoryCustomCardGeneratorController>
CreateTransportCardGenerator(BaseViewThreadContext& context);

} // namespace Feedback
