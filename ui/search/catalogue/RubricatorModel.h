#pragma once

#include "ui/search/catalogue/MainRubricsImages.h"
#include "ui/search/catalogue/RubricatorModelStates.h"

#include <memory>

class City;

namespace CoolRubricator {

/// Which screen the catalogue shows. A screen is read from the tables whenever it is entered; when that throws, the
/// one before stays.
class RubricatorModel : public MainRubricsImages {
public:
    /// Begins with the main screen. Throws "no suitable tables" in a city whose rubrics cannot be searched.
    explicit RubricatorModel(City& city);

    const RubricatorModelStates::Screen& GetState() const { return m_state; }
    /// Null on the other screens.
    const RubricatorModelStates::FoundScreen* GetFoundScreen() const;

    /// False when that is the screen already.
    bool GoMainScreen();
    void OpenRubricScreen(std::uint32_t mainRubric);
    /// The scroll position is that of the screen which is left. A refined search keeps what the first one left.
    void SearchRubrics(const std::wstring& query, int scrollPosition);
    /// Goes to the main screen, and answers true, after a search that found nothing.
    bool LeaveEmptySearch();
    void SetState(RubricatorModelStates::Screen screen) { m_state = std::move(screen); }

    /// Branches, and rubrics of the third level.
    std::uint32_t FirmCount() const;
    std::uint32_t RubricCount() const;

private:
    RubricatorModelStates::PreviousScreen OriginOfSearch(int scrollPosition) const;

    City& m_city;
    RubricatorModelStates::Screen m_state;
    std::shared_ptr<UniSearchClientCustomized> m_searchClient; ///< Made for the first search, if there are rubrics.
};

} // namespace CoolRubricator
