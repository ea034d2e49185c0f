#pragma once

#include "platform/Types.h"

/// Numbers in resources/strings.
namespace FrameText {
enum : UINT {
    kProgramName = 128,
    kSearchTab = 266,
    kNoCriteria = 343,
    kOrganisationCaption = 348,
    kCreatingWindow = 372,
    kPluginHelp = 479,
    kOrganisationCriterion = 551,
    kAddToQuickAccess = 9606,
    kExit = 50250,
    kAppMenu,
    kSettingsMenu,
    kHelpMenu,
    kRemoveFromQuickAccess,
    kMapIncomplete,
    kCommandFailed,
    kDetails,
    kFileChanged = 50294,
    kNewIssue = 58401,
    kScaleHouse = 50260,
    kScaleBlock,
    kScaleStreet,
    kScaleDistrict,
    kScaleCity,
};
} // namespace FrameText
