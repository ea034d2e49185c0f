#pragma once

/// Describes the interfaces of the *Hidden.h beside this and IRubricatorController to the process, so that plug-ins are
/// called through them as safely as through the others. The bus doesn't learn of them.
void AddHiddenInterfaces();
