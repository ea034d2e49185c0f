#pragma once

#include "platform/Types.h"

#include <cstdint>
#include <memory>
#include <string>

// What the catalogue, the rubric tree and its combo box share. A rubric is a row of "rub3".

class City;
class UniSearchClientCustomized;

namespace VeskCore {
struct ICriteriaSet;
}

/// Gives a top-level window the icon of the catalogue.
void SetRubricatorIcon(HWND window);

void SetRubricCriterion(VeskCore::ICriteriaSet& criteria, std::uint32_t rubric);

/// Finds rubrics by any form of their words. Throws "no suitable tables".
std::shared_ptr<UniSearchClientCustomized> CreateRubricSearchClient(City& city);

/// The text of that number with the rubric's name for "{name}"; empty for a rubric without a name.
std::wstring FormatRubricText(City& city, std::uint32_t rubric, UINT textId, bool escape);
/// The caption of a search for the rubric.
std::wstring FormatRubricCaption(City& city, std::uint32_t rubric);
